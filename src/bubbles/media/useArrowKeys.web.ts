import { useEffect, useRef } from 'react';

export function useArrowKeys(active: boolean, onPress: (key: 'left' | 'right') => void): void {
  const latest = useRef(onPress);
  latest.current = onPress;
  useEffect(() => {
    if (!active) return;
    const pressed = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) => {
      // With a modifier key, the arrows are browser shortcuts.
      if (altKey || ctrlKey || metaKey) return;
      if (key === 'ArrowLeft') latest.current('left');
      if (key === 'ArrowRight') latest.current('right');
    };
    window.addEventListener('keydown', pressed);
    return () => window.removeEventListener('keydown', pressed);
  }, [active]);
}
