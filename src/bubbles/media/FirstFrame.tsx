import type { ComponentType } from 'react';

export interface FirstFrameProps {
  uri: string;
  fit: 'cover' | 'contain';
  onError?: () => void;
  onSize?: (size: { width: number; height: number }) => void;
}

/** Null, because native images can pause a GIF themselves. */
export const FirstFrame: ComponentType<FirstFrameProps> | null = null;
