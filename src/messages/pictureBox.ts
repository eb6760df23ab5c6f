import type { Message } from '@/messaging/types';

/** The size at which a photo or a film stands in its bubble: as large as 240 by 320 allows, in its own shape. */
export function pictureBox({ width, height }: Pick<Message, 'width' | 'height'>): { width: number; height: number } {
  const w = width && width > 0 ? width : 4;
  const h = height && height > 0 ? height : 3;
  const scale = Math.min(240 / w, 320 / h);
  return { width: Math.round(w * scale), height: Math.round(h * scale) };
}
