/**
 * The list for browsers. The native list measures every row. Here the height is known, and the rows are in the DOM in
 * order, as keyboards and screen readers need them.
 */
import { type KeyboardEvent, type ReactElement, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { type NativeScrollEvent, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { createStore, type Store } from '@/foundation/stores/store';
import { Box } from '@/foundation/ui/kit';
import type { FixedHeightListProps } from './FixedHeightList';

/** Extra rows rendered above and below the viewport. */
const EXTRA_ROWS = 6;
/** Rows are added and removed in batches of this size, because each change costs more than a row. */
const BATCH_ROWS = 3;
/** Distance from the end, in pixels, at which more rows are requested. */
const LOAD_MORE_DISTANCE = 400;
const LINE = StyleSheet.hairlineWidth;

export function FixedHeightList<T extends object>(props: FixedHeightListProps<T>) {
  const { data, keyOf, rowHeight, header, empty, footer, onEndReached, onVisibleRowsChange, onLeaveTop } = props;
  const step = rowHeight + LINE;
  const fitting = Math.ceil(useWindowDimensions().height / step);
  /**
   * Index of the first visible row. It changes many times a second, so it is a store to which only `Rows` subscribes.
   */
  const [first] = useState(() => createStore(0));
  const place = useRef({ offset: 0, headerHeight: 0, endedAt: 0, seen: '' });

  const look = () => {
    const { offset, headerHeight } = place.current;
    first.set(Math.max(0, Math.floor((offset - headerHeight) / step)));
  };
  const scrolled = ({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent) => {
    // A list covered by another screen has no height. Its scroll position must stay unchanged.
    if (!layoutMeasurement.height) return;
    place.current.offset = contentOffset.y;
    look();
    onLeaveTop?.(contentOffset.y > 0);
    const { height } = contentSize;
    if (place.current.endedAt === height || contentOffset.y + layoutMeasurement.height < height - LOAD_MORE_DISTANCE)
      return;
    place.current.endedAt = height;
    onEndReached?.();
  };

  useEffect(() => {
    const emit = () => {
      const keys = data.slice(first.get(), first.get() + fitting).map(keyOf);
      const seen = keys.join();
      if (seen === place.current.seen) return;
      place.current.seen = seen;
      onVisibleRowsChange?.(keys);
    };
    emit();
    return first.subscribe(emit);
  }, [data, fitting, first, keyOf, onVisibleRowsChange]);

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

const STEPS: Record<string, 'previousElementSibling' | 'nextElementSibling'> = {
  ArrowUp: 'previousElementSibling',
  ArrowDown: 'nextElementSibling',
};

/** The arrow keys move from row to row. The Tab key also stops at the controls inside the rows. */
const walking = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const step = STEPS[event.key];
    const row = [...event.currentTarget.children].find((one) => one.contains(event.target as Node));
    const next = step && row?.[step]?.querySelector<HTMLElement>('.row-tap');
    if (!next) return;
    event.preventDefault();
    next.focus();
  },
};

interface RowsProps<T> extends FixedHeightListProps<T> {
  first: Store<number>;
  fitting: number;
}

function Rows<T extends object>({ data, keyOf, rowHeight, renderRow, Separator, first, fitting }: RowsProps<T>) {
  const step = rowHeight + LINE;
  const from = first.use((row) => {
    const last = Math.min(row, data.length - fitting);
    return Math.max(0, Math.floor(last / BATCH_ROWS) * BATCH_ROWS - EXTRA_ROWS);
  });
  // The first render contains only the visible rows.
  const below = useDeferredValue(2 * EXTRA_ROWS + BATCH_ROWS, 0);
  const draw = useMemo(() => {
    // Isolates the rows, so that the browser paints only new ones while scrolling.
    const apart = { contain: 'strict', flexShrink: 0, height: step };
    // React skips a row if it gets the very same element again.
    const drawn = new WeakMap<T, ReactElement>();
    return (row: T) => {
      const element = drawn.get(row) ?? (
        <div key={keyOf(row)} style={apart}>
          {renderRow(row)}
          {Separator && <Separator />}
        </div>
      );
      drawn.set(row, element);
      return element;
    };
  }, [keyOf, renderRow, Separator, step]);
  return (
    <Box {...walking} style={[styles.rows, { height: data.length * step - LINE, paddingTop: from * step }]}>
      {data.slice(from, from + fitting + below).map(draw)}
    </Box>
  );
}

// Hides the separator below the last row.
const styles = StyleSheet.create({ rows: { overflow: 'hidden', marginBottom: LINE } });
