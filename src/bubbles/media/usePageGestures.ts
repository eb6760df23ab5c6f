import { useEffect } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import { type SharedValue, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { dropClick } from '@/foundation/ui/dropClick';
import { reduceMotion } from '@/foundation/ui/motion';
import {
  clampToPage,
  DOUBLE_TAP_SCALE,
  fitToPage,
  isDismissSwipe,
  type Look,
  NOT_ZOOMED,
  resistAtEnds,
  restingPage,
  type Size,
  zoomAround,
} from './viewerGeometry';

export interface Paging {
  /** Scroll position of the pages, in points. */
  strip: SharedValue<number>;
  /** How far the page is pulled down, in points. */
  pull: SharedValue<number>;
  count: number;
  /** 1, or -1 in right-to-left layouts, where the next page comes from the left. */
  direction: number;
  turnTo: (page: number) => void;
  dismiss: () => void;
}

interface PageGestures {
  paging: Paging;
  index: number;
  isCurrent: boolean;
  page: Size;
  picture: Size;
  /** False for videos, which can't be enlarged here. */
  canZoom: boolean;
  onZoom: () => void;
}

/** Swipes turn the page or pull it down. Pinches and double taps zoom, after which one finger moves the picture. */
export function usePageGestures({ paging, index, isCurrent, page, picture, canZoom, onZoom }: PageGestures) {
  const { strip, pull, count, direction, turnTo, dismiss } = paging;
  const look = useSharedValue<Look>(NOT_ZOOMED);
  const start = useSharedValue({ look: NOT_ZOOMED, strip: 0, x: 0, y: 0 });
  const way = useSharedValue<'turn' | 'pull' | 'move'>('turn');
  const whole = fitToPage(picture, page);
  const { width, height } = page;
  const isStill = reduceMotion();

  useEffect(() => {
    if (!isCurrent) look.value = settled(NOT_ZOOMED, isStill);
  }, [isCurrent, isStill, look]);

  const pan = Gesture.Pan()
    .maxPointers(1)
    .onBegin(({ x, y }) => {
      start.value = { ...start.value, x, y };
    })
    .onStart((event) => {
      const { x, y } = start.value;
      start.value = { look: look.value, strip: strip.value, x, y };
      // The gesture's translation starts at 0 here, so the direction is measured from the first touch.
      const isSideways = Math.abs(event.x - x) > Math.abs(event.y - y);
      way.value = look.value.scale > 1 ? 'move' : isSideways ? 'turn' : 'pull';
    })
    .onUpdate(({ translationX, translationY }) => {
      const { look: from, strip: at } = start.value;
      if (way.value === 'pull') {
        pull.value = Math.max(0, translationY);
        return;
      }
      let rest = translationX;
      if (way.value === 'move') {
        const wanted = from.x + translationX;
        look.value = clampToPage({ ...from, x: wanted, y: from.y + translationY }, whole, page);
        // At the edge of the picture, the rest of the movement turns the page.
        rest = wanted - look.value.x;
      }
      strip.value = resistAtEnds(at - direction * rest, width, count);
    })
    .onEnd((event) => {
      scheduleOnRN(dropClick);
      if (way.value !== 'pull') {
        scheduleOnRN(turnTo, restingPage(index, strip.value, -direction * event.velocityX, width, count));
      } else if (isDismissSwipe(event)) scheduleOnRN(dismiss);
      else pull.value = settled(0, isStill);
    });

  const pinch = Gesture.Pinch()
    .enabled(canZoom)
    .onStart(({ focalX, focalY }) => {
      start.value = { look: look.value, strip: strip.value, x: focalX - width / 2, y: focalY - height / 2 };
      scheduleOnRN(onZoom);
    })
    .onUpdate(({ scale, focalX, focalY }) => {
      const { look: from, x, y } = start.value;
      const to = { x: focalX - width / 2, y: focalY - height / 2 };
      look.value = zoomAround(from, from.scale * scale, { x, y }, to);
    })
    .onEnd(() => {
      const { scale } = look.value;
      look.value = settled(scale > 1.05 ? clampToPage(look.value, whole, page) : NOT_ZOOMED, isStill);
    });

  const doubleTap = Gesture.Tap()
    .enabled(canZoom)
    .numberOfTaps(2)
    .onEnd(({ x, y }) => {
      scheduleOnRN(onZoom);
      const at = { x: x - width / 2, y: y - height / 2 };
      const next =
        look.value.scale > 1 ? NOT_ZOOMED : clampToPage(zoomAround(NOT_ZOOMED, DOUBLE_TAP_SCALE, at), whole, page);
      look.value = settled(next, isStill);
    });

  const pictureStyle = useAnimatedStyle(() => {
    const { scale, x, y } = look.value;
    return { transform: [{ translateX: x }, { translateY: y }, { scale }] };
  });
  // Hides the neighbouring pages while a picture is pulled down: it shrinks, and they would show at its sides.
  const pageStyle = useAnimatedStyle(() => ({ opacity: isCurrent || pull.value === 0 ? 1 : 0 }));
  return { gesture: Gesture.Simultaneous(pinch, pan, doubleTap), pictureStyle, pageStyle };
}

function settled<T extends number | Look>(value: T, isStill: boolean): T {
  'worklet';
  return isStill ? value : withTiming(value, { duration: 200 });
}
