import { useCallback, useEffect, useRef, useState } from 'react';
import { mediaSource } from '@/media/mediaSource';
import { isMediaGone } from '@/media/signedLinks';
import type { Message } from '@/messaging/types';
import { files } from '@/platform/files';
import { fileExists } from '../media/mediaFiles';

type FileProblem = 'failed' | 'gone' | null;

export interface VoiceFile {
  uri: string;
  /** The URL of the same file for audio players. */
  playable: string;
}

/**
 * Loads the file of a voice note when it is first needed. `get` gives null after a failure, or once the view is
 * unmounted.
 */
export function useVoiceFile({ localUri, media_path, meta }: Message) {
  const [loading, setLoading] = useState(false);
  const [problem, setProblem] = useState<FileProblem>(null);
  const fk = meta?.fk;
  const parts = meta?.parts;
  const source = [localUri, media_path, fk].join('|');
  const known = useRef<{ source: string; uri: string }>(null);
  const open = useRef(true);
  useEffect(() => {
    open.current = true;
    return () => {
      open.current = false;
    };
  }, []);

  const get = useCallback(async (): Promise<VoiceFile | null> => {
    setProblem(null);
    try {
      // The file may have been deleted from the cache since the last call.
      if (known.current?.source !== source || !(await fileExists(known.current.uri))) {
        setLoading(true);
        const hasCopy = await fileExists(localUri);
        if (!hasCopy && !media_path) throw new Error('no audio');
        const uri = hasCopy ? localUri! : await mediaSource(media_path!, fk, 'm4a', parts);
        known.current = { source, uri };
      }
      const { uri } = known.current;
      const playable = await files.showable(uri);
      return open.current ? { uri, playable } : null;
    } catch (error) {
      if (open.current) setProblem(isMediaGone(error) ? 'gone' : 'failed');
      return null;
    } finally {
      if (open.current) setLoading(false);
    }
  }, [source, localUri, media_path, fk, parts]);
  return { get, loading, problem };
}
