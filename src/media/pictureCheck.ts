/**
 * Keeps pictures off the screen that would freeze the app: a file of a few kilobytes can unfold to gigabytes. Every
 * picture that somebody else has made passes here before it is drawn.
 */
import { useEffect, useReducer, useRef } from 'react';
import { imageTools } from '@/platform/imageTools';
import { MEDIA_DEFAULTS } from './limits';

/** Twice the points of the largest photo that the app sends. */
const MOST_POINTS = 2 * MEDIA_DEFAULTS.photoHdSide ** 2;

export const isOversized = (width: number, height: number): boolean => width * height > MOST_POINTS;

/** Whether each picture may be drawn, by URL. Without it, a row that scrolls back would be empty in its first frame. */
const known = new Map<string, boolean>();
const MOST_KNOWN = 2000;

function note(uri: string, isFine: boolean): boolean {
  if (known.size >= MOST_KNOWN) known.delete(known.keys().next().value!);
  known.set(uri, isFine);
  return isFine;
}

/** For the user's own pictures. A camera's photo is larger than what the app makes of it. */
export const trustPicture = (uri: string): void => void note(uri, true);

/** A picture without a known size counts as fine. If it can't be loaded, the view that draws it will say so. */
export async function canDraw(uri: string): Promise<boolean> {
  const before = known.get(uri);
  if (before !== undefined) return before;
  const size = await imageTools.sizeOf(uri);
  return note(uri, !size || !isOversized(size.width, size.height));
}

/**
 * Gives the URL once its picture may be drawn. Until then the last one of the same `id` stays, so that nothing flickers.
 */
export function useDrawable(id: string, uri: string, onRefused?: () => void): string | undefined {
  const [, checked] = useReducer((count: number) => count + 1, 0);
  const last = useRef<{ id: string; uri: string }>(undefined);
  const refuse = useRef(onRefused);
  refuse.current = onRefused;
  const isFine = known.get(uri) === true;
  if (isFine) last.current = { id, uri };
  useEffect(() => {
    if (isFine) return;
    let isOpen = true;
    canDraw(uri).then((can) => {
      if (!isOpen) return;
      if (can) checked();
      else refuse.current?.();
    });
    return () => {
      isOpen = false;
    };
  }, [uri, isFine]);
  return last.current?.id === id ? last.current.uri : undefined;
}
