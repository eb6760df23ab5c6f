import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Screen, TopBar, type TopBarProps } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';

interface StickerPageProps extends Omit<TopBarProps, 'children'> {
  /** Shown below the title. */
  detail?: string;
  actions?: ReactNode;
  children: ReactNode;
}

/** Layout for the screens about one pack. */
export const StickerPage = ({ detail, actions, children, ...bar }: StickerPageProps) => (
  <Screen>
    <View style={styles.column}>
      <TopBar {...bar}>{actions}</TopBar>
      {!!detail && (
        <Text numberOfLines={2} style={styles.detail}>
          {detail}
        </Text>
      )}
      {children}
    </View>
  </Screen>
);

export const Loading = () => (
  <View style={styles.middle}>
    <ActivityIndicator color={colors.primary} />
  </View>
);

/** Note with a lock icon that tells who can see the stickers. */
export const LockedNote = ({ text }: { text: string }) => (
  <View style={styles.locked}>
    <Icon name="lock" size={16} color={colors.forest} />
    <Text style={styles.lockedText}>{text}</Text>
  </View>
);

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: 640, alignSelf: 'center' },
  // Aligns with the title, which comes after the back button and can have two lines.
  detail: {
    marginTop: -space(1),
    marginStart: 56,
    marginEnd: space(4),
    marginBottom: space(2),
    fontFamily: fonts.body,
    fontSize: fs(14),
    color: colors.muted,
  },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  locked: { flexDirection: 'row', gap: space(2), alignItems: 'flex-start' },
  lockedText: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: fs(13.5), lineHeight: fs(19), color: colors.forest },
});
