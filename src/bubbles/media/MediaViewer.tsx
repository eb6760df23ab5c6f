import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { reduceMotion } from '@/foundation/ui/motion';
import type { Message } from '@/messaging/types';
import { layoutDirection } from '@/platform/layoutDirection';
import { MediaBar, MediaWindow } from './MediaWindow';
import { SideArrows } from './SideArrows';
import { useArrowKeys } from './useArrowKeys';
import type { Paging } from './usePageGestures';
import { playing, VideoPlayerModal } from './VideoPlayer';
import { ViewerPage } from './ViewerPage';

/** Windows at least this wide have room for arrows beside a picture. */
const WIDE = 700;
const TURN = { duration: 240 };
const AWAY = { duration: 160 };

interface MediaViewerProps {
  items: readonly Message[];
  /** Index of the item that is shown first. */
  start: number;
  onClose: () => void;
}

/** Full-screen viewer to page through photos and videos. Only the current page and its neighbours are mounted. */
export function MediaViewer({ items, start, onClose }: MediaViewerProps) {
  const { width, height } = useWindowDimensions();
  const last = Math.max(0, items.length - 1);
  const [index, setIndex] = useState(() => Math.min(Math.max(0, start), last));
  const [film, setFilm] = useState<Message | null>(null);
  // The first render mounts one page instead of three, so that the viewer opens faster.
  const [reach, setReach] = useState(0);
  useEffect(() => setReach(1), []);

  const direction = layoutDirection.isRightToLeft() ? -1 : 1;
  const strip = useSharedValue(index * width);
  const pull = useSharedValue(0);
  const paging = useMemo<Paging>(
    () => ({
      strip,
      pull,
      direction,
      count: items.length,
      turnTo(page) {
        setIndex(page);
        strip.value = reduceMotion() ? page * width : withTiming(page * width, TURN);
      },
      dismiss() {
        if (reduceMotion()) return onClose();
        pull.value = withTiming(height, AWAY, () => scheduleOnRN(onClose));
      },
    }),
    [strip, pull, direction, items.length, width, height, onClose],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: page changes animate the strip by themselves
  useLayoutEffect(() => {
    strip.value = index * width;
  }, [width]);
  useArrowKeys(!film, (key) => {
    const page = index + (key === 'right' ? direction : -direction);
    if (page >= 0 && page <= last) paging.turnTo(page);
  });

  const ground = useAnimatedStyle(() => ({ opacity: 1 - Math.min(1, (1.6 * pull.value) / height) }));
  const pulled = useAnimatedStyle(() => ({
    transform: [{ translateY: pull.value }, { scale: 1 - Math.min(0.3, (0.5 * pull.value) / height) }],
  }));
  const leafed = useAnimatedStyle(() => ({ transform: [{ translateX: -direction * strip.value }] }));

  return (
    <MediaWindow onClose={onClose} ground={<Animated.View style={[styles.ground, ground]} />}>
      <Animated.View style={ground}>
        <MediaBar
          onClose={onClose}
          title={items.length > 1 ? `${index + 1} / ${items.length}` : undefined}
          message={items[index]}
        />
      </Animated.View>
      <Animated.View style={[styles.pages, pulled]}>
        <Animated.View style={[styles.pages, leafed]}>
          {items.map(
            (message, page) =>
              Math.abs(page - index) <= reach && (
                <ViewerPage
                  key={message.id}
                  message={message}
                  index={page}
                  isCurrent={page === index}
                  width={width}
                  paging={paging}
                  onPlay={setFilm}
                />
              ),
          )}
        </Animated.View>
      </Animated.View>
      {width >= WIDE && <SideArrows page={index} count={items.length} turnTo={paging.turnTo} />}
      {film && <VideoPlayerModal {...playing(film)} onClose={() => setFilm(null)} />}
    </MediaWindow>
  );
}

const styles = StyleSheet.create({
  ground: { ...StyleSheet.absoluteFill, backgroundColor: '#000000' },
  pages: { flex: 1 },
});
