import { type RefObject, useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View, type ViewProps } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { colors } from '@/foundation/ui/theme';
import type { PicturePart } from '@/platform/types';
import { CORNERS, movedBy, pulledAt } from './cropRect';

interface CropBoxProps {
  width: number;
  height: number;
  /** The currently selected part of the picture. */
  part: RefObject<PicturePart>;
}

type Drag = (rect: PicturePart, dx: number, dy: number) => PicturePart;

/** The crop frame with its four handles. It follows the finger without rerendering. */
export function CropBox({ width, height, part }: CropBoxProps) {
  const rect = useSharedValue(part.current);
  const from = useRef({ pageX: 0, pageY: 0, rect: part.current });
  const dragging = (drag: Drag): ViewProps => ({
    onStartShouldSetResponder: () => true,
    onMoveShouldSetResponder: () => true,
    onResponderTerminationRequest: () => false,
    onResponderGrant({ nativeEvent: { pageX, pageY } }) {
      from.current = { pageX, pageY, rect: part.current };
    },
    onResponderMove({ nativeEvent }: GestureResponderEvent) {
      const { pageX, pageY, rect: start } = from.current;
      part.current = drag(start, (nativeEvent.pageX - pageX) / width, (nativeEvent.pageY - pageY) / height);
      rect.value = part.current;
    },
  });

  const above = useAnimatedStyle(() => ({ height: rect.value.y * height }), [height]);
  const below = useAnimatedStyle(() => ({ height: (1 - rect.value.y - rect.value.height) * height }), [height]);
  const beside = (isLeft: boolean) => () => {
    'worklet';
    const { x, y, width: long, height: high } = rect.value;
    return { top: y * height, height: high * height, width: (isLeft ? x : 1 - x - long) * width };
  };
  const left = useAnimatedStyle(beside(true), [width, height]);
  const right = useAnimatedStyle(beside(false), [width, height]);
  const frame = useAnimatedStyle(
    () => ({
      left: rect.value.x * width,
      top: rect.value.y * height,
      width: rect.value.width * width,
      height: rect.value.height * height,
    }),
    [width, height],
  );
  return (
    <View style={styles.whole}>
      <Animated.View style={[styles.veil, styles.above, above]} />
      <Animated.View style={[styles.veil, styles.below, below]} />
      <Animated.View style={[styles.veil, styles.left, left]} />
      <Animated.View style={[styles.veil, styles.right, right]} />
      <Animated.View style={[styles.frame, frame]}>
        <View {...dragging(movedBy)} style={styles.inside}>
          {[1, 2].map((third) => (
            <View
              key={`across${third}`}
              style={[styles.line, { top: `${third * 33.33}%`, left: 0, right: 0, height: 1 }]}
            />
          ))}
          {[1, 2].map((third) => (
            <View
              key={`down${third}`}
              style={[styles.line, { left: `${third * 33.33}%`, top: 0, bottom: 0, width: 1 }]}
            />
          ))}
        </View>
        {CORNERS.map((corner) => (
          <View
            key={corner}
            {...dragging((start, dx, dy) => pulledAt(corner, start, dx, dy))}
            style={[styles.handle, styles[corner]]}
          >
            <View style={styles.dot} />
          </View>
        ))}
      </Animated.View>
    </View>
  );
}

const REACH = 36;
const veiled = { touchAction: 'none', userSelect: 'none' } as object;

const styles = StyleSheet.create({
  whole: { ...StyleSheet.absoluteFill, ...veiled, direction: 'ltr' },
  veil: { position: 'absolute', backgroundColor: 'rgba(0,0,0,0.55)' },
  above: { top: 0, left: 0, right: 0 },
  below: { bottom: 0, left: 0, right: 0 },
  left: { left: 0 },
  right: { right: 0 },
  frame: { position: 'absolute' },
  inside: { ...StyleSheet.absoluteFill, borderWidth: 2, borderColor: colors.white, cursor: 'move' } as object,
  line: { position: 'absolute', backgroundColor: 'rgba(255,255,255,0.35)', pointerEvents: 'none' },
  handle: { position: 'absolute', width: REACH, height: REACH, alignItems: 'center', justifyContent: 'center' },
  topLeft: { left: -REACH / 2, top: -REACH / 2, cursor: 'nwse-resize' } as object,
  topRight: { right: -REACH / 2, top: -REACH / 2, cursor: 'nesw-resize' } as object,
  bottomLeft: { left: -REACH / 2, bottom: -REACH / 2, cursor: 'nesw-resize' } as object,
  bottomRight: { right: -REACH / 2, bottom: -REACH / 2, cursor: 'nwse-resize' } as object,
  dot: { width: 18, height: 18, borderRadius: 9, backgroundColor: colors.white, pointerEvents: 'none' },
});
