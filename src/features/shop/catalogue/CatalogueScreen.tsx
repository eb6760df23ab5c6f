/** The products of one shop. Customers order here, and the owner opens products to edit them. */
import { router, useNavigation } from 'expo-router';
import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { useAttempt } from '@/foundation/timing/useAttempt';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Chip } from '@/foundation/ui/Chip';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Button, IconButton, Screen, TopBar } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { colors, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isUnknownBlocked } from '@/messaging/chatService';
import { useSession } from '@/session/SessionProvider';
import { placeLine } from '../labels';
import { getProduct, type Product } from '../products';
import { CartBar } from './CartBar';
import { type Choices, cartKey, chosenValues, goneLines, lacksChoice } from './cart';
import { type FilterRow, type Filters, filtered, filterRows } from './filters';
import { addToCart, orderDraft } from './orderDrafts';
import { askAbout } from './ordering';
import { Grid, Menu, WIDEST } from './ProductLists';
import { ProductSheet } from './ProductSheet';
import { ShopBar } from './ShopBar';
import { shopLook } from './shopLook';
import { useShop } from './useShop';

interface CatalogueScreenProps {
  owner: string;
  /** The shop's name. */
  name?: string;
  /** Id of a product to open at once. */
  p?: string;
}

const addProduct = () => router.push('/business/product');
const editProduct = ({ id, name }: Product) => router.push({ pathname: '/business/product', params: { id, name } });

export function CatalogueScreen({ owner, name, p }: CatalogueScreenProps) {
  const { t, lang } = useI18n();
  const myId = useSession().user?.id;
  const isMine = owner === myId;
  const { profile, isOff, category, products, failed, retry } = useShop(owner);
  const isClosed = isOff && !isMine;
  const look = useMemo(() => shopLook(category, t, lang), [category, t, lang]);
  const place = profile ? placeLine(profile) : '';

  const [open, setOpen] = useState<Product | null>(null);
  const [filters, setFilters] = useState<Filters>({});
  const asking = useAttempt(t);
  const navigation = useNavigation();

  const linked = useRef(false);
  useEffect(() => {
    const product =
      !linked.current && !isClosed && p ? products?.find(({ id, hidden }) => id === p && !hidden) : undefined;
    if (!product) return;
    linked.current = true;
    setOpen(product);
  }, [p, products, isClosed]);

  const { value: isMissing } = useLoaded(useCallback(async () => !!p && !(await getProduct(p)), [p]));
  // Without its profile, the whole shop may be unavailable.
  const isLinkGone = !!isMissing && !!profile;
  const tellGone = useEffectEvent(() => {
    // The cache may still have had the product.
    setOpen((shown) => (shown?.id === p ? null : shown));
    showAlert('', look.linkGone);
  });
  useEffect(() => {
    if (isLinkGone) tellGone();
  }, [isLinkGone]);

  const rows = useMemo(
    () => (products && !isMine && !look.isMenu ? filterRows(products, category, lang) : []),
    [products, isMine, look, category, lang],
  );
  const shown = useMemo(
    () => products && filtered(products, category, rows, filters),
    [products, category, rows, filters],
  );
  const press = useCallback((product: Product) => (isMine ? editProduct(product) : setOpen(product)), [isMine]);

  const add = (product: Product, choices: Choices) => {
    // Replaces what the customer had chosen before the shop added an option.
    for (const line of goneLines(new Map(orderDraft(owner).cart), [product])) {
      const isCompleted = lacksChoice(line) && chosenValues(line).every((value) => choices.includes(value));
      if (isCompleted) addToCart(owner, line.key, -line.qty);
    }
    addToCart(owner, cartKey(product, choices), 1);
    setOpen(null);
  };
  const ask = (product: Product, isEnquiry: boolean) =>
    asking.run(
      async () => {
        if (!myId) return;
        const words = (isEnquiry && look.enquiry) || { emoji: '🛍️', question: t.productAskText };
        const conv = await askAbout(myId, product, lang, words);
        setOpen(null);
        // The user may have left this screen while the question was being sent.
        if (navigation.isFocused()) router.push(`/chat/${conv}`);
      },
      (error) => isUnknownBlocked(error) && t.unknownBlockedYou,
    );
  const header = useMemo(
    () => (
      <View style={styles.header}>
        {!isMine && profile && <ShopBar shop={profile} />}
        {rows.map((row) => (
          <FilterChips key={row.key} row={row} filters={filters} onChange={setFilters} />
        ))}
      </View>
    ),
    [isMine, profile, rows, filters],
  );
  const empty = useMemo(
    () =>
      products ? (
        <View>
          <EmptyState icon="store" text={isMine ? look.emptyMine : look.empty} />
          {isMine && (
            <View style={styles.add}>
              <Button icon="plus" label={look.add} onPress={addProduct} />
            </View>
          )}
        </View>
      ) : (
        <WaitingScreen failed={failed} retry={retry} />
      ),
    [products, isMine, look, failed, retry],
  );
  if (isClosed)
    return (
      <Screen>
        <TopBar title={look.title} />
        <EmptyState icon="store" text={t.shopUnavailable} />
      </Screen>
    );
  const shared = { category, gone: look.gone, onPress: press, header, empty };
  return (
    <Screen>
      <View style={[styles.column, look.isMenu && styles.menuColumn]}>
        <TopBar title={isMine || !name ? look.title : `${look.title} · ${name}`}>
          {isMine && <IconButton icon="plus" label={look.add} onPress={addProduct} color={colors.primary} />}
        </TopBar>
        {look.isMenu ? (
          <Menu {...shared} products={products} rest={look.rest} />
        ) : (
          <Grid {...shared} products={shown} place={place} isMine={isMine} />
        )}
        {!isMine && products && <CartBar {...{ owner, products, look }} reload={retry} />}
      </View>
      {open && (
        <ProductSheet
          key={open.id}
          product={open}
          category={category}
          look={look}
          place={place}
          hasProfile={!!profile}
          isMine={isMine}
          asking={asking.busy}
          onAsk={(isEnquiry) => ask(open, isEnquiry)}
          onAdd={(choices) => add(open, choices)}
          onClose={() => setOpen(null)}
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
      <Chip toggles label={all} chosen={!options.some(({ value }) => value === chosen)} onPress={() => choose('')} />
      {options.map(({ value, label }) => (
        <Chip toggles key={value} label={label} chosen={value === chosen} onPress={() => choose(value)} />
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: WIDEST, alignSelf: 'center' },
  menuColumn: { maxWidth: 760 },
  header: { gap: space(2), paddingHorizontal: space(1.5), paddingBottom: space(2) },
  chips: { gap: 6 },
  add: { width: '100%', maxWidth: 360, alignSelf: 'center', paddingHorizontal: space(4) },
});
