import { useEffect, useState } from 'react';
import { AccessibilityInfo, type ViewProps } from 'react-native';

interface Reading {
  /** The status stays until the user moves on. */
  isHeld: boolean;
  /** Gestures belong to the screen reader, so moving on needs a button. */
  needsButton: boolean;
  /** For the view around the status and its controls. */
  handlers: ViewProps;
}

/** Keeps a status on the screen while it may still be read out. On the phone, this is while a screen reader is on. */
export function useReading(): Reading {
  const [isOn, setOn] = useState(false);
  useEffect(() => {
    AccessibilityInfo.isScreenReaderEnabled().then(setOn, () => {});
    const listener = AccessibilityInfo.addEventListener('screenReaderChanged', setOn);
    return () => listener.remove();
  }, []);
  return { isHeld: isOn, needsButton: isOn, handlers: {} };
}
