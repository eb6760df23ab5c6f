import { Gesture } from 'react-native-gesture-handler';
import { makeMutable, type SharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { isDismissSwipe, resistAtEnds, restingPage } from '@/bubbles/media/viewerGeometry';
import { dropClick } from '@/foundation/ui/dropClick';
import { TAP_MS } from './playing';

/** The pager in which the user swipes from person to person. */
export interface Pager {
  /** Horizontal scroll offset in points. */
  offsetX: SharedValue<number>;
  /** Vertical offset in points while the user pulls the viewer down to close it. */
  offsetY: SharedValue<number>;
  width: number;
  count: number;
  /** 1, or -1 in right-to-left layouts. */
  direction: number;
  /** Called when a swipe begins to reveal a neighbouring page. */
  onSwipeStart: () => void;
  goToPage: (page: number) => void;
  close: () => void;
}

interface Press {
  at: number;
  x: number;
  y: number;
  along: number;
}

/**
 * A touch pauses the status. Then a short tap goes to the next or previous status, a swipe to the next person, and a
 * pull down closes the viewer. `tap` receives the distance from the left edge.
 */
export function stageGestures(
  { offsetX, offsetY, width, count, direction, onSwipeStart, goToPage, close }: Pager,
  page: number,
  hold: (isHeld: boolean) => void,
  tap: (x: number) => void,
) {
  const press = makeMutable<Press>({ at: 0, x: 0, y: 0, along: 0 });
  const way = makeMutable<'none' | 'turn' | 'pull'>('none');

  return Gesture.Pan()
    .maxPointers(1)
    .onBegin(({ x, y }) => {
      press.value = { at: Date.now(), x, y, along: offsetX.value };
      way.value = 'none';
      scheduleOnRN(hold, true);
    })
    .onStart(({ x, y }) => {
      const { x: fromX, y: fromY } = press.value;
      way.value = Math.abs(x - fromX) > Math.abs(y - fromY) ? 'turn' : 'pull';
      if (way.value === 'turn') scheduleOnRN(onSwipeStart);
    })
    .onUpdate(({ translationX, translationY }) => {
      if (way.value === 'pull') offsetY.value = Math.max(0, translationY);
      else offsetX.value = resistAtEnds(press.value.along - direction * translationX, width, count);
    })
    .onFinalize((event, isDone) => {
      scheduleOnRN(hold, false);
      if (way.value === 'none') {
        if (Date.now() - press.value.at <= TAP_MS) scheduleOnRN(tap, press.value.x);
        return;
      }
      scheduleOnRN(dropClick);
      if (way.value === 'turn') {
        const rest = isDone ? restingPage(page, offsetX.value, -direction * event.velocityX, width, count) : page;
        scheduleOnRN(goToPage, rest);
      } else if (isDone && isDismissSwipe(event)) scheduleOnRN(close);
      else offsetY.value = withTiming(0, { duration: 160 });
    });
}
