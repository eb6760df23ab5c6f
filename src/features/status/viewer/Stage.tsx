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
import { type Strip, stageGestures } from './stageGestures';
import { useCountdown } from './useCountdown';
import { useStatusMedia } from './useStatusMedia';

interface StageProps {
  items: readonly StatusItem[];
  position: number;
  /** Another one plays the status from its beginning. */
  round: string;
  page: number;
  /** Nothing else asks for attention. */
  plays: boolean;
  isTyping: boolean;
  /** It is in view, or a finger may bring it there. */
  isNear: boolean;
  strip: Strip;
  /** Told whether the time of the status runs. */
  running: Store<boolean>;
  move: (step: 1 | -1) => void;
}

/** The status itself, with the next and the last one ready behind it, and what fingers do to it. */
export function Stage(props: StageProps) {
  const { items, position, round, page, plays, isTyping, isNear, strip, running, move } = props;
  const { t } = useI18n();
  const [isHeld, setHeld] = useState(false);
  const [drawn, setDrawn] = useState<ReadonlyMap<string, boolean | 'failed'>>(new Map());
  const { placeOf, isHeldBack, allow } = useStatusMedia(items, position, isNear);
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
      // Whoever leaves the keyboard does not leave the status that they answer.
      if (!wasTyping) latest.current.move(isTapBack(x, strip.width, layoutDirection.isRightToLeft()) ? -1 : 1);
    };
    return stageGestures(strip, page, hold, tap);
  }, [strip, page]);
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
            // A film that is over gives its player back.
            const isOver = index < position && one.kind === 'video';
            return (
              Math.abs(index - position) <= 1 && (
                <StatusLayer
                  key={one.id}
                  item={one}
                  place={isOver ? undefined : placeOf(one)}
                  isShown={isShown}
                  isLoading={isShown && isNear && !isHeldBack(one)}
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
      {item.content && isHeldBack(item) && (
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
