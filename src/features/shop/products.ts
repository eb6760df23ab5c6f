/**
 * Products of shops. Lists include hidden and sold-out products; the backend returns hidden ones only to their owner.
 */
import { allRows } from '@/foundation/backend/allRows';
import { supabase } from '@/foundation/backend/backend';
import type { IsoTime } from '@/messaging/types';
import type { PriceUnit } from './labels';
import { withColumns } from './productColumns';

export interface ProductOptionGroup {
  name: string;
  values: string[];
}

export interface Product {
  id: string;
  owner: string;
  name: string;
  /** Whole FCFA. Null: the shop shows no price. */
  price: number | null;
  description: string;
  /** Cover photo. */
  photo_path: string | null;
  hidden: boolean;
  created_at: IsoTime;
  photos: string[];
  price_unit: PriceUnit | null;
  location: string | null;
  /** The section of the menu in which a dish is listed. */
  section: string | null;
  /** Duration of a service in minutes. */
  duration: number | null;
  options: ProductOptionGroup[];
  /** Details that depend on the shop's category, by field key. */
  attrs: Record<string, string>;
  sold_out: boolean;
}

/** Defaults for rows from a backend that lacks some columns. */
const NOTHING: Partial<Product> = {
  photos: [],
  price_unit: null,
  location: null,
  section: null,
  duration: null,
  options: [],
  attrs: {},
  sold_out: false,
};
const whole = (row: Partial<Product>) => ({ ...NOTHING, ...row }) as Product;

/** Newest first. */
export const loadProducts = (owner: string): Promise<Product[]> =>
  withColumns(async ({ list }) => {
    const rows = await allRows((from, to) =>
      supabase
        .from('products')
        .select(list)
        .eq('owner', owner)
        .order('created_at')
        .order('id', { ascending: false })
        .range(from, to)
        .overrideTypes<Partial<Product>[], { merge: false }>()
        .throwOnError(),
    );
    return rows.reverse().map(whole);
  });

export async function countProducts(owner: string, onlyVisible = false): Promise<number> {
  const products = supabase.from('products').select('id', { head: true, count: 'exact' }).eq('owner', owner);
  const { count } = await (onlyVisible ? products.eq('hidden', false) : products).throwOnError();
  return count ?? 0;
}

/** Null when the product does not exist or this user may not see it. */
export const getProduct = (id: string): Promise<Product | null> =>
  withColumns(async ({ list }) => {
    const { data } = await supabase
      .from('products')
      .select(list)
      .eq('id', id)
      .maybeSingle<Partial<Product>>()
      .throwOnError();
    return data && whole(data);
  });

/** Storage paths of the photos, cover first. */
export const productPhotos = ({ photos, photo_path }: Pick<Product, 'photos' | 'photo_path'>): string[] =>
  photos.length ? photos : photo_path ? [photo_path] : [];
