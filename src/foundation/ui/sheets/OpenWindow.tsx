/*
 * Draws a sheet's window and moves it with three shared values: `open` runs from 0 to 1, `height`
 * is the measured panel, and `pulled` is how far a finger has dragged it down. The opening
 * animation waits for the first layout, as the slide starts from the panel's height. Every way to
 * close only calls `onClose`; the closing animation starts when `visible` comes back as false, and
 * `SheetWindow` unmounts the component afterwards. In a wide window the panel fades in at a place
 * computed from the pressed element, and pulling is off.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Gesture, GestureDetector, GestureHandlerRootView } from 'react-native-gesture-handler';
import Animated, { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { scheduleOnRN } from 'react-native-worklets';
import { useI18n } from '@/i18n/engine';
import { AppWindow } from '../AppWindow';
import { KeyboardRoom } from '../keyboard';
import { Tap } from '../kit/Tap';
import { reduceMotion } from '../motion';
import { colors, radius, space } from '../theme';
import { useDesktop } from '../wideLayout';
import { dropPulledClick, focusFirst, skipTwin } from './browserHelp';
import { CLOSING_MS } from './closing';
import { EDGE, placeNear } from './placeNear';
import { pressPlace } from './pressPlace';
import type { SheetWindowProps } from './SheetWindow';

const OPENING = { duration: 280, easing: Easing.out(Easing.cubic) };
/**
 * Has the same duration as the timer in `SheetWindow`. A longer animation would be cut off when
 * that timer unmounts the window.
 */
const CLOSING = { duration: CLOSING_MS, easing: Easing.out(Easing.quad) };
/** Distance (points) or speed (points per second) from which pulling the sheet down closes it. */
const CLOSE_DISTANCE = 90;
const CLOSE_SPEED = 800;
/** How far a panel moves while it appears beside the pressed element. */
const RISE = 6;

/** Width of a sheet in a wide window. */
const WIDTH = 420;

/**
 * The window of a sheet, until its closing animation has ended. In a wide window it opens beside the pressed element.
 */
export function OpenWindow({
  visible,
  onClose,
  dim = true,
  top,
  pullContent = false,
  width = WIDTH,
  style,
  children,
}: SheetWindowProps) {
  const { t } = useI18n();
  const insets = useSafeAreaInsets();
  const still = reduceMotion();
  const inside = useRef<View>(null);
  const around = useRef<View>(null);
  const isWide = useDesktop();
  const room = useWindowDimensions();
  // Passed as an initializer, so the place is read once, on mount. Later presses inside the sheet
  // don't move the panel.
  const [pressed] = useState(pressPlace);
  // The same measurement as `height`, kept as state because `placeNear` runs during rendering and
  // needs a new render when the size changes.
  const [panelHeight, setPanelHeight] = useState(0);
  const height = useSharedValue(0);
  const open = useSharedValue(still ? 1 : 0);
  const pulled = useSharedValue(0);

  // On the first run `height` is still 0, so nothing starts here and `onLayout` opens the panel.
  // The second branch serves a sheet that is shown again before its closing animation has ended:
  // it is measured already and turns back from where it is.
  useEffect(() => {
    if (!visible) open.value = still ? 0 : withTiming(0, CLOSING);
    else if (height.value) open.value = still ? 1 : withTiming(1, OPENING);
  }, [visible, still, open, height]);

  // Ignores further requests during the closing animation, so that `onClose` isn't called a second
  // time for the same sheet.
  const close = () => {
    if (visible) onClose();
  };

  // Builds a new gesture on each call, since two detectors must not share one. It starts after 10
  // points downwards and gives up after 10 points upwards.
  const pull = () =>
    Gesture.Pan()
      .enabled(!isWide)
      .activeOffsetY(10)
      .failOffsetY(-10)
      .onUpdate((event) => {
        // An upward movement counts as 0, so the panel never rises above its resting place.
        pulled.value = Math.max(0, event.translationY);
      })
      .onEnd((event) => {
        // Gesture callbacks can run on the UI thread, so ordinary functions are handed over to the
        // React Native thread.
        scheduleOnRN(dropPulledClick);
        // Either condition is enough: a quick flick of 40 points at 900 points per second closes
        // the sheet, while a slow pull of 40 points lets it slide back.
        if (event.translationY > CLOSE_DISTANCE || event.velocityY > CLOSE_SPEED) scheduleOnRN(close);
        // Added to the closing animation, this continues the movement from where the finger let go.
        pulled.value = withTiming(0, CLOSING);
      });

  // Fades with the pull as well: a panel 400 high, pulled down by 100, leaves the backdrop at
  // 0.75. Before the measurement the pull is ignored, which avoids dividing by zero.
  const backdrop = useAnimatedStyle(() => ({
    opacity: open.value * (height.value ? 1 - Math.min(1, pulled.value / height.value) : 1),
  }));
  // The wide panel stays hidden until it is measured even with reduced motion, because its place
  // depends on its height. It comes down the last 6 points: at `open` 0.5 it is 3 points too high.
  // A narrow panel 400 high is 300 points below its place at `open` 0.25.
  const panel = useAnimatedStyle(() => {
    if (isWide) return { opacity: height.value ? open.value : 0, transform: [{ translateY: (open.value - 1) * RISE }] };
    return {
      // Hidden until it is measured: the slide-in animation starts from its height.
      opacity: height.value || still ? 1 : 0,
      transform: [{ translateY: (1 - open.value) * height.value + pulled.value }],
    };
  });

  return (
    <AppWindow
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="none"
      onRequestClose={close}
      onShow={() => {
        focusFirst(inside.current);
        skipTwin(around.current, inside.current);
      }}
    >
      <GestureHandlerRootView style={[styles.whole, !visible && styles.leaving]}>
        <KeyboardRoom style={[styles.window, { paddingTop: insets.top + space(6) }]}>
          <Animated.View
            ref={inside}
            style={[
              styles.panel,
              style,
              { paddingBottom: insets.bottom + space(2) },
              isWide && [
                styles.beside,
                { width, maxHeight: room.height - 2 * EDGE },
                placeNear(pressed, { width, height: panelHeight }, room),
              ],
              panel,
            ]}
            onLayout={({ nativeEvent }) => {
              // Must be read before `height` is set, or the opening animation would never start.
              // Later layouts, for example when the content grows, only update the height.
              const first = !height.value;
              height.value = nativeEvent.layout.height;
              setPanelHeight(nativeEvent.layout.height);
              if (first && visible && !still) open.value = withTiming(1, OPENING);
            }}
          >
            <GestureDetector gesture={pull()}>
              <View>
                <View style={isWide ? styles.noGrip : styles.grip} />
                {top}
              </View>
            </GestureDetector>
            <GestureDetector gesture={pull().enabled(pullContent && !isWide)}>
              <View style={styles.content}>{children}</View>
            </GestureDetector>
          </Animated.View>
          {/* Lies behind the sheet, but comes last, so that keyboards and screen readers reach the sheet first. */}
          <Animated.View style={[styles.backdrop, dim && !(isWide && pressed) && styles.dim, backdrop]}>
            <Tap ref={around} role="button" aria-label={t.cancel} onPress={close} style={styles.outside} />
          </Animated.View>
        </KeyboardRoom>
      </GestureHandlerRootView>
    </AppWindow>
  );
}

/**
 * `leaving` makes the whole window ignore touches while it closes, so a second tap can't choose
 * another row.
 */
const styles = StyleSheet.create({
  whole: { flex: 1 },
  window: { flex: 1, justifyContent: 'flex-end' },
  leaving: { pointerEvents: 'none' },
  panel: {
    zIndex: 1,
    flexShrink: 1,
    width: '100%',
    // Keeps the sheet narrow in a wide window.
    maxWidth: 560,
    alignSelf: 'center',
    backgroundColor: colors.surface,
    borderTopLeftRadius: radius.xl,
    borderTopRightRadius: radius.xl,
  },
  grip: {
    width: 40,
    height: 4,
    borderRadius: 2,
    marginTop: space(2.5),
    marginBottom: space(2.5),
    alignSelf: 'center',
    backgroundColor: colors.line,
  },
  noGrip: { height: space(3) },
  beside: {
    position: 'absolute',
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.line,
    boxShadow: '0px 12px 40px rgba(30,15,5,0.22)',
  },
  content: { flexShrink: 1 },
  backdrop: { ...StyleSheet.absoluteFill },
  dim: { backgroundColor: colors.overlay },
  outside: { flex: 1, outlineOffset: -4 },
});
