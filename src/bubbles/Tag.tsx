import { StyleSheet } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Box, Words } from '@/foundation/ui/kit';
import { fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';

/** Messages forwarded at least this many times are labelled as forwarded many times. */
const MANY = 4;

/** A small label above the content of a message, such as "Forwarded". */
export function Tag({ icon, color, text }: { icon: IconName; color: string; text: string }) {
  return (
    <Box style={styles.tag}>
      <Icon name={icon} size={fs(13)} color={color} />
      <Words style={[styles.text, { color }]}>{text}</Words>
    </Box>
  );
}

export function ForwardedTag({ message: { forwarded, meta }, color }: { message: Message; color: string }) {
  const { t } = useI18n();
  if (!forwarded) return null;
  return <Tag icon="forward" color={color} text={(meta?.fwd ?? 0) >= MANY ? t.forwardedMany : t.forwarded} />;
}

const styles = StyleSheet.create({
  tag: { flexDirection: 'row', alignItems: 'center', gap: 4, marginBottom: 2 },
  text: { fontFamily: fonts.body, fontSize: fs(12.5), lineHeight: fs(17), fontStyle: 'italic' },
});
