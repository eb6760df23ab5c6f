import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

export function FollowButton({ isFollowing, onPress }: { isFollowing: boolean; onPress: () => void }) {
  const { t } = useI18n();
  return (
    <Tap role="button" aria-pressed={isFollowing} onPress={onPress} style={styles.target}>
      {({ pressed }) => (
        <View style={[styles.pill, isFollowing && styles.quiet, pressed && styles.pressed]}>
          <Text style={[styles.label, isFollowing && styles.quietLabel]}>{isFollowing ? t.following : t.follow}</Text>
        </View>
      )}
    </Tap>
  );
}

const styles = StyleSheet.create({
  target: { minHeight: 44, justifyContent: 'center', borderRadius: radius.pill },
  pill: {
    paddingHorizontal: space(4),
    paddingVertical: space(2),
    borderRadius: radius.pill,
    backgroundColor: colors.primary,
  },
  quiet: { backgroundColor: colors.tint },
  pressed: { opacity: 0.75 },
  label: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: colors.white },
  quietLabel: { color: colors.primary },
});
