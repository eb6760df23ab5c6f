import { useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { Keyboard, StyleSheet, Text, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import type { Store } from '@/foundation/stores/store';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { layoutDirection } from '@/platform/layoutDirection';
import type { StatusItem } from '../service';
import { isTapBack, itemMs } from './playing';
import { StatusLayer } from './StatusLayer';
import { type Pager, stageGestures } from './stageGestures';
import { useCountdown } from './useCountdown';
import { useStatusMedia } from './useStatusMedia';

interface StageProps {
  items: readonly StatusItem[];
  position: number;
  /** A new value restarts the status from the beginning. */
  round: string;
  page: number;
  /** No sheet, alert or text input pauses the status. */
  plays: boolean;
  isTyping: boolean;
  /** The page is visible, or a swipe may bring it into view. */
  isNear: boolean;
  pager: Pager;
  /** This component sets whether the time of the status is running. */
  running: Store<boolean>;
  move: (step: 1 | -1) => void;
}

/** The current status with its touch gestures. Its neighbours are rendered in advance behind it. */
export function Stage(props: StageProps) {
  const { items, position, round, page, plays, isTyping, isNear, pager, running, move } = props;
  const { t } = useI18n();
  const [isHeld, setHeld] = useState(false);
  const [drawn, setDrawn] = useState<ReadonlyMap<string, boolean | 'failed'>>(new Map());
  const { placeOf, waitsForPlay, allow } = useStatusMedia(items, position, isNear);
  const item = items[position]!;
  const isReady = item.kind === 'text' || !item.content || placeOf(item) === 'gone' || drawn.has(item.id);
  const isPlaying = plays && !isHeld;
  const isRunning = isPlaying && isReady;

  useLayoutEffect(() => running.set(isRunning), [running, isRunning]);
  useCountdown(round, itemMs(item), isRunning, () => move(1));
  const latest = useRef({ move, isTyping });
  latest.current = { move, isTyping };
  const gesture = useMemo(() => {
    let wasTyping = false;
    const hold = (held: boolean) => {
      setHeld(held);
      if (!held) return;
      wasTyping = latest.current.isTyping;
      Keyboard.dismiss();
    };
    const tap = (x: number) => {
      // This tap only closed the keyboard, so the status that the user is answering stays.
      if (!wasTyping) latest.current.move(isTapBack(x, pager.width, layoutDirection.isRightToLeft()) ? -1 : 1);
    };
    return stageGestures(pager, page, hold, tap);
  }, [pager, page]);
  const onDrawn = useCallback(
    (id: string, failed: boolean) => setDrawn((old) => new Map(old).set(id, failed ? 'failed' : true)),
    [],
  );

  return (
    <View style={styles.stage}>
      <GestureDetector gesture={gesture}>
        <View style={styles.fill}>
          {items.map((one, index) => {
            const isShown = index === position;
            // Unmounts the player of a finished video.
            const isOver = index < position && one.kind === 'video';
            return (
              Math.abs(index - position) <= 1 && (
                <StatusLayer
                  key={one.id}
                  item={one}
                  place={isOver ? undefined : placeOf(one)}
                  isShown={isShown}
                  isLoading={isShown && isNear && !waitsForPlay(one)}
                  isPlaying={isShown && isPlaying}
                  round={isShown ? round : ''}
                  isDrawn={drawn.get(one.id) ?? false}
                  onDrawn={onDrawn}
                />
              )
            );
          })}
        </View>
      </GestureDetector>
      {item.content && waitsForPlay(item) && (
        <View style={styles.middle}>
          <Tap
            role="button"
            onPress={() => allow(item.id)}
            style={({ pressed }) => [styles.play, pressed && styles.pressed]}
          >
            <View style={styles.disc}>
              <Icon name="play" size={34} color={colors.white} />
            </View>
            <Text style={styles.text}>{t.tapToPlay}</Text>
          </Tap>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  stage: { flex: 1, minHeight: 0 },
  fill: { flex: 1 },
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'box-none' },
  play: { alignItems: 'center', gap: space(3) },
  disc: {
    width: 76,
    height: 76,
    borderRadius: 38,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.2)',
  },
  pressed: { opacity: 0.7 },
  text: { fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.white },
});
