/** A round video message, which has no bubble around it. It plays silently as a preview, and with sound after a tap. */
import { memo, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Badge, SHADE, sizeOf } from '@/bubbles/media/Badge';
import { photoOf, thumbnailOf } from '@/bubbles/media/mediaFiles';
import { useOnScreen } from '@/bubbles/media/onScreen';
import { Picture } from '@/bubbles/media/Picture';
import { useAutoAllowed, useGoneCheck, useMediaFile, usePicture } from '@/bubbles/media/useRemote';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors, fonts, fs, highContrast } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { markOpened, noAutoplay } from '@/media/dataMode';
import { durationLabel } from '@/media/labels';
import type { Message } from '@/messaging/types';
import { RoundPlayer } from './RoundPlayer';
import { endRound, startRound, useIsPreview, wantPreview } from './roundPlay';

const ROUND_MAX_SIDE = 200;
/** Videos up to this size follow the download rule for photos. */
const ROUND_PHOTO_RULE_BYTES = 1_048_576;

interface RoundVideoBubbleProps {
  message: Message;
  mine: boolean;
  onLongPress: () => void;
}

export const RoundVideoBubble = memo(function RoundVideoBubble({ message, mine, onLongPress }: RoundVideoBubbleProps) {
  const { id, conversation_id, media_path: path, localUri, meta } = message;
  const { t, lang } = useI18n();
  const size = Math.min(ROUND_MAX_SIDE, Math.round(useWindowDimensions().width * 0.58));
  const bytes = Number(meta?.size) || 0;
  const rule = bytes > 0 && bytes <= ROUND_PHOTO_RULE_BYTES ? 'image' : 'video';
  const [allowed, setAllowed] = useAutoAllowed(rule, path, !!localUri);
  const film = useMediaFile({ ...photoOf(message), ext: 'mp4' }, allowed);
  const file = thumbnailOf(message);
  const still = usePicture(file, true);
  const [isBroken, setBroken] = useState(false);
  const [isGone, checkIfGone] = useGoneCheck(path);

  const [active, setActive] = useState(false);
  const [paused, setPaused] = useState(false);
  const [stop] = useState(() => () => {
    setActive(false);
    setPaused(false);
  });
  useEffect(() => {
    if (!active) return;
    startRound(id, stop);
    return () => endRound(id);
  }, [active, id, stop]);

  const [autoplayAllowed] = useState(() => !noAutoplay() && !reduceMotion());
  const isSeen = useOnScreen(id, conversation_id);
  const hasFailed = film.failed || isBroken;
  const url = hasFailed ? '' : film.url;
  const isCandidate = autoplayAllowed && isSeen && !!url;
  useEffect(() => {
    if (!isCandidate) return;
    wantPreview(id, true);
    return () => wantPreview(id, false);
  }, [isCandidate, id]);
  const isPreview = useIsPreview(id) && isCandidate;
  const plays = !!url && (active || isPreview);

  const press = () => {
    if (film.gone || isGone) return;
    if (path) markOpened(path);
    if (hasFailed) {
      setBroken(false);
      film.again();
    } else if (!allowed) setAllowed(true);
    else if (active) setPaused(!paused);
    else if (url) setActive(true);
  };
  const fail = () => {
    stop();
    setBroken(true);
    checkIfGone();
  };

  const length = durationLabel(message.duration_ms ?? 0);
  const weight = allowed ? '' : sizeOf(meta?.size, lang);
  const isLoading = allowed && !url && !hasFailed;
  const hint = active ? (paused ? t.play : t.pause) : allowed ? t.tapToPlayWithSound : undefined;
  // A tap on a failed or paused message goes to the bubble around it, which retries or resumes sending. Browsers swallow
  // taps on disabled buttons.
  const isStalled = message.failed || message.paused;
  return (
    <Tap
      role={isStalled ? 'img' : 'button'}
      aria-label={`${t.videoMessage}, ${length}${allowed ? '' : `. ${t.tapToDownload}`}`}
      accessibilityHint={hint}
      aria-busy={isLoading}
      delayLongPress={300}
      onLongPress={onLongPress}
      onPress={press}
      disabled={isStalled}
      style={[styles.circle, { width: size, height: size, borderRadius: size / 2 }, mine && styles.mine]}
    >
      {!still.failed && !!still.url && (
        <Picture key={still.key} id={id} uri={still.url} cacheKey={file.path} onError={still.onError} />
      )}
      <View style={styles.over}>
        {plays && (
          <RoundPlayer
            uri={url}
            active={active}
            paused={paused}
            size={size}
            durationMs={message.duration_ms ?? 0}
            onEnd={stop}
            onError={fail}
          />
        )}
      </View>
      <View style={[styles.over, styles.middle]}>
        {hasFailed ? (
          <Text style={styles.problem}>{film.gone || isGone ? t.mediaGone : t.mediaFailed}</Text>
        ) : isLoading ? (
          <Badge>
            <ActivityIndicator color={colors.white} />
          </Badge>
        ) : (
          (!active || paused) && <Badge icon={allowed ? 'play' : 'download'} />
        )}
      </View>
      <View style={styles.label}>
        {plays && !active && <Icon name="speakerOff" size={fs(12)} color={colors.white} strokeWidth={2} />}
        <Text style={styles.text}>{weight ? `${length} · ${weight}` : length}</Text>
      </View>
    </Tap>
  );
});

const styles = StyleSheet.create({
  circle: {
    overflow: 'hidden',
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: highContrast ? colors.ink : colors.line,
    backgroundColor: colors.line,
  },
  mine: { alignSelf: 'flex-end' },
  over: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  middle: { alignItems: 'center', justifyContent: 'center' },
  problem: {
    maxWidth: '84%',
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: 12,
    overflow: 'hidden',
    backgroundColor: SHADE,
    fontFamily: fonts.bodyMedium,
    fontSize: fs(13),
    color: colors.white,
    textAlign: 'center',
  },
  label: {
    position: 'absolute',
    bottom: 12,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 10,
    backgroundColor: SHADE,
    pointerEvents: 'none',
  },
  text: { fontFamily: fonts.bodyMedium, fontSize: fs(11.5), lineHeight: fs(15), color: colors.white },
});
