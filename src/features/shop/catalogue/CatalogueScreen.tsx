/** What one shop offers. Customers choose and order here; the owner comes here to change it. */
import { FlashList } from '@shopify/flash-list';
import { type Href, router } from 'expo-router';
import { type ReactElement, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { money } from '@/foundation/text/money';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Button, IconButton, Screen, Tap, TopBar } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { inOrder } from '@/i18n/inOrder';
import { isUnknownBlocked } from '@/messaging/chatService';
import { useSession } from '@/session/SessionProvider';
import { Chip } from '../Chip';
import { placeLine } from '../labels';
import type { Product } from '../products';
import { CartSheet } from './CartSheet';
import { type Cart, type Choices, cartKey, cartLines, changeQty, countOf, totalOf } from './cart';
import { type FilterRow, type Filters, filtered, filterRows } from './filters';
import { type MenuRow, menuRows } from './menuRows';
import { askAbout, sendOrder } from './ordering';
import { MenuLine, ProductCard } from './ProductCard';
import { ProductSheet } from './ProductSheet';
import { ShopBar } from './ShopBar';
import { shopLook } from './shopLook';
import { useShop } from './useShop';

const WIDEST = 1080;
const CARD_WIDTH = 240;

interface CatalogueScreenProps {
  owner: string;
  /** The shop's name. */
  name?: string;
  /** A product to open at once. */
  p?: string;
}

const editProduct = (id?: string) => router.push(`/business/product${id ? `?id=${id}` : ''}` as Href);

export function CatalogueScreen({ owner, name, p }: CatalogueScreenProps) {
  const { t, lang } = useI18n();
  const myId = useSession().user?.id;
  const isMine = owner === myId;
  const { profile, category, products, failed, retry } = useShop(owner);
  const look = useMemo(() => shopLook(category, t, lang), [category, t, lang]);
  const place = profile ? placeLine(profile) : '';

  const [open, setOpen] = useState<Product | null>(null);
  const [filters, setFilters] = useState<Filters>({});
  const [cart, setCart] = useState<Cart>(new Map());
  const [cartOpen, setCartOpen] = useState(false);
  const [delivery, setDelivery] = useState({ note: '', address: '' });
  const asking = useOneAtATime();
  const sending = useOneAtATime();

  const linked = useRef(false);
  useEffect(() => {
    const product = !linked.current && p ? products?.find(({ id, hidden }) => id === p && !hidden) : undefined;
    if (!product) return;
    linked.current = true;
    setOpen(product);
  }, [p, products]);

  const rows = useMemo(
    () => (products && !isMine && !look.isMenu ? filterRows(products, category, lang) : []),
    [products, isMine, look, category, lang],
  );
  const lines = isMine || !products ? [] : cartLines(cart, products);
  const count = countOf(lines);
  const press = useCallback((product: Product) => (isMine ? editProduct(product.id) : setOpen(product)), [isMine]);

  const why = (error: unknown, otherwise: string) =>
    showAlert('', isUnknownBlocked(error) ? t.unknownBlockedYou : otherwise);
  const add = (product: Product, choices: Choices) => {
    setCart((old) => changeQty(old, cartKey(product, choices), 1));
    setOpen(null);
  };
  const ask = (product: Product, isEnquiry: boolean) =>
    asking.run(async () => {
      if (!myId) return;
      const words = (isEnquiry && look.enquiry) || { emoji: '🛍️', question: t.productAskText };
      try {
        const conv = await askAbout(myId, product, lang, words);
        setOpen(null);
        router.push(`/chat/${conv}` as Href);
      } catch (error) {
        why(error, t.actionFailed);
      }
    });
  const send = () =>
    sending.run(async () => {
      if (!myId || !lines.length) return;
      try {
        const next = await sendOrder(myId, owner, lines, delivery);
        setCart(new Map());
        setDelivery({ note: '', address: '' });
        setCartOpen(false);
        router.push(next as Href);
      } catch (error) {
        why(error, t.orderFailed);
      }
    });

  const header = (
    <View style={styles.header}>
      {!isMine && profile && <ShopBar shop={profile} />}
      {rows.map((row) => (
        <FilterChips key={row.key} row={row} filters={filters} onChange={setFilters} />
      ))}
    </View>
  );
  const empty = products ? (
    <View>
      <EmptyState icon="store" text={isMine ? look.emptyMine : look.empty} />
      {isMine && (
        <View style={styles.add}>
          <Button icon="plus" label={look.add} onPress={editProduct} />
        </View>
      )}
    </View>
  ) : (
    <WaitingScreen failed={failed} retry={retry} />
  );
  const shared = { category, gone: look.gone, onPress: press, header, empty };
  return (
    <Screen>
      <View style={[styles.column, look.isMenu && styles.menuColumn]}>
        <TopBar title={isMine || !name ? look.title : `${look.title} · ${name}`}>
          {isMine && <IconButton icon="plus" label={look.add} onPress={editProduct} color={colors.primary} />}
        </TopBar>
        {look.isMenu ? (
          <Menu {...shared} products={products} rest={look.rest} />
        ) : (
          <Grid
            {...shared}
            products={products && filtered(products, category, rows, filters)}
            place={place}
            isMine={isMine}
          />
        )}
        {count > 0 && (
          <Tap
            role="button"
            onPress={() => setCartOpen(true)}
            style={({ pressed }) => [styles.cart, pressed && styles.pressed]}
          >
            <Text style={styles.cartText}>{t.viewOrder(count)}</Text>
            <Text style={styles.cartText}>{inOrder(money(totalOf(lines), lang))}</Text>
          </Tap>
        )}
      </View>
      {open && (
        <ProductSheet
          key={open.id}
          product={open}
          category={category}
          look={look}
          place={place}
          hasProfile={!!profile}
          asking={asking.busy}
          onAsk={(isEnquiry) => ask(open, isEnquiry)}
          onAdd={(choices) => add(open, choices)}
          onClose={() => setOpen(null)}
        />
      )}
      {cartOpen && (
        <CartSheet
          lines={lines}
          look={look}
          delivery={delivery}
          onDelivery={setDelivery}
          onChange={(key, by) => setCart((old) => changeQty(old, key, by))}
          sending={sending.busy}
          onSend={send}
          onClose={() => setCartOpen(false)}
        />
      )}
    </Screen>
  );
}

interface FilterChipsProps {
  row: FilterRow;
  filters: Filters;
  onChange: (filters: Filters) => void;
}

function FilterChips({ row: { key, all, options }, filters, onChange }: FilterChipsProps) {
  const chosen = filters[key];
  const choose = (value: string) => onChange({ ...filters, [key]: value === chosen ? '' : value });
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.chips}>
      <Chip label={all} chosen={!options.some(({ value }) => value === chosen)} onPress={() => choose('')} />
      {options.map(({ value, label }) => (
        <Chip key={value} label={label} chosen={value === chosen} onPress={() => choose(value)} />
      ))}
    </ScrollView>
  );
}

interface ListProps {
  products: readonly Product[] | undefined;
  category: string;
  gone: string;
  onPress: (product: Product) => void;
  header: ReactElement;
  empty: ReactElement;
}

function Menu({ products, category, gone, onPress, header, empty, rest }: ListProps & { rest: string }) {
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
}

interface GridProps extends ListProps {
  place: string;
  isMine: boolean;
}

function Grid({ products, header, empty, ...card }: GridProps) {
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
}

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: WIDEST, alignSelf: 'center' },
  menuColumn: { maxWidth: 760 },
  header: { gap: space(2), paddingHorizontal: space(1.5), paddingBottom: space(2) },
  chips: { gap: space(2) },
  add: { width: '100%', maxWidth: 360, alignSelf: 'center', paddingHorizontal: space(4) },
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
  cart: {
    position: 'absolute',
    start: space(4),
    end: space(4),
    bottom: space(4),
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space(3),
    minHeight: 58,
    paddingHorizontal: space(5),
    borderRadius: radius.lg,
    backgroundColor: colors.primary,
    boxShadow: '0px 6px 20px rgba(34,24,18,0.3)',
  },
  pressed: { opacity: 0.9 },
  cartText: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.white },
});
