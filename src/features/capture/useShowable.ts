import { useEffect, useState } from 'react';
import { files } from '@/platform/files';

/** A URL that can display a file of this device; undefined until it is known. */
export function useShowable(uri: string): string | undefined {
  const [shown, setShown] = useState<{ uri: string; url?: string }>({ uri });
  useEffect(() => {
    let isOpen = true;
    const show = (url?: string) => isOpen && setShown({ uri, url });
    files.showable(uri).then(show, () => show());
    return () => {
      isOpen = false;
    };
  }, [uri]);
  return shown.uri === uri ? shown.url : undefined;
}
