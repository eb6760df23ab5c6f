/** The two ways in which a shop shows what it offers. They draw themselves again only when that changed. */
import { FlashList } from '@shopify/flash-list';
import { memo, type ReactElement, useCallback, useMemo } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import type { Product } from '../products';
import { type MenuRow, menuRows } from './menuRows';
import { MenuLine, ProductCard } from './ProductCard';

export const WIDEST = 1080;
const CARD_WIDTH = 240;

interface ListProps {
  products: readonly Product[] | undefined;
  category: string;
  gone: string;
  onPress: (product: Product) => void;
  header: ReactElement;
  empty: ReactElement;
}

export const Menu = memo(function Menu({
  products,
  category,
  gone,
  onPress,
  header,
  empty,
  rest,
}: ListProps & { rest: string }) {
  const rows = useMemo(() => menuRows(products ?? [], rest), [products, rest]);
  const renderItem = useCallback(
    ({ item }: { item: MenuRow }) =>
      'heading' in item ? (
        <Text role="heading" style={styles.section}>
          {item.heading}
        </Text>
      ) : (
        <View style={styles.row}>
          <MenuLine product={item.product} category={category} gone={gone} onPress={onPress} />
        </View>
      ),
    [category, gone, onPress],
  );
  return (
    <FlashList
      data={rows}
      keyExtractor={({ key }) => key}
      getItemType={(item) => ('heading' in item ? 'heading' : 'product')}
      renderItem={renderItem}
      ListHeaderComponent={header}
      ListEmptyComponent={empty}
      contentContainerStyle={styles.menu}
    />
  );
});

interface GridProps extends ListProps {
  place: string;
  isMine: boolean;
}

export const Grid = memo(function Grid({ products, header, empty, ...card }: GridProps) {
  const { category, gone, onPress, place, isMine } = card;
  const width = Math.min(useWindowDimensions().width, WIDEST);
  const columns = Math.max(2, Math.floor(width / CARD_WIDTH));
  const renderItem = useCallback(
    ({ item }: { item: Product }) => (
      <View style={styles.cell}>
        <ProductCard product={item} {...{ category, gone, onPress, place, isMine }} />
      </View>
    ),
    [category, gone, onPress, place, isMine],
  );
  return (
    <FlashList
      key={columns}
      numColumns={columns}
      data={products ?? []}
      keyExtractor={({ id }) => id}
      renderItem={renderItem}
      ListHeaderComponent={header}
      ListEmptyComponent={empty}
      contentContainerStyle={styles.grid}
    />
  );
});

const styles = StyleSheet.create({
  menu: { paddingHorizontal: space(2.5), paddingBottom: space(24) },
  section: {
    paddingHorizontal: space(2),
    paddingTop: space(5),
    paddingBottom: space(2),
    fontFamily: fonts.display,
    fontSize: fs(20),
    color: colors.ink,
  },
  row: { paddingBottom: space(2), paddingHorizontal: space(1.5) },
  grid: { paddingHorizontal: space(2.5), paddingBottom: space(24) },
  cell: { flex: 1, padding: space(1.5) },
});
