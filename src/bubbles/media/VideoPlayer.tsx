import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';
import { textOf } from '../contents';
import { claimExternalAudio } from '../voice/player';
import { MediaBar, MediaWindow } from './MediaWindow';
import { DownloadButton } from './ProgressBadge';
import { useGoneCheck, useMediaFile } from './useRemote';

/** Starts playing at once. Only one sound plays in the app, so this player and all others pause each other. */
function Player({ uri, onError }: { uri: string; onError?: () => void }) {
  const player = useVideoPlayer(uri);
  const fail = useRef(onError);
  fail.current = onError;
  useEffect(() => {
    const silence = () => {
      try {
        player.pause();
      } catch {
        // The player may have been released together with its window.
      }
    };
    const claim = () => {
      if (player.playing && !player.muted) claimExternalAudio(silence);
    };
    const heard = [
      player.addListener('playingChange', ({ isPlaying }) => isPlaying && !player.muted && claimExternalAudio(silence)),
      player.addListener('mutedChange', claim),
      player.addListener('statusChange', ({ status }) => status === 'error' && fail.current?.()),
    ];
    player.play();
    return () => {
      for (const listener of heard) listener.remove();
    };
  }, [player]);
  return <VideoView player={player} nativeControls contentFit="contain" style={styles.film} />;
}

interface VideoPlayerProps {
  /** A local file; without one, the stored file is downloaded. */
  uri?: string | null;
  path?: string | null;
  fileKey?: string | null;
  parts?: number | null;
  /** Adds buttons to share and save the video. */
  message?: Message;
  onClose: () => void;
}

export const playing = (message: Message): Omit<VideoPlayerProps, 'onClose'> => ({
  uri: message.localUri,
  path: message.media_path,
  fileKey: textOf(message.meta?.fk),
  parts: message.meta?.parts,
  message,
});

export function VideoPlayerModal({ uri, path, fileKey, parts, message, onClose }: VideoPlayerProps) {
  const { t } = useI18n();
  const film = useMediaFile({ local: uri, path, key: fileKey, ext: 'mp4', parts }, true);
  const [broken, setBroken] = useState(false);
  const [isGone, checkIfGone] = useGoneCheck(path);
  return (
    <MediaWindow onClose={onClose}>
      <MediaBar onClose={onClose} message={message} />
      <View style={styles.stage}>
        {film.failed || broken || !(uri || path) ? (
          <Text style={styles.text}>{film.gone || isGone ? t.mediaGone : t.mediaFailed}</Text>
        ) : film.url ? (
          <Player
            uri={film.url}
            onError={() => {
              setBroken(true);
              checkIfGone();
            }}
          />
        ) : (
          <DownloadButton path={path} asked size={56} onCancel={onClose} />
        )}
      </View>
    </MediaWindow>
  );
}

const styles = StyleSheet.create({
  stage: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  film: { width: '100%', height: '100%' },
  text: { paddingHorizontal: 32, fontFamily: fonts.body, fontSize: fs(15), color: colors.white, textAlign: 'center' },
});
