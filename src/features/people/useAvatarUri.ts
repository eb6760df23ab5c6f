import { useEffect, useState } from 'react';
import { displayAvatarUrl, freshAvatarUrl, heldAvatarUrl, knownAvatarUrl } from './avatarLinks';
import { foundByPath } from './heldPictures';
import { onNetworkBack } from './networkBack';

/**
 * The address of a stored picture, once there is one. `forDisplay`: an address that no longer opens the picture will do,
 * because the image layer may hold it.
 */
export function useAvatarUri(path: string | null | undefined, forDisplay = false): string | undefined {
  const [answer, setAnswer] = useState<{ path: string; url?: string }>();

  useEffect(() => {
    if (!path) return;
    let current = true;
    let failed = false;
    const hear = (url?: string) => {
      if (!current) return;
      failed = !url;
      setAnswer({ path, url });
    };
    const ask = () => {
      freshAvatarUrl(path).then(hear, () => hear());
    };
    ask();
    const stop = onNetworkBack(() => failed && ask());
    return () => {
      current = false;
      stop();
    };
  }, [path]);

  if (!path) return undefined;
  const mine = answer?.path === path ? answer : undefined;
  if (mine?.url) return mine.url;
  if (forDisplay) return foundByPath ? displayAvatarUrl(path) : heldAvatarUrl(path);
  return mine ? undefined : knownAvatarUrl(path);
}
