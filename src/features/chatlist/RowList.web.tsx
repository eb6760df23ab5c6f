/**
 * The browser's own list. The one of the phone measures every row and forgets where it stood when another screen covers it;
 * here the height is known, and the rows stand in the page in their order, as the keyboard and the screen reader need them.
 */
import { Fragment, useEffect, useRef, useState } from 'react';
import { type NativeScrollEvent, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import type { RowListProps } from './RowList';

/** Rows that are ready above and below the window. */
const SPARE = 6;
/** So close to the end more is asked for. */
const END = 400;
const LINE = StyleSheet.hairlineWidth;

export function RowList<T>(props: RowListProps<T>) {
  const { data, keyOf, rowHeight, renderRow, Separator, header, empty, footer, onEndReached, onSee } = props;
  const step = rowHeight + LINE;
  const fitting = Math.ceil(useWindowDimensions().height / step);
  /** The first row that can be seen. */
  const [first, setFirst] = useState(0);
  const place = useRef({ offset: 0, headerHeight: 0, endedAt: 0 });

  const look = () => {
    const { offset, headerHeight } = place.current;
    setFirst(Math.max(0, Math.floor((offset - headerHeight) / step)));
  };
  const scrolled = ({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent) => {
    // Covered by another screen it has no size, and comes back as it was.
    if (!layoutMeasurement.height) return;
    place.current.offset = contentOffset.y;
    look();
    const { height } = contentSize;
    if (place.current.endedAt === height || contentOffset.y + layoutMeasurement.height < height - END) return;
    place.current.endedAt = height;
    onEndReached?.();
  };

  const from = Math.max(0, Math.min(first, data.length - fitting) - SPARE);
  const rows = data.slice(from, from + fitting + 2 * SPARE);
  const seen = data
    .slice(first, first + fitting)
    .map(keyOf)
    .join();
  useEffect(() => onSee(seen ? seen.split(',') : []), [seen, onSee]);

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
      {data.length > 0 ? (
        <View style={[styles.rows, { height: data.length * step, paddingTop: from * step }]}>
          {rows.map((row, i) => (
            <Fragment key={keyOf(row)}>
              {renderRow(row)}
              {from + i < data.length - 1 && <Separator />}
            </Fragment>
          ))}
        </View>
      ) : (
        empty
      )}
      {footer}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ rows: { overflow: 'hidden' } });
