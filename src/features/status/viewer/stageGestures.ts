import { Gesture } from 'react-native-gesture-handler';
import { makeMutable, type SharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { dropClick } from '@/foundation/ui/dropClick';
import { heldAtEnds, isPutAway, restingPage } from '@/messages/media/leafing';
import { TAP_MS } from './playing';

/** The people whose statuses lie side by side. */
export interface Strip {
  /** How far it is along, in points. */
  along: SharedValue<number>;
  /** How far it is pulled down. */
  pull: SharedValue<number>;
  width: number;
  count: number;
  /** 1, or -1 where the next one comes from the left. */
  direction: number;
  /** A finger moves it, so a neighbour comes into view. */
  noteDrag: () => void;
  turnTo: (page: number) => void;
  close: () => void;
}

interface Press {
  at: number;
  x: number;
  y: number;
  along: number;
}

/**
 * A finger on the status holds it. What it does then decides: a short tap leafs, a swipe leads to the next person, a pull closes.
 * `tap` learns how far from the left it was.
 */
export function stageGestures(
  { along, pull, width, count, direction, noteDrag, turnTo, close }: Strip,
  page: number,
  hold: (isHeld: boolean) => void,
  tap: (x: number) => void,
) {
  const press = makeMutable<Press>({ at: 0, x: 0, y: 0, along: 0 });
  const way = makeMutable<'none' | 'turn' | 'pull'>('none');

  return Gesture.Pan()
    .maxPointers(1)
    .onBegin(({ x, y }) => {
      press.value = { at: Date.now(), x, y, along: along.value };
      way.value = 'none';
      scheduleOnRN(hold, true);
    })
    .onStart(({ x, y }) => {
      const { x: fromX, y: fromY } = press.value;
      way.value = Math.abs(x - fromX) > Math.abs(y - fromY) ? 'turn' : 'pull';
      if (way.value === 'turn') scheduleOnRN(noteDrag);
    })
    .onUpdate(({ translationX, translationY }) => {
      if (way.value === 'pull') pull.value = Math.max(0, translationY);
      else along.value = heldAtEnds(press.value.along - direction * translationX, width, count);
    })
    .onFinalize((event, isDone) => {
      scheduleOnRN(hold, false);
      if (way.value === 'none') {
        if (Date.now() - press.value.at <= TAP_MS) scheduleOnRN(tap, press.value.x);
        return;
      }
      scheduleOnRN(dropClick);
      if (way.value === 'turn') {
        const rest = isDone ? restingPage(page, along.value, -direction * event.velocityX, width, count) : page;
        scheduleOnRN(turnTo, rest);
      } else if (isDone && isPutAway(event)) scheduleOnRN(close);
      else pull.value = withTiming(0, { duration: 160 });
    });
}
