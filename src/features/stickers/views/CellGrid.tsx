import { type ComponentProps, type ReactElement, useState } from 'react';
import { FlatList, type StyleProp, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';

interface CellGridProps<T>
  extends Pick<
    ComponentProps<typeof FlatList<T>>,
    'ListHeaderComponent' | 'ListEmptyComponent' | 'ListFooterComponent' | 'onEndReached' | 'extraData'
  > {
  data: readonly T[];
  keyOf: (item: T) => string;
  draw: (item: T, width: number, index: number) => ReactElement;
  /** Number of columns on a phone. Wider windows can have more. */
  columns: number;
  /** A wide window gets as many columns as fit with cells of this width. */
  targetCellWidth: number;
  /** How many viewport heights of cells stay rendered. */
  windowSize?: number;
  style?: StyleProp<ViewStyle>;
}

const PADDING = 8;

/** Grid of equally large cells. The first ones render at once. */
export function CellGrid<T>({
  data,
  keyOf,
  draw,
  columns,
  targetCellWidth,
  windowSize = 3,
  style,
  ...list
}: CellGridProps<T>) {
  const window = useWindowDimensions().width;
  const [measured, setMeasured] = useState(0);
  const room = (measured || window) - 2 * PADDING;
  const count = Math.max(columns, Math.floor(room / targetCellWidth));
  const width = Math.floor(room / count);
  return (
    <View style={[styles.grid, style]} onLayout={({ nativeEvent }) => setMeasured(nativeEvent.layout.width)}>
      <FlatList
        key={count}
        data={data as T[]}
        numColumns={count}
        keyExtractor={keyOf}
        renderItem={({ item, index }) => draw(item, width, index)}
        initialNumToRender={Math.ceil(12 / count)}
        windowSize={windowSize}
        keyboardShouldPersistTaps="handled"
        onEndReachedThreshold={0.6}
        contentContainerStyle={styles.cells}
        {...list}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flex: 1, minHeight: 0 },
  cells: { flexGrow: 1, padding: PADDING },
});
