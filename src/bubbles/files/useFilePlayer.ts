import { type AudioPlayer, createAudioPlayer } from 'expo-audio';
import { useCallback, useEffect, useRef, useState } from 'react';
import { endPlayer } from '@/foundation/phone/endPlayer';
import { isCancelled } from '@/media/downloads';
import { isMediaGone } from '@/media/signedLinks';
import { type MediaFile, mediaUrlOf } from '../media/mediaFiles';
import { askToPlay, claimExternalAudio } from '../voice/player';

const SPEEDS = [1, 1.5, 2];

interface Heard {
  playing: boolean;
  /** In seconds; a duration of 0 is not known yet. */
  time: number;
  duration: number;
}

const SILENT: Heard = { playing: false, time: 0, duration: 0 };

/** Plays one audio file while its view is mounted. Downloads the file on first play. */
export function useFilePlayer(file: MediaFile) {
  const [heard, setHeard] = useState(SILENT);
  const [loading, setLoading] = useState(false);
  const [problem, setProblem] = useState<'failed' | 'gone' | null>(null);
  const [speed, setSpeed] = useState(1);
  const player = useRef<AudioPlayer>(null);
  const open = useRef(true);
  const silence = useCallback(() => player.current?.pause(), []);

  useEffect(() => {
    open.current = true;
    return () => {
      open.current = false;
      if (player.current) endPlayer(player.current);
      player.current = null;
    };
  }, []);

  const load = (uri: string): AudioPlayer => {
    const made = createAudioPlayer(uri, { updateInterval: 250 });
    made.addListener('playbackStatusUpdate', (status) => {
      if (player.current !== made) return;
      if (status.error) {
        // Without a player, the next tap retries with a new URL.
        player.current = null;
        endPlayer(made);
        setHeard(SILENT);
        setProblem('failed');
      } else if (status.didJustFinish) {
        made.pause();
        made.seekTo(0).catch(() => {});
        setHeard((old) => ({ ...old, playing: false, time: 0 }));
      } else {
        const time = status.currentTime || 0;
        setHeard(({ duration }) => ({ playing: status.playing, time, duration: status.duration || duration }));
      }
    });
    return made;
  };

  const toggle = async () => {
    if (loading) return;
    if (heard.playing) return silence();
    const mayPlay = askToPlay();
    if (!player.current) {
      setLoading(true);
      setProblem(null);
      try {
        const uri = await mediaUrlOf(file);
        if (!open.current) return;
        player.current = load(uri);
      } catch (error) {
        if (open.current && !isCancelled(error)) setProblem(isMediaGone(error) ? 'gone' : 'failed');
        return;
      } finally {
        if (open.current) setLoading(false);
      }
    }
    if (!mayPlay()) return;
    claimExternalAudio(silence);
    player.current.setPlaybackRate(speed, 'high');
    player.current.play();
  };

  /** `part` is a fraction of the duration, 0 to 1. Does nothing before the sound is loaded. */
  const seek = (part: number) => {
    if (!player.current || !heard.duration) return;
    const time = part * heard.duration;
    player.current.seekTo(time).catch(() => {});
    setHeard((old) => ({ ...old, time }));
  };

  const nextSpeed = () => {
    const next = SPEEDS[SPEEDS.indexOf(speed) + 1] ?? 1;
    setSpeed(next);
    player.current?.setPlaybackRate(next, 'high');
  };

  return { ...heard, loading, problem, speed, toggle, seek, nextSpeed };
}
