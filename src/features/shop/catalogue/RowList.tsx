import { FlashList } from '@shopify/flash-list';
import type { ReactElement } from 'react';
import { StyleSheet } from 'react-native';
import { space } from '@/foundation/ui/theme';

export interface RowListProps<T> {
  rows: readonly T[];
  keyOf: (row: T) => string;
  /** A new function draws all rows anew. */
  renderRow: (row: T) => ReactElement;
  /** Rows of one kind can stand in for each other. */
  kindOf?: (row: T) => string;
  header: ReactElement;
  /** In the place of the rows while there are none. */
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
