import { type Room, Track } from 'livekit-client';
import { useEffect, useState } from 'react';
import { media } from './media';
import type { Sent } from './roomState';

/**
 * Whether the browser keeps the others silent until the user taps. `isListening` turns true when the user's own microphone has
 * been opened, if they want it: that alone may start the sound.
 */
export function useBlockedSound(room: Room, sent: readonly Sent[], isListening: boolean): boolean {
  const [isBlocked, setBlocked] = useState(false);
  const playing = sent
    .filter(({ publication }) => publication.kind === Track.Kind.Audio && publication.track)
    .map(({ publication }) => publication.trackSid)
    .join();
  useEffect(() => {
    if (!isListening || !playing) return;
    let isCurrent = true;
    media.startPlaying(room).then((plays) => isCurrent && setBlocked(!plays));
    return () => {
      isCurrent = false;
    };
  }, [room, playing, isListening]);
  return isBlocked && isListening && !room.canPlaybackAudio;
}
