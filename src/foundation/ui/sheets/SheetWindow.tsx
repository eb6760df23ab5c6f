import { type ReactNode, useEffect, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { reduceMotion } from '../motion';
import { CLOSING_MS } from './closing';
import { OpenWindow } from './OpenWindow';

export interface SheetWindowProps {
  visible: boolean;
  /** Asked for by a tap outside, a pull down, the back button or Escape; the caller then sets `visible` off. */
  onClose: () => void;
  /** Whether the screen behind is dimmed. */
  dim?: boolean;
  /** What stays in place above the list, under the grip; the sheet can always be pulled by it. */
  top?: ReactNode;
  /** Lets the sheet be pulled by its content too. Off for content that scrolls. */
  pullContent?: boolean;
  /** On a wide window, where it opens beside what was pressed. */
  width?: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** The window of every sheet that slides up from the bottom: backdrop, panel, grip, and all ways to close it. */
export function SheetWindow(props: SheetWindowProps) {
  const { visible } = props;
  // The window outlives `visible` by the length of its closing animation.
  const [shown, setShown] = useState(visible);
  if (visible && !shown) setShown(true);
  useEffect(() => {
    if (visible || !shown) return;
    const timer = setTimeout(() => setShown(false), reduceMotion() ? 0 : CLOSING_MS);
    return () => clearTimeout(timer);
  }, [visible, shown]);
  return shown ? <OpenWindow {...props} /> : null;
}
