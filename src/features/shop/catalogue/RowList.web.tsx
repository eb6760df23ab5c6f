/**
 * The browser's own list. The one of the phone measures every row at each step and forgets where it stood when another screen
 * covers it. Here rows join as somebody scrolls, and the browser skips those that are out of sight.
 */
import { type ReactElement, startTransition, useMemo, useRef, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { space } from '@/foundation/ui/theme';
import type { RowListProps } from './RowList';

/** So many rows come into sight together: each time costs the browser more than a row. */
const TOGETHER = 4;
/** Batches that stand there at first. */
const FIRST = 2;
/** Screens that are ready below the one that is seen. */
const AHEAD = 2;

export function RowList<T extends object>({ rows, keyOf, renderRow, header, empty }: RowListProps<T>) {
  const [count, setCount] = useState(FIRST);
  const place = useRef({ at: 0, seen: 0, content: 0, wanted: FIRST });
  const batches = useMemo(() => {
    const made: (readonly T[])[] = [];
    for (let from = 0; from < rows.length; from += TOGETHER) made.push(rows.slice(from, from + TOGETHER));
    return made;
  }, [rows]);
  const changed = (news: Partial<typeof place.current>) => {
    Object.assign(place.current, news);
    const { at, seen, content, wanted } = place.current;
    // Covered by another screen it has no size.
    if (!seen || !content || count >= batches.length || at + (1 + AHEAD) * seen < content) return;
    // Asked for twice, rows that are on their way would begin anew.
    if (wanted > count) return;
    place.current.wanted = count + 1;
    // They are made between the frames: at one go they would hold up the scrolling.
    startTransition(() => setCount(count + 1));
  };
  const draw = useMemo(() => {
    // The very same answer costs the list nothing.
    const drawn = new WeakMap<readonly T[], ReactElement>();
    return (batch: readonly T[]) => {
      const element = drawn.get(batch) ?? (
        <div key={keyOf(batch[0]!)} style={skipped}>
          {batch.map((row) => (
            <div key={keyOf(row)} style={apart}>
              {renderRow(row)}
            </div>
          ))}
        </div>
      );
      drawn.set(batch, element);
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
      {rows.length ? batches.slice(0, count).map(draw) : empty}
    </ScrollView>
  );
}

// A heading that stands in a mere block has no room above and below it.
const apart = { display: 'flex', flexDirection: 'column', flexShrink: 0 } as const;

const skipped = {
  ...apart,
  contentVisibility: 'auto',
  // The height is a guess until the rows were seen once.
  containIntrinsicSize: `auto ${TOGETHER * 280}px`,
} as const;

const styles = StyleSheet.create({ list: { paddingHorizontal: space(2.5), paddingBottom: space(24) } });
