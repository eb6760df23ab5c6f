import { useIsFocused } from 'expo-router';
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { SideArrows } from '@/bubbles/media/SideArrows';
import { goBack } from '@/foundation/links/goBack';
import { reduceMotion } from '@/foundation/ui/motion';
import { useAppCovered } from '@/keys/AppLockGate';
import { appState } from '@/platform/appState';
import { layoutDirection } from '@/platform/layoutDirection';
import type { StatusItem } from '../service';
import { PersonPage } from './PersonPage';
import type { Pager } from './stageGestures';

/** Minimum width for arrows beside the status. */
const WIDE = 900;
const TURN = { duration: 240 };

export interface Person {
  key: string;
  /** At least one. */
  items: StatusItem[];
  /** Index of the status to begin with. */
  start: number;
}

interface PeopleProps {
  people: readonly Person[];
  first: number;
  myId: string;
  width: number;
  height: number;
}

/** Pager with one page per person or group. Only the current page and its neighbours are mounted. */
export function People({ people, first, myId, width, height }: PeopleProps) {
  const isInFront = useInFront();
  const [index, setIndex] = useState(first);
  // The neighbours mount after the first frame, so that it renders one page instead of three.
  const [reach, setReach] = useState(0);
  const [isDragged, setDragged] = useState(false);
  const isClosed = useRef(false);
  useEffect(() => setReach(1), []);

  const direction = layoutDirection.isRightToLeft() ? -1 : 1;
  const offsetX = useSharedValue(index * width);
  const offsetY = useSharedValue(0);
  const pager = useMemo<Pager>(() => {
    const close = () => {
      // The last status may end just as the user closes the viewer.
      if (isClosed.current) return;
      isClosed.current = true;
      goBack();
    };
    return {
      offsetX,
      offsetY,
      width,
      direction,
      count: people.length,
      onSwipeStart: () => setDragged(true),
      goToPage(page) {
        setIndex(page);
        setDragged(false);
        offsetX.value = reduceMotion() ? page * width : withTiming(page * width, TURN);
      },
      close,
    };
  }, [offsetX, offsetY, width, direction, people.length]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `goToPage` animates a new `index`. Only a new width jumps.
  useLayoutEffect(() => {
    offsetX.value = index * width;
  }, [width]);

  const pulled = useAnimatedStyle(() => ({
    opacity: 1 - Math.min(0.6, offsetY.value / height),
    transform: [{ translateY: offsetY.value }],
  }));
  const turned = useAnimatedStyle(() => ({ transform: [{ translateX: -direction * offsetX.value }] }));

  return (
    <Animated.View style={[styles.pages, pulled]}>
      <Animated.View style={[styles.pages, turned]}>
        {people.map(
          ({ key, items, start }, page) =>
            Math.abs(page - index) <= reach && (
              <View
                key={key}
                aria-hidden={page !== index}
                // In the browser, the keyboard would also reach the neighbours.
                {...{ inert: page !== index }}
                importantForAccessibility={page === index ? 'auto' : 'no-hide-descendants'}
                style={[styles.page, { width, transform: [{ translateX: direction * page * width }] }]}
              >
                <PersonPage
                  myId={myId}
                  first={items}
                  start={start}
                  isOwn={key === myId}
                  page={page}
                  isCurrent={page === index && isInFront}
                  isNear={page === index || isDragged}
                  pager={pager}
                />
              </View>
            ),
        )}
      </Animated.View>
      {width >= WIDE && <SideArrows page={index} count={people.length} turnTo={pager.goToPage} />}
    </Animated.View>
  );
}

/** False while another screen, another app or the app lock covers the viewer, so that playback pauses. */
function useInFront(): boolean {
  const isFocused = useIsFocused();
  const isCovered = useAppCovered();
  const [isActive, setActive] = useState(() => appState.appPhase() === 'active');
  useEffect(() => appState.onAppPhase((phase) => setActive(phase === 'active')), []);
  return isFocused && isActive && !isCovered;
}

const styles = StyleSheet.create({
  pages: { flex: 1 },
  page: { position: 'absolute', top: 0, bottom: 0 },
});
