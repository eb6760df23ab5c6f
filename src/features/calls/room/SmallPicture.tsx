import { type ReactNode, useMemo, useRef, useState } from 'react';
import { Animated, PanResponder, StyleSheet, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Tap } from '@/foundation/ui/kit';
import { radius } from '@/foundation/ui/theme';
import { layoutDirection } from '@/platform/layoutDirection';
import { OVER } from './look';

const MOVED = 8;
const FROM_SIDE = 16;
const FROM_EDGE = 110;

interface Corner {
  isTop: boolean;
  isLeft: boolean;
}

export const cornerAt = (x: number, y: number, width: number, height: number): Corner => ({
  isTop: y < height / 2,
  isLeft: x < width / 2,
});

interface SmallPictureProps {
  label: string;
  onPress: () => void;
  children: ReactNode;
}

/** A small video that the user can drag to any of the four corners. */
export function SmallPicture({ label, onPress, children }: SmallPictureProps) {
  const { width, height } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const [{ isTop, isLeft }, setCorner] = useState<Corner>({ isTop: true, isLeft: false });
  const [moved] = useState(() => new Animated.ValueXY());
  // Browsers also emit a click at the end of a drag.
  const wasDragged = useRef(false);

  const drag = useMemo(
    () =>
      PanResponder.create({
        onStartShouldSetPanResponderCapture: () => {
          wasDragged.current = false;
          return false;
        },
        onMoveShouldSetPanResponderCapture: (_, { dx, dy }) => Math.abs(dx) + Math.abs(dy) > MOVED,
        onPanResponderGrant: () => {
          wasDragged.current = true;
        },
        onPanResponderMove: (_, { dx, dy }) => moved.setValue({ x: dx, y: dy }),
        onPanResponderRelease: (_, { moveX, moveY }) => {
          setCorner(cornerAt(moveX, moveY, width, height));
          moved.setValue({ x: 0, y: 0 });
        },
        onPanResponderTerminate: () => moved.setValue({ x: 0, y: 0 }),
      }),
    [moved, width, height],
  );

  const place = {
    [isTop ? 'top' : 'bottom']: isTop ? FROM_EDGE : insets.bottom + FROM_EDGE,
    [isLeft === layoutDirection.isRightToLeft() ? 'end' : 'start']: FROM_SIDE,
  };
  return (
    <Animated.View {...drag.panHandlers} style={[styles.small, place, { transform: moved.getTranslateTransform() }]}>
      <Tap role="button" aria-label={label} onPress={() => !wasDragged.current && onPress()} style={styles.inside}>
        {children}
      </Tap>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  small: {
    position: 'absolute',
    width: 110,
    height: 160,
    borderRadius: radius.lg,
    borderWidth: 2,
    borderColor: 'rgba(255,255,255,0.8)',
    backgroundColor: OVER.raised,
    overflow: 'hidden',
  },
  inside: { flex: 1 },
});
