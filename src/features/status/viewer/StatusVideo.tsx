import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import { claimExternalAudio } from '@/bubbles/voice/player';

interface StatusVideoProps {
  uri: string;
  isPlaying: boolean;
  /** A new value restarts playback. */
  round: string;
  /** Called when playback can start, or when it has failed. */
  onReady: (failed: boolean) => void;
}

/** Plays a video or a voice status. Loads in advance while paused. */
export function StatusVideo({ uri, isPlaying, round, onReady }: StatusVideoProps) {
  const player = useVideoPlayer(uri);
  const tell = useRef(onReady);
  tell.current = onReady;
  useEffect(() => {
    const note = (status: string) => {
      if (status === 'readyToPlay' || status === 'error') tell.current(status === 'error');
    };
    const listener = player.addListener('statusChange', ({ status }) => note(status));
    note(player.status);
    return () => listener.remove();
  }, [player]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round restarts the video.
  useEffect(() => {
    if (player.currentTime > 0) player.currentTime = 0;
  }, [player, round]);
  useEffect(() => {
    if (!isPlaying) return;
    const pause = () => {
      try {
        player.pause();
      } catch {
        // The player was already released together with its screen.
      }
    };
    claimExternalAudio(pause);
    player.play();
    return pause;
  }, [player, isPlaying]);
  return (
    <VideoView
      player={player}
      nativeControls={false}
      allowsPictureInPicture={false}
      contentFit="contain"
      style={styles.film}
    />
  );
}

const styles = StyleSheet.create({ film: { width: '100%', height: '100%', pointerEvents: 'none' } });
