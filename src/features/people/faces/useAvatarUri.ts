import { useEffect, useReducer } from 'react';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { displayAvatarUrl, freshAvatarUrl, heldAvatarUrl, knownAvatarUrl } from './avatarLinks';
import { foundByPath } from './heldPictures';

/**
 * The address of a stored picture, once there is one. `forDisplay`: an address that no longer opens the picture will do,
 * because the image layer may hold it.
 */
export function useAvatarUri(path: string | null | undefined, forDisplay = false): string | undefined {
  const [, answered] = useReducer((count: number) => count + 1, 0);
  const link = path ? knownAvatarUrl(path) : undefined;

  useEffect(() => {
    if (!path || link) return;
    const ask = () => void freshAvatarUrl(path).then(answered, () => {});
    ask();
    return onNetworkBack(ask);
  }, [path, link]);

  if (!path) return undefined;
  if (link || !forDisplay) return link;
  return foundByPath ? displayAvatarUrl(path) : heldAvatarUrl(path);
}
