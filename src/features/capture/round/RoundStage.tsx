import { useIsFocused } from 'expo-router';
import { useVideoPlayer } from 'expo-video';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { claimExternalAudio } from '@/bubbles/voice/player';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { RecordingDot } from '@/foundation/ui/RecordingDot';
import { colors, fonts, fs, highContrast } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type DataMode, dataMode } from '@/media/dataMode';
import { durationLabel } from '@/media/labels';
import { Lens } from '../camera/Lens';
import { Ring } from './Ring';
import { RoundFilm } from './RoundFilm';
import { ROUND_MAX_MS, type RoundRecorder } from './roundRecorder';

/** Video bit rates in bits per second. */
const BIT_RATES: Record<DataMode, number> = { saver: 450_000, balanced: 750_000, hd: 1_000_000 };
const LARGEST = 260;
const MARGIN = 16;

/** The circle above the message input, with the camera's live picture or the recorded video. */
export function RoundStage({ r }: { r: RoundRecorder }) {
  const { width } = useWindowDimensions();
  const { phase, ms, clip } = r.view.use();
  if (phase === 'idle') return null;
  const lens = Math.min(LARGEST, Math.round(0.64 * width));
  const side = lens + MARGIN;
  const isReview = phase === 'review';
  return (
    <View style={styles.stage}>
      <View style={{ width: side, height: side }}>
        <View style={[styles.lens, { width: lens, height: lens }]}>
          {!isReview && <RoundCamera r={r} />}
          {clip && <ReviewPlayer uri={clip.uri} />}
        </View>
        <Mask side={side} hole={lens} />
        <View style={styles.mute}>
          <Ring
            side={side}
            radius={lens / 2 + 3}
            done={isReview ? 1 : ms / ROUND_MAX_MS}
            color={colors.primary}
            track={highContrast ? colors.ink : colors.line}
          />
        </View>
      </View>
      <View style={styles.times}>
        {(phase === 'hold' || phase === 'locked') && <RecordingDot />}
        <Text style={styles.time}>
          {durationLabel(ms)}
          <Text style={styles.soft}>{` / ${durationLabel(ROUND_MAX_MS)}`}</Text>
        </Text>
      </View>
    </View>
  );
}

/** Covers the corners around the circle. Phones draw the camera on a separate surface, which ignores rounded corners. */
function Mask({ side, hole }: { side: number; hole: number }) {
  const radius = hole / 2;
  const start = (side - hole) / 2;
  const arc = `a${radius} ${radius} 0 1 0`;
  const circle = `M${start} ${side / 2}${arc} ${hole} 0${arc} ${-hole} 0`;
  return (
    <Svg width={side} height={side} style={styles.mute} aria-hidden>
      <Path d={`M0 0H${side}V${side}H0Z${circle}`} fill={colors.surface} fillRule="evenodd" />
    </Svg>
  );
}

function RoundCamera({ r }: { r: RoundRecorder }) {
  const [bitRate] = useState(() => BIT_RATES[dataMode()]);
  const isStarting = r.view.use(({ phase }) => phase === 'starting');
  return (
    <>
      <Lens
        ref={r.bindCamera}
        facing="front"
        mode="video"
        quality="480p"
        bitRate={bitRate}
        onReady={r.onCameraReady}
        onFail={r.onMountError}
      />
      {isStarting && (
        <View style={styles.veil}>
          <ActivityIndicator color={colors.white} size="large" />
        </View>
      )}
    </>
  );
}

function ReviewPlayer({ uri }: { uri: string }) {
  const { t } = useI18n();
  const player = useVideoPlayer(uri, (made) => {
    made.loop = true;
  });
  const [isPlaying, setPlaying] = useState(true);
  const [silence] = useState(() => () => setPlaying(false));
  // A call that interrupts the recording covers the chat, and would have the video's sound in it.
  const isFocused = useIsFocused();
  useEffect(() => {
    try {
      if (isPlaying && isFocused) {
        claimExternalAudio(silence);
        player.play();
      } else player.pause();
    } catch {
      // The player was released together with its video.
    }
  }, [player, isPlaying, isFocused, silence]);
  return (
    <Tap
      role="button"
      aria-label={isPlaying ? t.pause : t.play}
      onPress={() => setPlaying(!isPlaying)}
      style={StyleSheet.absoluteFill}
    >
      <RoundFilm player={player} />
      {!isPlaying && (
        <View style={[styles.veil, styles.mute]}>
          <Icon name="play" size={44} color={colors.white} />
        </View>
      )}
    </Tap>
  );
}

const styles = StyleSheet.create({
  stage: {
    alignItems: 'center',
    paddingTop: 10,
    paddingBottom: 8,
    gap: 6,
    backgroundColor: colors.surface,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
  },
  lens: { position: 'absolute', top: MARGIN / 2, start: MARGIN / 2, overflow: 'hidden', backgroundColor: '#000000' },
  veil: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.45)',
  },
  mute: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  times: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  time: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.ink, fontVariant: ['tabular-nums'] },
  soft: { color: colors.muted },
});
