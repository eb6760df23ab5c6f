import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { NothingYet } from '@/foundation/ui/lazyViews';
import type { MediaItem } from '@/media/pick';
import { captureView } from '../views';
import type { TrimRequest } from './Trimmer';

const Trimmer = captureView('Trimmer', NothingYet);

export interface VideoTrimmer {
  /** Lets the user select a part of at most `maxMs` and cuts it out. Null when the user closes the trimmer. Never rejects. */
  ask(video: MediaItem, maxMs: number): Promise<MediaItem | null>;
  /** The screen that calls `ask` has to render this element. */
  element: ReactNode;
}

export function useVideoTrimmer(): VideoTrimmer {
  const [request, setRequest] = useState<TrimRequest | null>(null);
  const open = useRef<TrimRequest | null>(null);
  const ask = useCallback<VideoTrimmer['ask']>((video, maxMs) => {
    open.current?.done(null);
    return new Promise((resolve) => {
      const next: TrimRequest = {
        video,
        maxMs,
        done(result) {
          if (open.current !== next) return;
          open.current = null;
          setRequest(null);
          resolve(result);
        },
      };
      open.current = next;
      setRequest(next);
    });
  }, []);
  useEffect(() => () => open.current?.done(null), []);
  return { ask, element: request && <Trimmer key={request.video.uri} {...request} /> };
}
