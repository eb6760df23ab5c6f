/*
 * Draws a rating as a row of gold stars, filled up with pale ones.
 */
import { StyleSheet, Text } from 'react-native';
import { colors, fs } from '@/foundation/ui/theme';

export const MOST_STARS = 5;

/** Displays a rating. Users give one with the stars of `ReviewForm`. */
export function Stars({ count, size = 16 }: { count: number; size?: number }) {
  // Rounds to whole stars, so 4.4 gives 4 and 4.5 gives 5. The limits matter because `repeat`
  // throws on a negative count.
  const full = Math.min(MOST_STARS, Math.max(0, Math.round(count)));
  return (
    <Text role="img" aria-label={`${count}/${MOST_STARS}`} style={[styles.stars, { fontSize: fs(size) }]}>
      {'★'.repeat(full)}
      <Text style={styles.rest}>{'★'.repeat(MOST_STARS - full)}</Text>
    </Text>
  );
}

const styles = StyleSheet.create({ stars: { color: colors.gold, letterSpacing: 1 }, rest: { color: colors.line } });
