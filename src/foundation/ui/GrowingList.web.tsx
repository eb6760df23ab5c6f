/**
 * List for browsers. FlashList, which phones use, measures every row on each scroll step. This list mounts rows as the
 * user scrolls, and the browser skips rows outside the viewport.
 */
import { type ReactElement, startTransition, useMemo, useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import type { GrowingListProps } from './GrowingList';

/** Each render costs the browser more than a row, so rows mount in batches. */
const BATCH_ROWS = 4;
const INITIAL_BATCHES = 2;
/** How many viewport heights of rows are mounted below the visible ones. */
const SCREENS_AHEAD = 2;

export function GrowingList<T extends object>(props: GrowingListProps<T>) {
  const { data, keyOf, renderRow, header, empty, footer, onEndReached, contentStyle } = props;
  const [count, setCount] = useState(INITIAL_BATCHES);
  const place = useRef({ at: 0, seen: 0, content: 0, wanted: INITIAL_BATCHES });
  /** The rows after which more were requested. */
  const ended = useRef<readonly T[]>(undefined);
  const batches = useMemo(() => {
    const made: (readonly T[])[] = [];
    for (let from = 0; from < data.length; from += BATCH_ROWS) made.push(data.slice(from, from + BATCH_ROWS));
    return made;
  }, [data]);
  const changed = (news: Partial<typeof place.current>) => {
    Object.assign(place.current, news);
    const { at, seen, content, wanted } = place.current;
    // A list that another screen covers has no size.
    if (!seen || !content || at + (1 + SCREENS_AHEAD) * seen < content) return;
    if (count >= batches.length) {
      if (ended.current === data) return;
      ended.current = data;
      return onEndReached?.();
    }
    // A second update would restart the render of the batch that is already on its way.
    if (wanted > count) return;
    place.current.wanted = count + 1;
    // A transition renders between frames. A normal update would block scrolling.
    startTransition(() => setCount(count + 1));
  };
  const draw = useMemo(() => {
    // React skips an element that is identical to the previous one.
    const drawn = new WeakMap<readonly T[], ReactElement>();
    return (batch: readonly T[]) => {
      const element = drawn.get(batch) ?? (
        <div key={keyOf(batch[0]!)} style={batchStyle}>
          {batch.map((row) => (
            <div key={keyOf(row)} style={rowStyle}>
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
      // In a tall window the first rows may not fill the screen, and then no scroll event would load more.
      onLayout={({ nativeEvent }) => changed({ seen: nativeEvent.layout.height })}
      onContentSizeChange={(_, content) => changed({ content })}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={contentStyle}
    >
      {header}
      {data.length ? batches.slice(0, count).map(draw) : empty}
      {footer}
    </ScrollView>
  );
}

// In a plain block, the margins of a heading would collapse.
const rowStyle = { display: 'flex', flexDirection: 'column', flexShrink: 0 } as const;

const batchStyle = {
  ...rowStyle,
  contentVisibility: 'auto',
  // Estimated height until the browser has rendered the batch once.
  containIntrinsicSize: `auto ${BATCH_ROWS * 280}px`,
} as const;
