import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { Text, type TextStyle } from 'react-native';
import { reduceMotion } from './motion';

const unseen = { position: 'absolute', top: 0, start: 0, end: 0, opacity: 0, pointerEvents: 'none' } as const;
const gliding = { transitionProperty: 'height', transitionDuration: '120ms' } as unknown as TextStyle;

/**
 * A browser's text field does not grow. An invisible copy of the text behind the field reports its height when that
 * changes. The copy is updated without React, so typing within a line costs almost nothing.
 */
export function useFieldHeight(text: string, look: TextStyle) {
  const [height, setHeight] = useState<number>();
  const copy = useRef<Text>(null);
  useLayoutEffect(() => {
    // The zero-width space gives an empty last line its height.
    (copy.current as unknown as HTMLElement).textContent = `${text}\u200b`;
  }, [text]);
  const measure = useMemo(
    () => (
      <Text
        ref={copy}
        aria-hidden
        style={[look, unseen]}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      />
    ),
    [look],
  );
  const smallest = look.minHeight;
  const style = useMemo(() => [{ height: height ?? smallest }, !reduceMotion() && gliding], [height, smallest]);
  return { measure, style };
}
