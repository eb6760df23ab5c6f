import { StyleSheet, type TextStyle, type ViewStyle } from 'react-native';

/**
 * Caches styles that depend on a few values and are shared by hundreds of rows. Each variant is created once, so the
 * browser converts it only once. Not for values without a limit, because the cache never shrinks.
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
