import { useRef } from 'react';
import { PanResponder, StyleSheet, View } from 'react-native';
import { WaveBars } from './WaveBars';
import { readWave } from './waves';

interface TrackProps {
  wave: unknown;
  progress: number;
  color: string;
  dim: string;
  /** Receives the chosen position as a fraction of the duration, 0 to 1. */
  onSeek: (part: number) => void;
}

/** The progress bar of a sound; dragging it seeks. It runs from left to right in every language. */
export function Track({ wave, progress, color, dim, onSeek }: TrackProps) {
  const width = useRef(0);
  const seek = useRef(onSeek);
  seek.current = onSeek;
  const gesture = useRef<ReturnType<typeof PanResponder.create>>(null);
  gesture.current ??= (() => {
    let start = 0;
    const to = (x: number) => {
      if (width.current) seek.current(Math.min(1, Math.max(0, x / width.current)));
    };
    return PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      // Keeps the list from taking over the touch.
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant: ({ nativeEvent }) => {
        start = nativeEvent.locationX;
        to(start);
      },
      onPanResponderMove: (_, { dx }) => to(start + dx),
    });
  })();
  const bars = readWave(wave);
  return (
    <View
      {...gesture.current.panHandlers}
      style={[styles.area, leftToRight]}
      onLayout={({ nativeEvent }) => {
        width.current = nativeEvent.layout.width;
      }}
    >
      {bars ? (
        <WaveBars wave={bars} progress={progress} color={color} dim={dim} height={24} />
      ) : (
        <View style={styles.line}>
          <View style={[styles.rest, { backgroundColor: dim }]} />
          <View style={[styles.done, { backgroundColor: color, width: `${progress * 100}%` }]} />
          {/* Keeps the knob inside the line at both ends. */}
          <View
            style={[styles.knob, { backgroundColor: color, left: `${progress * 100}%`, marginLeft: -12 * progress }]}
          />
        </View>
      )}
    </View>
  );
}

const leftToRight = { direction: 'ltr' } as const;

const styles = StyleSheet.create({
  // Padding enlarges the touch target, and the negative margin undoes its size.
  area: { paddingVertical: 12, marginVertical: -12, cursor: 'pointer' },
  line: { height: 24, justifyContent: 'center', pointerEvents: 'none' },
  rest: { height: 4, borderRadius: 2 },
  done: { position: 'absolute', height: 4, borderRadius: 2 },
  knob: { position: 'absolute', width: 12, height: 12, borderRadius: 6 },
});
