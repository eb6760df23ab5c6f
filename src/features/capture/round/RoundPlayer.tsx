import { useVideoPlayer } from 'expo-video';
import { useEffect, useRef, useState } from 'react';
import { colors } from '@/foundation/ui/theme';
import { RING, Ring } from './Ring';
import { RoundFilm } from './RoundFilm';

interface RoundPlayerProps {
  uri: string;
  /** Plays the video once with sound, from the beginning. Otherwise it loops silently. */
  active: boolean;
  paused: boolean;
  /** The diameter in points. */
  size: number;
  durationMs: number;
  onEnd: () => void;
  onError: () => void;
}

export function RoundPlayer({ uri, active, paused, size, durationMs, onEnd, onError }: RoundPlayerProps) {
  const player = useVideoPlayer(uri, (made) => {
    made.loop = true;
    made.muted = true;
    made.timeUpdateEventInterval = 0.2;
  });
  const [time, setTime] = useState(0);
  const now = useRef({ active, onEnd, onError });
  now.current = { active, onEnd, onError };

  useEffect(() => {
    const heard = [
      player.addListener('timeUpdate', ({ currentTime }) => now.current.active && setTime(currentTime)),
      player.addListener('playToEnd', () => now.current.active && now.current.onEnd()),
      player.addListener('statusChange', ({ status }) => status === 'error' && now.current.onError()),
    ];
    return () => {
      for (const listener of heard) listener.remove();
    };
  }, [player]);
  useEffect(() => {
    player.loop = !active;
    player.muted = !active;
    player.currentTime = 0;
    setTime(0);
    player.play();
  }, [player, active]);
  useEffect(() => {
    if (!active) return;
    if (paused) player.pause();
    else player.play();
  }, [player, active, paused]);

  return (
    <>
      <RoundFilm player={player} />
      {active && (
        <Ring
          side={size}
          radius={size / 2 - RING / 2}
          done={durationMs > 0 ? time / (durationMs / 1000) : 0}
          color={colors.white}
          track="rgba(255,255,255,0.35)"
        />
      )}
    </>
  );
}
