import type { ReactElement } from 'react';
import type { CallParams } from './callSession';

/** Where a call is shown at the moment. */
export interface CallPosition {
  /** The call fills the screen, and no other screen lies above it. */
  isFocused: boolean;
  /** The call is in a small window above the app, and its screen is closed. */
  isSmall: boolean;
  /** Closes the screen and continues in a small window. Missing where the system has its own small window. */
  shrink?: () => void;
  /** Removes the small window. */
  close: () => void;
}

export interface CallPlaceProps {
  /** The parameters in the screen's URL. They open the call again from the small window. */
  params: CallParams;
  isFocused: boolean;
  /** The accessible name of the small window. */
  label: string;
  render: (position: CallPosition) => ReactElement;
}
