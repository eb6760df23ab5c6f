import { CALL } from '../look';

/** Colours for controls that lie over a video, readable on any picture. */
export const OVER = {
  ...CALL,
  panel: 'rgba(20,14,10,0.62)',
  button: 'rgba(74,62,54,0.78)',
  pressed: 'rgba(255,255,255,0.28)',
  faint: 'rgba(255,255,255,0.3)',
  warn: '#F2C14E',
} as const;
