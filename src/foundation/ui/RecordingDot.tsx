/*
 * Draws a small dot whose opacity lives in a shared value, so the beat goes on without rendering
 * React again. A pause stops the beat and changes the color.
 */
import { useEffect } from 'react';
import { StyleSheet } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withRepeat, withTiming } from 'react-native-reanimated';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors } from '@/foundation/ui/theme';

/** Pulses while the microphone records. */
export function RecordingDot({ isPaused = false }: { isPaused?: boolean }) {
  const opacity = useSharedValue(1);
  useEffect(() => {
    // The endless repeat runs back and forth between 1 and 0.25, 700 ms each way. Assigning a
    // plain 1 replaces it and ends the beat.
    opacity.value = isPaused || reduceMotion() ? 1 : withRepeat(withTiming(0.25, { duration: 700 }), -1, true);
  }, [isPaused, opacity]);
  const beat = useAnimatedStyle(() => ({ opacity: opacity.value }));
  return <Animated.View style={[styles.dot, isPaused && styles.paused, beat]} />;
}

const styles = StyleSheet.create({
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: colors.primary },
  paused: { backgroundColor: colors.muted },
});
