import { StyleSheet, type TextStyle, type ViewStyle } from 'react-native';

/**
 * For styles that depend on a few values and are shared by hundreds of rows: each variant is made once, and so the browser
 * reads it once. Not for values without end.
 */
export function variants<By extends readonly (string | number | boolean)[], S extends ViewStyle | TextStyle>(
  make: (...by: By) => S,
): (...by: By) => S {
  const made = new Map<string, S>();
  return (...by) => {
    const key = by.join();
    let style = made.get(key);
    if (!style) {
      ({ style } = StyleSheet.create({ style: make(...by) }) as { style: S });
      made.set(key, style);
    }
    return style;
  };
}
