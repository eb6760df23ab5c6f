/**
 * The two layouts for the products of a shop: a menu and a grid. Both
 * are memoized, so that they rerender only when their data has changed.
 */
import { memo, type ReactElement, useCallback, useMemo } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { GrowingList } from '@/foundation/ui/GrowingList';
import { useLargeText, useTextScale } from '@/foundation/ui/longWord';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import type { Product } from '../products';
import { type MenuRow, menuRows } from './menuRows';
import { MenuLine, ProductCard } from './ProductCard';

export const WIDEST = 1080;
const CARD_WIDTH = 240;

interface ListProps {
  /** Undefined until loaded. */
  products: readonly Product[] | undefined;
  category: string;
  gone: string;
  onPress: (product: Product) => void;
  header: ReactElement;
  empty: ReactElement;
}

const keyOf = ({ key }: { key: string }) => key;
const typeOf = (row: MenuRow) => ('heading' in row ? 'heading' : 'product');

export const Menu = memo(function Menu({ products, header, empty, rest, ...line }: ListProps & { rest: string }) {
  const { category, gone, onPress } = line;
  const data = useMemo(() => menuRows(products ?? [], rest), [products, rest]);
  const renderRow = useCallback(
    (row: MenuRow) =>
      'heading' in row ? (
        <Text role="heading" style={styles.section}>
          {row.heading}
        </Text>
      ) : (
        <View style={styles.line}>
          <MenuLine product={row.product} {...{ category, gone, onPress }} />
        </View>
      ),
    [category, gone, onPress],
  );
  return <GrowingList {...{ data, keyOf, typeOf, renderRow, header, empty }} contentStyle={styles.list} />;
});

interface GridProps extends ListProps {
  place: string;
  isMine: boolean;
}

interface GridRow {
  key: string;
  products: readonly Product[];
}

export const Grid = memo(function Grid({ products, header, empty, ...card }: GridProps) {
  const { category, gone, onPress, place, isMine } = card;
  const width = Math.min(useWindowDimensions().width, WIDEST);
  const columns = Math.max(useLargeText() ? 1 : 2, Math.floor(width / (CARD_WIDTH * useTextScale())));
  const data = useMemo(() => {
    const made: GridRow[] = [];
    for (let from = 0; products && from < products.length; from += columns)
      made.push({ key: products[from]!.id, products: products.slice(from, from + columns) });
    return made;
  }, [products, columns]);
  const renderRow = useCallback(
    (row: GridRow) => (
      <View style={styles.row}>
        {row.products.map((product) => (
          <View key={product.id} style={[styles.cell, { width: `${100 / columns}%` }]}>
            <ProductCard product={product} {...{ category, gone, onPress, place, isMine }} />
          </View>
        ))}
      </View>
    ),
    [columns, category, gone, onPress, place, isMine],
  );
  return <GrowingList {...{ data, keyOf, renderRow, header, empty }} contentStyle={styles.list} />;
});

const styles = StyleSheet.create({
  // Leaves space for the bar of the cart.
  list: { paddingHorizontal: space(2.5), paddingBottom: space(24) },
  section: {
    paddingHorizontal: space(2),
    paddingTop: space(5),
    paddingBottom: space(2),
    fontFamily: fonts.display,
    fontSize: fs(20),
    color: colors.ink,
  },
  line: { paddingBottom: space(2), paddingHorizontal: space(1.5) },
  row: { flexDirection: 'row' },
  cell: { padding: space(1.5) },
});
