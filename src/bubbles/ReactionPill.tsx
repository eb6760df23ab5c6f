import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import type { Reaction } from '@/messaging/types';

interface ReactionPillProps {
  reactions: readonly Reaction[];
  mine: boolean;
  onPress?: () => void;
}

/** The pill with the reactions, on the lower edge of a bubble. */
export const ReactionPill = memo(function ReactionPill({ reactions, mine, onPress }: ReactionPillProps) {
  const counts = countEmoji(reactions);
  return (
    <Tap
      role="button"
      aria-label={counts.map(([emoji, count]) => `${emoji} ${count}`).join(', ')}
      onPress={onPress}
      style={[styles.target, mine ? styles.mine : styles.theirs]}
    >
      {({ pressed }) => (
        <View style={[styles.pill, pressed && styles.pressed]}>
          <Text style={styles.emoji}>
            {counts
              .slice(0, 4)
              .map(([emoji]) => emoji)
              .join('')}
          </Text>
          {reactions.length > 1 && <Text style={styles.count}>{reactions.length}</Text>}
        </View>
      )}
    </Tap>
  );
});

/** Sorted by count. Emoji with equal counts keep the order in which they arrived. */
function countEmoji(reactions: readonly Reaction[]): [emoji: string, count: number][] {
  const counts = new Map<string, number>();
  for (const { emoji } of reactions) counts.set(emoji, (counts.get(emoji) ?? 0) + 1);
  return [...counts].sort(([, a], [, b]) => b - a);
}

const styles = StyleSheet.create({
  // Padding enlarges the touch target and negative margins undo its size, because browsers have no `hitSlop`.
  target: { paddingVertical: 9, paddingHorizontal: 4, marginTop: -15, marginBottom: -6 },
  mine: { alignSelf: 'flex-end', marginEnd: 4 },
  theirs: { alignSelf: 'flex-start', marginStart: 4 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 26,
    paddingHorizontal: 8,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  pressed: { backgroundColor: colors.lineSoft },
  emoji: { fontFamily: fonts.body, fontSize: fs(14), lineHeight: fs(19), letterSpacing: 1.5, color: colors.ink },
  count: { fontFamily: fonts.bodySemi, fontSize: fs(12), color: colors.muted },
});
