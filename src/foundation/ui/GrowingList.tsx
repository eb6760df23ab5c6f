import { FlashList } from '@shopify/flash-list';
import type { ReactElement } from 'react';
import type { ViewStyle } from 'react-native';

export interface GrowingListProps<T> {
  data: readonly T[];
  keyOf: (row: T) => string;
  /** A new function rerenders all rows. */
  renderRow: (row: T) => ReactElement;
  /** The list reuses the views of rows of the same kind. */
  typeOf?: (row: T) => string;
  header?: ReactElement;
  /** Shown instead of rows while there are none. */
  empty: ReactElement;
  footer?: ReactElement;
  onEndReached?: () => void;
  contentStyle?: ViewStyle;
}

export const GrowingList = <T extends object>(props: GrowingListProps<T>) => (
  <FlashList
    data={props.data}
    keyExtractor={props.keyOf}
    getItemType={props.typeOf}
    renderItem={({ item }) => props.renderRow(item)}
    ListHeaderComponent={props.header}
    ListEmptyComponent={props.empty}
    ListFooterComponent={props.footer}
    onEndReached={props.onEndReached}
    keyboardShouldPersistTaps="handled"
    maintainVisibleContentPosition={{ disabled: true }}
    contentContainerStyle={props.contentStyle}
  />
);
