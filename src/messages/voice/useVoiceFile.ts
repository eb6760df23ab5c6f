import { useCallback, useEffect, useRef, useState } from 'react';
import { mediaSource } from '@/media/mediaSource';
import { isMediaGone } from '@/media/signedLinks';
import type { Message } from '@/messaging/types';

export type FileProblem = 'failed' | 'gone' | null;

/** Gets the file of a voice note when it is first needed. `get` gives null after a failure, and once the view is gone. */
export function useVoiceFile({ localUri, media_path, meta }: Message) {
  const [loading, setLoading] = useState(false);
  const [problem, setProblem] = useState<FileProblem>(null);
  const source = `${localUri ?? ''}|${media_path ?? ''}`;
  const file = useRef({ source, uri: '' });
  const open = useRef(true);
  useEffect(() => {
    open.current = true;
    return () => {
      open.current = false;
    };
  }, []);

  const fk = meta?.fk;
  const parts = meta?.parts;
  const get = useCallback(async (): Promise<string | null> => {
    setProblem(null);
    if (file.current.source === source && file.current.uri) return file.current.uri;
    setLoading(true);
    try {
      if (!localUri && !media_path) throw new Error('no audio');
      const uri = localUri || (await mediaSource(media_path!, fk, 'm4a', parts));
      file.current = { source, uri };
      return open.current ? uri : null;
    } catch (error) {
      if (open.current) setProblem(isMediaGone(error) ? 'gone' : 'failed');
      return null;
    } finally {
      if (open.current) setLoading(false);
    }
  }, [source, localUri, media_path, fk, parts]);
  return { get, loading, problem };
}
