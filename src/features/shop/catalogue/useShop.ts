import { useCallback } from 'react';
import { onActiveUid } from '@/foundation/stores/account';
import { type Loaded, useLoaded } from '@/foundation/timing/useLoaded';
import { businessInfo } from '../business';
import { loadProducts, type Product } from '../products';
import { type ShopProfile, shopProfile } from '../shops';

interface Shop {
  /** Empty for an ordinary shop; undefined until loaded. */
  category?: string;
  profile?: ShopProfile | null;
  products?: Product[];
}

/** Cache of the shops that were opened since the app started. */
const seen = new Map<string, Shop>();
onActiveUid(() => seen.clear());

function usePart<Key extends keyof Shop>(
  owner: string,
  key: Key,
  read: (owner: string) => Promise<NonNullable<Shop[Key]> | null>,
): Loaded<Shop[Key]> {
  const ask = useCallback(async () => {
    const value = (await read(owner)) as Shop[Key];
    seen.set(owner, { ...seen.get(owner), [key]: value });
    return value;
  }, [owner, key, read]);
  return useLoaded(ask, seen.get(owner)?.[key]);
}

const readCategory = async (owner: string): Promise<string> => (await businessInfo(owner))?.category ?? '';

/** Data of one shop for the catalogue. Reloads whenever the screen gets focus. */
export function useShop(owner: string) {
  const trade = usePart(owner, 'category', readCategory);
  const { value: profile, load: loadProfile } = usePart(owner, 'profile', shopProfile);
  const products = usePart(owner, 'products', loadProducts);
  const { load: loadTrade } = trade;
  const { load: loadAll } = products;
  const retry = useCallback(() => {
    loadTrade();
    loadProfile();
    loadAll();
  }, [loadTrade, loadProfile, loadAll]);
  return {
    profile: profile ?? null,
    /** Customers see neither products nor profile of a shop that is switched off. */
    isOff: profile === null,
    category: trade.value ?? '',
    /** Undefined until the category has loaded too, because the category decides on the layout. */
    products: trade.value === undefined && !trade.failed ? undefined : products.value,
    failed: products.failed && !products.value,
    retry,
  };
}
