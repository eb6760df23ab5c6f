import { FlashList } from '@shopify/flash-list';
import type { ReactElement } from 'react';
import { StyleSheet } from 'react-native';
import { space } from '@/foundation/ui/theme';

export interface RowListProps<T> {
  rows: readonly T[];
  keyOf: (row: T) => string;
  /** A new function rerenders all rows. */
  renderRow: (row: T) => ReactElement;
  /** The list reuses the views of rows of the same kind. */
  kindOf?: (row: T) => string;
  header: ReactElement;
  /** Shown instead of rows while there are none. */
  empty: ReactElement;
}

export const RowList = <T extends object>({ rows, keyOf, renderRow, kindOf, header, empty }: RowListProps<T>) => (
  <FlashList
    data={rows}
    keyExtractor={keyOf}
    getItemType={kindOf}
    renderItem={({ item }) => renderRow(item)}
    ListHeaderComponent={header}
    ListEmptyComponent={empty}
    contentContainerStyle={styles.list}
  />
);

const styles = StyleSheet.create({ list: { paddingHorizontal: space(2.5), paddingBottom: space(24) } });
