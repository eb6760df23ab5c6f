import { FlashList, type ViewToken } from '@shopify/flash-list';
import { type ReactElement, useCallback } from 'react';

/** A list of any length whose rows are all of one height. Only those near the window exist. */
export interface RowListProps<T> {
  data: readonly T[];
  keyOf: (row: T) => string;
  /** Rows of the same sort can take each other's place with few changes. */
  sortOf: (row: T) => string;
  /** Of each row, the separator aside. */
  rowHeight: number;
  renderRow: (row: T) => ReactElement;
  Separator: () => ReactElement;
  header?: ReactElement | null;
  /** Shown when there is no row. */
  empty?: ReactElement | null;
  footer?: ReactElement | null;
  onRefresh: () => Promise<void>;
  onEndReached?: () => void;
  /** Gets the keys of the rows that can be seen, whenever they are other ones. */
  onSee: (keys: readonly string[]) => void;
  /** Tells with each move whether the list has left its beginning. */
  onMoved: (isMoved: boolean) => void;
}

/** What comes in on top is to be seen, not to push itself out of sight. */
const atTheTop = { disabled: true };

export function RowList<T>({
  keyOf,
  sortOf,
  renderRow,
  Separator,
  header,
  empty,
  footer,
  onSee,
  onMoved,
  onRefresh,
  rowHeight,
  ...list
}: RowListProps<T>) {
  const renderItem = useCallback(({ item }: { item: T }) => renderRow(item), [renderRow]);
  const onViewableItemsChanged = useCallback(
    ({ viewableItems }: { viewableItems: ViewToken<T>[] }) => onSee(viewableItems.map(({ key }) => key)),
    [onSee],
  );
  return (
    <FlashList
      {...list}
      keyExtractor={keyOf}
      getItemType={sortOf}
      renderItem={renderItem}
      ListHeaderComponent={header}
      ListEmptyComponent={empty}
      ListFooterComponent={footer}
      ItemSeparatorComponent={Separator}
      maintainVisibleContentPosition={atTheTop}
      // The rows that come are the sign that it was done.
      refreshing={false}
      onRefresh={onRefresh}
      onScroll={({ nativeEvent }) => onMoved(nativeEvent.contentOffset.y > 0)}
      keyboardShouldPersistTaps="handled"
      onViewableItemsChanged={onViewableItemsChanged}
    />
  );
}
