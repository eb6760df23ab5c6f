import { useIsFocused } from 'expo-router';
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { goBack } from '@/foundation/links/goBack';
import { reduceMotion } from '@/foundation/ui/motion';
import { useAppCovered } from '@/keys/AppLockGate';
import { SideArrows } from '@/messages/media/SideArrows';
import { appState } from '@/platform/appState';
import { layoutDirection } from '@/platform/layoutDirection';
import type { StatusItem } from '../service';
import { PersonPage } from './PersonPage';
import type { Strip } from './stageGestures';

/** From this width on there is room for arrows beside a status. */
const WIDE = 900;
const TURN = { duration: 240 };

export interface Person {
  key: string;
  /** At least one. */
  items: StatusItem[];
  /** The one to begin with. */
  start: number;
}

interface PeopleProps {
  people: readonly Person[];
  first: number;
  myId: string;
  width: number;
  height: number;
}

/** They lie side by side. Only the current one and the neighbours exist. */
export function People({ people, first, myId, width, height }: PeopleProps) {
  const isInFront = useInFront();
  const [index, setIndex] = useState(first);
  // The first frame has one page to draw and not three.
  const [reach, setReach] = useState(0);
  const [isDragged, setDragged] = useState(false);
  const isClosed = useRef(false);
  useEffect(() => setReach(1), []);

  const direction = layoutDirection.isRightToLeft() ? -1 : 1;
  const along = useSharedValue(index * width);
  const pull = useSharedValue(0);
  const strip = useMemo<Strip>(() => {
    const close = () => {
      // The last status may end at the same moment as a tap closes the viewer.
      if (isClosed.current) return;
      isClosed.current = true;
      goBack();
    };
    return {
      along,
      pull,
      width,
      direction,
      count: people.length,
      noteDrag: () => setDragged(true),
      turnTo(page) {
        setIndex(page);
        setDragged(false);
        along.value = reduceMotion() ? page * width : withTiming(page * width, TURN);
      },
      close,
    };
  }, [along, pull, width, direction, people.length]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another width moves the strip by itself.
  useLayoutEffect(() => {
    along.value = index * width;
  }, [width]);

  const pulled = useAnimatedStyle(() => ({
    opacity: 1 - Math.min(0.6, pull.value / height),
    transform: [{ translateY: pull.value }],
  }));
  const turned = useAnimatedStyle(() => ({ transform: [{ translateX: -direction * along.value }] }));

  return (
    <Animated.View style={[styles.pages, pulled]}>
      <Animated.View style={[styles.pages, turned]}>
        {people.map(
          ({ key, items, start }, page) =>
            Math.abs(page - index) <= reach && (
              <View
                key={key}
                aria-hidden={page !== index}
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
                  strip={strip}
                />
              </View>
            ),
        )}
      </Animated.View>
      {width >= WIDE && <SideArrows page={index} count={people.length} turnTo={strip.turnTo} />}
    </Animated.View>
  );
}

/** Nothing plays on below another screen, behind another app or under the app lock. */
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
