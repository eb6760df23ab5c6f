import { useCallback, useEffect, useState } from 'react';
import { onActiveUid } from '@/foundation/stores/account';
import { files } from '@/platform/files';
import { localStickerUri, type Named } from '../packs/stickerFiles';

/** Found in this run: a sticker that was on the screen once is there again in the first frame. */
const shown = new Map<string, string>();
onActiveUid(() => shown.clear());

/** The picture of a sticker for the screen: the copy on this device, else what `load` fetches. */
export function useStickerFile({ id, mime }: Named, load: () => Promise<string>) {
  const [result, setResult] = useState<{ id: string; failed: boolean }>();
  const [round, setRound] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another sticker has another id, and each round looks anew.
  useEffect(() => {
    if (shown.has(id)) return;
    let isOpen = true;
    const find = async () => {
      shown.set(id, await files.showable((await localStickerUri({ id, mime })) ?? (await load())));
    };
    find().then(
      () => isOpen && setResult({ id, failed: false }),
      () => isOpen && setResult({ id, failed: true }),
    );
    return () => {
      isOpen = false;
    };
  }, [id, mime, round]);

  const onError = useCallback(() => {
    shown.delete(id);
    // The system, or the user, may have cleared the cache.
    if (round === 0) setRound(1);
    else setResult({ id, failed: true });
  }, [id, round]);
  const uri = shown.get(id);
  return { uri, failed: !uri && result?.id === id && result.failed, onError };
}
