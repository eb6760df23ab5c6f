import { useCallback, useEffect, useRef, useState } from 'react';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { isOnWifi, noAutoplay } from '@/media/dataMode';
import { isMediaGone } from '@/media/signedLinks';
import { files } from '@/platform/files';
import { type StatusItem, statusMedia } from '../service';

/** After a failure that may pass. The picture spins meanwhile. */
const AGAIN_MS = 3_000;

/** Where a medium is to be had; "gone" when the backend no longer has it. */
export type Place = { url: string } | 'gone';

/**
 * Fetches the media of the current status and its neighbours, so that the next one is there before it is due. Films wait for
 * a tap where they must not play by themselves.
 */
export function useStatusMedia(items: readonly StatusItem[], position: number, isNear: boolean) {
  const [places, setPlaces] = useState<ReadonlyMap<string, Place>>(new Map());
  const [allowed, setAllowed] = useState<ReadonlySet<string>>(new Set());
  const [round, setRound] = useState(0);
  const asked = useRef(new Map<string, Promise<void>>());
  const again = useRef<ReturnType<typeof setTimeout>>(undefined);
  const waitsForTap = noAutoplay() && !isOnWifi();

  // biome-ignore lint/correctness/useExhaustiveDependencies: each round tries again what failed.
  useEffect(() => {
    if (!isNear) return;
    const fetchOne = (item: StatusItem): Promise<void> => {
      const keep = (place: Place) => setPlaces((old) => new Map(old).set(item.id, place));
      return statusMedia(item)
        .then(files.showable)
        .then(
          (url) => keep({ url }),
          (error) => {
            if (isMediaGone(error)) return keep('gone');
            asked.current.delete(item.id);
            clearTimeout(again.current);
            again.current = setTimeout(() => setRound((old) => old + 1), AGAIN_MS);
          },
        );
    };
    let isLatest = true;
    // One after the other: the one that is looked at must not share a slow network with the next.
    const fetchAll = async () => {
      for (const item of [items[position], items[position + 1], items[position - 1]]) {
        if (!item?.media_path || !item.content) continue;
        if (item.kind === 'video' && waitsForTap && !allowed.has(item.id)) continue;
        const fetching = asked.current.get(item.id) ?? fetchOne(item);
        asked.current.set(item.id, fetching);
        await fetching;
        if (!isLatest) return;
      }
    };
    fetchAll();
    return () => {
      isLatest = false;
      clearTimeout(again.current);
    };
  }, [items, position, isNear, allowed, waitsForTap, round]);
  useEffect(() => onNetworkBack(() => setRound((old) => old + 1)), []);

  return {
    placeOf: ({ id }: StatusItem) => places.get(id),
    isHeldBack: ({ id, kind }: StatusItem) => kind === 'video' && waitsForTap && !allowed.has(id) && !places.has(id),
    allow: useCallback((id: string) => setAllowed((old) => new Set(old).add(id)), []),
  };
}
