import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import { claimExternalAudio } from '@/messages/voice/player';

interface StatusVideoProps {
  uri: string;
  isPlaying: boolean;
  /** Another one plays it from the beginning. */
  round: string;
  /** It can begin at once, or never will. */
  onReady: (failed: boolean) => void;
}

/** A film, or the sound of a voice status. It loads while it waits for its turn. */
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round begins anew.
  useEffect(() => {
    if (player.currentTime > 0) player.currentTime = 0;
  }, [player, round]);
  useEffect(() => {
    if (!isPlaying) return;
    const pause = () => {
      try {
        player.pause();
      } catch {
        // It was taken away with its screen.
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
