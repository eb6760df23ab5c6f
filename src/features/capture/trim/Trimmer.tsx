import { Image } from 'expo-image';
import { StatusBar } from 'expo-status-bar';
import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { claimExternalAudio } from '@/bubbles/voice/player';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { Button, IconButton } from '@/foundation/ui/kit';
import { motion } from '@/foundation/ui/motion';
import { Spoken } from '@/foundation/ui/Spoken';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { durationLabel } from '@/media/labels';
import type { MediaItem } from '@/media/pick';
import { trimVideo } from '@/media/prepare';
import { videoTools } from '@/platform/videoTools';
import { useShowable } from '../useShowable';
import { TrimStrip } from './TrimStrip';
import { keptWithin, type TrimWindow, trimWindow } from './trimWindow';

export interface TrimRequest {
  video: MediaItem;
  maxMs: number;
  /** Called with null when the user closes the trimmer. */
  done: (result: MediaItem | null) => void;
}

const STILLS = 7;
/** The player reports its position only now and then, so the loop restarts slightly before the end. */
const TURN_BACK_MS = 100;
const LEAP_S = 0.5;

/** A window in which the user selects the part to keep of a video that is too long. */
export function Trimmer({ video, maxMs, done }: TrimRequest) {
  const { t, lang } = useI18n();
  const insets = useSafeAreaInsets();
  const [window] = useState(() => trimWindow(video.durationMs, maxMs));
  const [start, setStart] = useState(0);
  const [progress, setProgress] = useState<number | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const work = useRef<AbortController | null>(null);
  useEffect(() => () => work.current?.abort(), []);
  const url = useShowable(video.uri);
  const stills = useStills(video.uri, window);
  const isWorking = progress !== null;

  const use = async () => {
    if (work.current) return;
    const ending = new AbortController();
    work.current = ending;
    const { signal } = ending;
    setFailed(false);
    setProgress(0);
    try {
      done(await trimVideo(video, start, start + window.length, { signal, onProgress: setProgress }));
    } catch {
      if (!signal.aborted) setFailed(true);
    }
    work.current = null;
    setProgress(null);
  };
  // While the video is being cut, this cancels the work and keeps the selection.
  const leave = () => (work.current ? work.current.abort() : done(null));

  return (
    <AppWindow animationType={motion('slide')} statusBarTranslucent navigationBarTranslucent onRequestClose={leave}>
      <StatusBar style="light" />
      <View style={[styles.window, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <View style={styles.top}>
          <IconButton icon="close" label={t.cancel} color={colors.white} onPress={leave} />
          <Text role="heading" numberOfLines={1} style={styles.title}>
            {smallText(lang, 'trimTitle')}
          </Text>
        </View>
        <View style={styles.stage}>
          {url && (
            <Preview url={url} ratio={ratioOf(video)} start={start} length={window.length} isPaused={isWorking} />
          )}
        </View>
        <View style={styles.foot}>
          <Text style={styles.hint}>
            {smallText(lang, 'trimHint').replace('{n}', String(Math.round(window.length / 1000)))}
          </Text>
          <TrimStrip
            window={window}
            start={start}
            label={smallText(lang, 'trimTitle')}
            onMove={(next) => !isWorking && setStart(keptWithin(window, next))}
          >
            {stills.map((still, place) => (
              <View key={place} style={styles.cell}>
                {still && (
                  <Image
                    accessibilityLabel=""
                    source={{ uri: still }}
                    contentFit="cover"
                    style={StyleSheet.absoluteFill}
                  />
                )}
              </View>
            ))}
          </TrimStrip>
          <Text style={styles.times}>{`${durationLabel(start)} – ${durationLabel(start + window.length)}`}</Text>
          <Spoken text={hasFailed ? smallText(lang, 'trimFailed') : ''} />
          {hasFailed && <Text style={styles.failed}>{smallText(lang, 'trimFailed')}</Text>}
          {isWorking ? (
            <View
              role="progressbar"
              aria-label={smallText(lang, 'trimTitle')}
              aria-valuenow={Math.round(progress * 100)}
              style={styles.progress}
            >
              <View style={[styles.done, { width: `${progress * 100}%` }]} />
              <Text style={styles.percent}>{`${Math.round(progress * 100)} %`}</Text>
            </View>
          ) : (
            <Button label={smallText(lang, 'trimUse')} onPress={use} />
          )}
        </View>
      </View>
    </AppWindow>
  );
}

const ratioOf = ({ width, height }: MediaItem) => (width && height ? width / height : 0.5625);

interface PreviewProps {
  url: string;
  ratio: number;
  start: number;
  length: number;
  isPaused: boolean;
}

/** Plays the selected part in a loop. */
function Preview({ url, ratio, start, length, isPaused }: PreviewProps) {
  const player = useVideoPlayer(url, (made) => {
    made.loop = false;
    made.timeUpdateEventInterval = 0.2;
  });
  const now = useRef({ start, length, isPaused });
  now.current = { start, length, isPaused };

  useEffect(() => {
    const silence = () => {
      try {
        player.pause();
      } catch {
        // The player was released together with its window.
      }
    };
    const restart = () => {
      player.currentTime = now.current.start / 1000;
      player.play();
    };
    let last = 0;
    const heard = [
      player.addListener('timeUpdate', ({ currentTime }) => {
        const { start, length, isPaused } = now.current;
        const step = currentTime - last;
        last = currentTime;
        // Browsers report an error when a video is paused before playback has started. A small step forward shows that it
        // has; a larger one is a seek.
        if (isPaused && player.playing && step > 0 && step < LEAP_S) silence();
        else if (!isPaused && currentTime * 1000 >= start + length - TURN_BACK_MS) restart();
      }),
      player.addListener('playToEnd', restart),
    ];
    claimExternalAudio(silence);
    return () => {
      for (const listener of heard) listener.remove();
    };
  }, [player]);
  useEffect(() => {
    if (!isPaused) player.play();
  }, [player, isPaused]);
  useEffect(() => {
    player.currentTime = start / 1000;
  }, [player, start]);
  return (
    <VideoView
      player={player}
      nativeControls={false}
      contentFit="contain"
      style={[styles.film, { aspectRatio: ratio }]}
    />
  );
}

/** Still frames along the video, loaded one by one. A frame is undefined until it has loaded, or if it can't be created. */
function useStills(uri: string, { total }: TrimWindow): (string | undefined)[] {
  const [stills, setStills] = useState<(string | undefined)[]>(() => Array(STILLS).fill(undefined));
  useEffect(() => {
    let isOpen = true;
    (async () => {
      for (let place = 0; place < STILLS && isOpen; place++) {
        const still = await videoTools.frame(uri, Math.round((total * (place + 0.5)) / STILLS)).catch(() => null);
        if (isOpen && still) setStills((old) => old.map((one, at) => (at === place ? still.uri : one)));
      }
    })();
    return () => {
      isOpen = false;
    };
  }, [uri, total]);
  return stills;
}

const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: '#000000' },
  top: { flexDirection: 'row', alignItems: 'center', gap: 6, padding: 6 },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(18), color: colors.white },
  stage: { flex: 1, minHeight: 0, alignItems: 'center', justifyContent: 'center' },
  film: { maxWidth: '100%', maxHeight: '100%', width: '100%' },
  foot: { width: '100%', maxWidth: 560, alignSelf: 'center', gap: 12, padding: 16 },
  hint: {
    fontFamily: fonts.body,
    fontSize: fs(14),
    lineHeight: fs(20),
    color: 'rgba(255,255,255,0.8)',
    textAlign: 'center',
  },
  cell: { flex: 1, backgroundColor: 'rgba(255,255,255,0.12)' },
  times: {
    fontFamily: fonts.bodySemi,
    fontSize: fs(15),
    fontVariant: ['tabular-nums'],
    color: colors.white,
    textAlign: 'center',
  },
  failed: { fontFamily: fonts.bodyMedium, fontSize: fs(14), color: '#FF9B85', textAlign: 'center' },
  progress: {
    minHeight: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.lg,
    overflow: 'hidden',
    backgroundColor: 'rgba(255,255,255,0.16)',
  },
  done: { position: 'absolute', start: 0, top: 0, bottom: 0, backgroundColor: colors.primary },
  percent: { fontFamily: fonts.bodyBold, fontSize: fs(17), fontVariant: ['tabular-nums'], color: colors.white },
});
