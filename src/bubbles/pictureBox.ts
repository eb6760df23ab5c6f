import type { Message } from '@/messaging/types';

/** Size of a photo or video in its bubble: fits into 240 × 320 points and keeps its aspect ratio. */
export function pictureBox({ width, height }: Pick<Message, 'width' | 'height'>): { width: number; height: number } {
  const w = width && width > 0 ? width : 4;
  const h = height && height > 0 ? height : 3;
  const scale = Math.min(240 / w, 320 / h);
  return { width: Math.round(w * scale), height: Math.round(h * scale) };
}
