/**
 * The browser's own list. The one of the phone measures every row and forgets where it stood when another screen covers it;
 * here the height is known, and the rows stand in the page in their order, as the keyboard and the screen reader need them.
 */
import { type ReactElement, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { type NativeScrollEvent, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { createStore, type Store } from '@/foundation/stores/store';
import { Box } from '@/foundation/ui/kit';
import type { RowListProps } from './RowList';

/** Rows that are ready above and below the window. */
const SPARE = 6;
/** Rows are added and removed in batches of this size, because each change costs more than a row. */
const BATCH_ROWS = 3;
/** So close to the end more is asked for. */
const END = 400;
const LINE = StyleSheet.hairlineWidth;

export function RowList<T extends object>(props: RowListProps<T>) {
  const { data, keyOf, rowHeight, header, empty, footer, onEndReached, onSee, onMoved } = props;
  const step = rowHeight + LINE;
  const fitting = Math.ceil(useWindowDimensions().height / step);
  /** The first row that can be seen. It changes many times a second, and only `Rows` may draw anew for it. */
  const [first] = useState(() => createStore(0));
  const place = useRef({ offset: 0, headerHeight: 0, endedAt: 0, seen: '' });

  const look = () => {
    const { offset, headerHeight } = place.current;
    first.set(Math.max(0, Math.floor((offset - headerHeight) / step)));
  };
  const scrolled = ({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent) => {
    // Covered by another screen it has no size, and comes back as it was.
    if (!layoutMeasurement.height) return;
    place.current.offset = contentOffset.y;
    look();
    onMoved(contentOffset.y > 0);
    const { height } = contentSize;
    if (place.current.endedAt === height || contentOffset.y + layoutMeasurement.height < height - END) return;
    place.current.endedAt = height;
    onEndReached?.();
  };

  useEffect(() => {
    const emit = () => {
      const keys = data.slice(first.get(), first.get() + fitting).map(keyOf);
      const seen = keys.join();
      if (seen === place.current.seen) return;
      place.current.seen = seen;
      onSee(keys);
    };
    emit();
    return first.subscribe(emit);
  }, [data, fitting, first, keyOf, onSee]);

  return (
    <ScrollView
      scrollEventThrottle={1}
      onScroll={({ nativeEvent }) => scrolled(nativeEvent)}
      keyboardShouldPersistTaps="handled"
    >
      <View
        onLayout={({ nativeEvent }) => {
          if (!nativeEvent.layout.height) return;
          place.current.headerHeight = nativeEvent.layout.height;
          look();
        }}
      >
        {header}
      </View>
      {data.length > 0 ? <Rows {...props} first={first} fitting={fitting} /> : empty}
      {footer}
    </ScrollView>
  );
}

interface RowsProps<T> extends RowListProps<T> {
  first: Store<number>;
  fitting: number;
}

function Rows<T extends object>({ data, keyOf, rowHeight, renderRow, Separator, first, fitting }: RowsProps<T>) {
  const step = rowHeight + LINE;
  const from = first.use((row) => {
    const last = Math.min(row, data.length - fitting);
    return Math.max(0, Math.floor(last / BATCH_ROWS) * BATCH_ROWS - SPARE);
  });
  // The first frame has only the rows that are seen.
  const below = useDeferredValue(2 * SPARE + BATCH_ROWS, 0);
  const draw = useMemo(() => {
    // So that the browser paints only the rows that are new, not all of them with each step.
    const apart = { contain: 'strict', flexShrink: 0, height: step };
    // The very same answer costs the list nothing.
    const drawn = new WeakMap<T, ReactElement>();
    return (row: T) => {
      const element = drawn.get(row) ?? (
        <div key={keyOf(row)} style={apart}>
          {renderRow(row)}
          <Separator />
        </div>
      );
      drawn.set(row, element);
      return element;
    };
  }, [keyOf, renderRow, Separator, step]);
  return (
    <Box style={[styles.rows, { height: data.length * step - LINE, paddingTop: from * step }]}>
      {data.slice(from, from + fitting + below).map(draw)}
    </Box>
  );
}

// Cuts off the line below the last row.
const styles = StyleSheet.create({ rows: { overflow: 'hidden', marginBottom: LINE } });
