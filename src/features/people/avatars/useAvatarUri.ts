import { useEffect, useReducer } from 'react';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { displayAvatarUrl, freshAvatarUrl, knownAvatarUrl, lastAvatarUrl } from './avatarLinks';
import { foundByPath } from './heldPictures';

/**
 * The URL of a stored picture, once it is known. With `forDisplay` an expired URL is good enough, because the image
 * cache may hold the picture.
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
  return foundByPath ? displayAvatarUrl(path) : lastAvatarUrl(path);
}
