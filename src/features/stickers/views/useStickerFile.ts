import { useCallback, useEffect, useState } from 'react';
import { onActiveUid } from '@/foundation/stores/account';
import { files } from '@/platform/files';
import { localStickerUri, type Named } from '../packs/stickerFiles';

/** URLs found since the app started. A sticker that was visible before appears again in the first frame. */
const shown = new Map<string, string>();
onActiveUid(() => shown.clear());

/** URL of a sticker's picture: the copy on this device, or else the file that `load` downloads. */
export function useStickerFile({ id, mime }: Named, load: () => Promise<string>) {
  const [result, setResult] = useState<{ id: string; failed: boolean }>();
  const [round, setRound] = useState(0);
  const uri = shown.get(id);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `id` identifies the sticker. Each round retries.
  useEffect(() => {
    if (shown.has(id)) {
      // Another view may have found it since this one was rendered.
      if (!uri) setResult({ id, failed: false });
      return;
    }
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
    // The system or the user may have cleared the cache.
    if (round === 0) setRound(1);
    else setResult({ id, failed: true });
  }, [id, round]);
  return { uri, failed: !uri && result?.id === id && result.failed, onError };
}
