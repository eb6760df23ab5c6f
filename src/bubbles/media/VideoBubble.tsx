import { memo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { markOpened } from '@/media/dataMode';
import { useDownloadProgress } from '@/media/downloads';
import { durationLabel } from '@/media/labels';
import { Badge, SHADE, sizeOf } from './Badge';
import type { MediaBubbleProps } from './ImageBubble';
import { MediaFrame, MediaProblem, mediaBox } from './MediaFrame';
import { thumbnailOf } from './mediaFiles';
import { Picture } from './Picture';
import { DownloadButton } from './ProgressBadge';
import { useAutoAllowed, usePicture } from './useRemote';
import { playing, VideoPlayerModal } from './VideoPlayer';

/** Narrower videos have no room for the length and the time side by side. */
const WIDE = 220;

/** A video. Only its preview image loads at first; the video itself downloads when it is played. */
export const VideoBubble = memo(function VideoBubble({ message, mine, onLongPress }: MediaBubbleProps) {
  const { id, media_path: path, localUri, duration_ms, meta } = message;
  const { t, lang } = useI18n();
  const [allowed, setAllowed] = useAutoAllowed('video', path, !!localUri);
  const file = thumbnailOf(message);
  const still = usePicture(file, true);
  const [isPlaying, setPlaying] = useState(false);
  // The download continues after the player is closed.
  const isComing = useDownloadProgress(path) !== undefined && !isPlaying;

  const play = () => {
    setAllowed(true);
    if (path) markOpened(path);
    setPlaying(true);
  };

  const duration = durationLabel(duration_ms ?? 0);
  const size = sizeOf(meta?.size, lang);
  return (
    <>
      <MediaFrame
        message={message}
        mine={mine}
        label={`${t.video}, ${duration}`}
        onPress={play}
        onLongPress={onLongPress}
        picture={
          <>
            {!still.failed && !!still.url && (
              <Picture key={still.key} id={id} uri={still.url} cacheKey={file.path} onError={still.onError} />
            )}
            <View style={[styles.info, mediaBox(message).width < WIDE ? styles.top : styles.bottom]}>
              <Icon name="video" size={fs(13)} color={colors.white} strokeWidth={2} />
              <Text style={styles.text}>{size ? `${duration} · ${size}` : duration}</Text>
            </View>
          </>
        }
        button={isComing && <DownloadButton path={path} asked size={56} />}
        sign={
          isComing ? null : still.gone && !localUri ? (
            <MediaProblem gone mine={mine} />
          ) : (
            <Badge icon={allowed ? 'play' : 'download'} size={56} />
          )
        }
      />
      {isPlaying && <VideoPlayerModal {...playing(message)} onClose={() => setPlaying(false)} />}
    </>
  );
});

const styles = StyleSheet.create({
  info: {
    position: 'absolute',
    start: 7,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 10,
    backgroundColor: SHADE,
    pointerEvents: 'none',
  },
  top: { top: 7 },
  bottom: { bottom: 6 },
  text: { fontFamily: fonts.bodyMedium, fontSize: fs(11), lineHeight: fs(14), color: colors.white },
});
