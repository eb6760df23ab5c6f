import { type ReactNode, useEffect, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { reduceMotion } from '../motion';
import { CLOSING_MS } from './closing';
import { OpenWindow } from './OpenWindow';

export interface SheetWindowProps {
  visible: boolean;
  /** Called on a tap outside, a pull down, the back button or Escape. The caller then sets `visible` to false. */
  onClose: () => void;
  /** Dims the screen behind the sheet. */
  dim?: boolean;
  /** Fixed content between the grip and the list. The user can always pull the sheet by it. */
  top?: ReactNode;
  /** Lets the user pull the sheet by its content too. Not for content that scrolls. */
  pullContent?: boolean;
  /** Width in a wide window, where the sheet opens beside the pressed element. */
  width?: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** The window of every sheet that slides up from the bottom: backdrop, panel, grip, and all ways to close it. */
export function SheetWindow(props: SheetWindowProps) {
  const { visible } = props;
  // Keeps the window mounted during its closing animation.
  const [shown, setShown] = useState(visible);
  if (visible && !shown) setShown(true);
  useEffect(() => {
    if (visible || !shown) return;
    const timer = setTimeout(() => setShown(false), reduceMotion() ? 0 : CLOSING_MS);
    return () => clearTimeout(timer);
  }, [visible, shown]);
  return shown ? <OpenWindow {...props} /> : null;
}
