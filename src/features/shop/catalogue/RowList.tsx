import { FlashList } from '@shopify/flash-list';
import type { ReactElement } from 'react';
import { StyleSheet, type ViewStyle } from 'react-native';
import { space } from '@/foundation/ui/theme';

export interface RowListProps<T> {
  rows: readonly T[];
  keyOf: (row: T) => string;
  /** A new function rerenders all rows. */
  renderRow: (row: T) => ReactElement;
  /** The list reuses the views of rows of the same kind. */
  kindOf?: (row: T) => string;
  header?: ReactElement;
  /** Shown instead of rows while there are none. */
  empty: ReactElement;
  footer?: ReactElement;
  onEndReached?: () => void;
  /** By default there is room for the bar of a shop's cart. */
  padding?: ViewStyle;
}

export const RowList = <T extends object>(props: RowListProps<T>) => (
  <FlashList
    data={props.rows}
    keyExtractor={props.keyOf}
    getItemType={props.kindOf}
    renderItem={({ item }) => props.renderRow(item)}
    ListHeaderComponent={props.header}
    ListEmptyComponent={props.empty}
    ListFooterComponent={props.footer}
    onEndReached={props.onEndReached}
    keyboardShouldPersistTaps="handled"
    maintainVisibleContentPosition={{ disabled: true }}
    contentContainerStyle={props.padding ?? styles.list}
  />
);

const styles = StyleSheet.create({ list: { paddingHorizontal: space(2.5), paddingBottom: space(24) } });
