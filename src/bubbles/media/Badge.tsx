import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { sizeLabel } from '@/media/labels';

/** Keeps white icons readable on any picture. */
export const SHADE = 'rgba(34,24,18,0.55)';

interface BadgeProps {
  icon?: IconName;
  size?: number;
  children?: ReactNode;
}

/** A round icon in the middle of a picture. */
export function Badge({ icon, size = 52, children }: BadgeProps) {
  return (
    <View style={[styles.badge, { width: size, height: size, borderRadius: size / 2 }]}>
      {icon && <Icon name={icon} size={Math.round(size * 0.46)} color={colors.white} strokeWidth={2} />}
      {children}
    </View>
  );
}

/** Shows that a tap downloads the file, and how large it is. */
export function DownloadBadge({ bytes }: { bytes: unknown }) {
  const { lang } = useI18n();
  const size = sizeOf(bytes, lang);
  if (!size) return <Badge icon="download" />;
  return (
    <View style={[styles.badge, styles.pill]}>
      <Icon name="download" size={22} color={colors.white} strokeWidth={2} />
      <Text numberOfLines={1} style={styles.text}>
        {size}
      </Text>
    </View>
  );
}

/** Empty if the message doesn't tell the size. */
export const sizeOf = (bytes: unknown, lang: string): string =>
  typeof bytes === 'number' && bytes > 0 ? sizeLabel(bytes, lang) : '';

const styles = StyleSheet.create({
  badge: { alignItems: 'center', justifyContent: 'center', backgroundColor: SHADE },
  pill: { flexDirection: 'row', gap: 6, minHeight: 44, paddingStart: 12, paddingEnd: 15, borderRadius: 22 },
  text: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), lineHeight: fs(18), color: colors.white },
});
