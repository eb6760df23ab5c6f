/** The audio output of a call: earpiece, speaker, or a headset that is plugged in or paired. */
import { useEffect, useState } from 'react';
import { media } from './media';
import type { SoundOutput } from './mediaTypes';

const LOOK_MS = 4000;

export function activeOutput(
  offered: readonly SoundOutput[],
  chosen: SoundOutput | null,
  hasPictures: boolean,
): SoundOutput {
  // A chosen headset is skipped while it is unplugged.
  if (chosen && (chosen === 'speaker' || chosen === 'earpiece' || offered.includes(chosen))) return chosen;
  const plugged = (['bluetooth', 'headset'] as const).find((output) => offered.includes(output));
  return plugged ?? (hasPictures ? 'speaker' : 'earpiece');
}

export function useSoundOutput(hasPictures: boolean) {
  const [offered, setOffered] = useState<readonly SoundOutput[]>([]);
  const [chosen, choose] = useState<SoundOutput | null>(null);
  const output = activeOutput(offered, chosen, hasPictures);

  useEffect(() => {
    if (!media.choosesOutput) return;
    const look = () =>
      media.outputs().then(
        (found) => setOffered((old) => (old.join() === found.join() ? old : found)),
        () => {},
      );
    look();
    const timer = setInterval(look, LOOK_MS);
    return () => clearInterval(timer);
  }, []);
  useEffect(() => void media.selectOutput(output), [output]);

  return {
    output,
    offered,
    choose,
    /** Switches from the earpiece to the speaker when video starts, since the user now looks at the phone. */
    leaveEar() {
      if (output === 'earpiece' && !chosen) choose('speaker');
    },
  };
}
