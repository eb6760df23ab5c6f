import type { ComponentType } from 'react';

export interface FirstFrameProps {
  uri: string;
  fit: 'cover' | 'contain';
  onError?: () => void;
  onSize?: (size: { width: number; height: number }) => void;
}

/** Null: the phone can hold a moving picture still by itself. */
export const FirstFrame: ComponentType<FirstFrameProps> | null = null;
