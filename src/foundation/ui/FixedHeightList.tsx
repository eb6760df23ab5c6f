import { FlashList, type ViewToken } from '@shopify/flash-list';
import { type ReactElement, useCallback } from 'react';

/** A list of any length whose rows all have the same height. Only the rows near the viewport are mounted. */
export interface FixedHeightListProps<T> {
  data: readonly T[];
  keyOf: (row: T) => string;
  /** The type of a row. Recycling a row for another one of the same type needs few changes. */
  typeOf?: (row: T) => string;
  /** Height of a row without its separator. */
  rowHeight: number;
  renderRow: (row: T) => ReactElement;
  Separator?: () => ReactElement;
  header?: ReactElement | null;
  /** Shown when there is no row. */
  empty?: ReactElement | null;
  footer?: ReactElement | null;
  onRefresh: () => Promise<void>;
  onEndReached?: () => void;
  /** Called with the keys of the visible rows whenever they change. */
  onVisibleRowsChange?: (keys: readonly string[]) => void;
  /** Called on each scroll event with whether the list is away from its top. */
  onLeaveTop?: (isMoved: boolean) => void;
}

/** New rows at the top must become visible instead of staying above the viewport. */
const atTheTop = { disabled: true };

export function FixedHeightList<T>({
  keyOf,
  typeOf,
  renderRow,
  Separator,
  header,
  empty,
  footer,
  onVisibleRowsChange,
  onLeaveTop,
  onRefresh,
  rowHeight,
  ...list
}: FixedHeightListProps<T>) {
  const renderItem = useCallback(({ item }: { item: T }) => renderRow(item), [renderRow]);
  const onViewableItemsChanged = useCallback(
    ({ viewableItems }: { viewableItems: ViewToken<T>[] }) =>
      onVisibleRowsChange?.(viewableItems.map(({ key }) => key)),
    [onVisibleRowsChange],
  );
  return (
    <FlashList
      {...list}
      keyExtractor={keyOf}
      getItemType={typeOf}
      renderItem={renderItem}
      ListHeaderComponent={header}
      ListEmptyComponent={empty}
      ListFooterComponent={footer}
      ItemSeparatorComponent={Separator}
      maintainVisibleContentPosition={atTheTop}
      // No spinner after the pull: the new rows show that the refresh is done.
      refreshing={false}
      onRefresh={onRefresh}
      onScroll={({ nativeEvent }) => onLeaveTop?.(nativeEvent.contentOffset.y > 0)}
      keyboardShouldPersistTaps="handled"
      onViewableItemsChanged={onViewableItemsChanged}
    />
  );
}
