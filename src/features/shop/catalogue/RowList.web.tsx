/**
 * The browser's own list. The one of the phone measures every row at each step and forgets where it stood when another screen
 * covers it. Here rows join as somebody scrolls, and the browser skips those that are out of sight.
 */
import { type ReactElement, useMemo, useRef, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { space } from '@/foundation/ui/theme';
import type { RowListProps } from './RowList';

const FIRST = 10;
const STEP = 4;
/** Screens that are ready below the one that is seen. */
const AHEAD = 2;

export function RowList<T extends object>({ rows, keyOf, renderRow, header, empty }: RowListProps<T>) {
  const [count, setCount] = useState(FIRST);
  const sizes = useRef({ at: 0, seen: 0, content: 0 });
  const changed = (news: Partial<typeof sizes.current>) => {
    Object.assign(sizes.current, news);
    const { at, seen, content } = sizes.current;
    // Covered by another screen it has no size.
    if (!seen || !content || count >= rows.length || at + (1 + AHEAD) * seen < content) return;
    setCount(count + STEP);
  };
  const draw = useMemo(() => {
    // The very same answer costs the list nothing.
    const drawn = new WeakMap<T, ReactElement>();
    return (row: T) => {
      const element = drawn.get(row) ?? (
        <div key={keyOf(row)} style={skipped}>
          {renderRow(row)}
        </div>
      );
      drawn.set(row, element);
      return element;
    };
  }, [keyOf, renderRow]);
  return (
    <ScrollView
      scrollEventThrottle={1}
      onScroll={({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) =>
        changed({ at: contentOffset.y, seen: layoutMeasurement.height, content: contentSize.height })
      }
      // The first rows may be too few to scroll in a high window.
      onLayout={({ nativeEvent }) => changed({ seen: nativeEvent.layout.height })}
      onContentSizeChange={(_, content) => changed({ content })}
      contentContainerStyle={styles.list}
    >
      {header}
      {rows.length ? rows.slice(0, count).map(draw) : empty}
    </ScrollView>
  );
}

const skipped = {
  // A heading that stands in a mere block has no room above and below it.
  display: 'flex',
  flexDirection: 'column',
  flexShrink: 0,
  contentVisibility: 'auto',
  // The height is a guess until a row was seen once.
  containIntrinsicSize: 'auto 280px',
} as const;

const styles = StyleSheet.create({ list: { paddingHorizontal: space(2.5), paddingBottom: space(24) } });
