import { useEffect } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import { type SharedValue, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { dropClick } from '@/foundation/ui/dropClick';
import { reduceMotion } from '@/foundation/ui/motion';
import {
  CLOSE,
  fitted,
  heldAtEnds,
  isPutAway,
  type Look,
  restingPage,
  type Size,
  WHOLE,
  within,
  zoomed,
} from './leafing';

export interface Leafing {
  /** How far the strip of pages is along, in points. */
  strip: SharedValue<number>;
  /** How far the page is pulled down. */
  pull: SharedValue<number>;
  count: number;
  /** 1, or -1 where the next page comes from the left. */
  direction: number;
  turnTo: (page: number) => void;
  putAway: () => void;
}

interface PageGestures {
  leafing: Leafing;
  index: number;
  isCurrent: boolean;
  page: Size;
  picture: Size;
  /** Films are not looked at closely here. */
  canZoom: boolean;
  onZoom: () => void;
}

/** Swipes turn the page or pull it down; two fingers and a double tap enlarge, and then one finger moves the picture. */
export function usePageGestures({ leafing, index, isCurrent, page, picture, canZoom, onZoom }: PageGestures) {
  const { strip, pull, count, direction, turnTo, putAway } = leafing;
  const look = useSharedValue<Look>(WHOLE);
  const start = useSharedValue({ look: WHOLE, strip: 0, x: 0, y: 0 });
  const way = useSharedValue<'turn' | 'pull' | 'move'>('turn');
  const whole = fitted(picture, page);
  const { width, height } = page;
  const isStill = reduceMotion();

  useEffect(() => {
    if (!isCurrent) look.value = settled(WHOLE, isStill);
  }, [isCurrent, isStill, look]);

  const pan = Gesture.Pan()
    .maxPointers(1)
    .onBegin(({ x, y }) => {
      start.value = { ...start.value, x, y };
    })
    .onStart((event) => {
      const { x, y } = start.value;
      start.value = { look: look.value, strip: strip.value, x, y };
      // The gesture counts its way from here on.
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
        look.value = within({ ...from, x: wanted, y: from.y + translationY }, whole, page);
        // Where the picture ends, the finger turns the page.
        rest = wanted - look.value.x;
      }
      strip.value = heldAtEnds(at - direction * rest, width, count);
    })
    .onEnd((event) => {
      scheduleOnRN(dropClick);
      if (way.value !== 'pull') {
        scheduleOnRN(turnTo, restingPage(index, strip.value, -direction * event.velocityX, width, count));
      } else if (isPutAway(event)) scheduleOnRN(putAway);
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
      look.value = zoomed(from, from.scale * scale, { x, y }, to);
    })
    .onEnd(() => {
      const { scale } = look.value;
      look.value = settled(scale > 1.05 ? within(look.value, whole, page) : WHOLE, isStill);
    });

  const doubleTap = Gesture.Tap()
    .enabled(canZoom)
    .numberOfTaps(2)
    .onEnd(({ x, y }) => {
      scheduleOnRN(onZoom);
      const at = { x: x - width / 2, y: y - height / 2 };
      const next = look.value.scale > 1 ? WHOLE : within(zoomed(WHOLE, CLOSE, at), whole, page);
      look.value = settled(next, isStill);
    });

  const pictureStyle = useAnimatedStyle(() => {
    const { scale, x, y } = look.value;
    return { transform: [{ translateX: x }, { translateY: y }, { scale }] };
  });
  // The neighbours would look in from the sides when a picture is pulled away and becomes smaller.
  const pageStyle = useAnimatedStyle(() => ({ opacity: isCurrent || pull.value === 0 ? 1 : 0 }));
  return { gesture: Gesture.Simultaneous(pinch, pan, doubleTap), pictureStyle, pageStyle };
}

function settled<T extends number | Look>(value: T, isStill: boolean): T {
  'worklet';
  return isStill ? value : withTiming(value, { duration: 200 });
}
