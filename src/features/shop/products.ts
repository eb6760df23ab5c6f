/** What shops offer. Hidden and sold-out products come with the others; the backend shows hidden ones to their owner alone. */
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
  /** Whole FCFA; null: none is shown. */
  price: number | null;
  description: string;
  /** The cover. */
  photo_path: string | null;
  hidden: boolean;
  created_at: IsoTime;
  photos: string[];
  price_unit: PriceUnit | null;
  location: string | null;
  /** The section of the menu in which a dish is listed. */
  section: string | null;
  /** Minutes that a service takes. */
  duration: number | null;
  options: ProductOptionGroup[];
  /** Details of the shop's trade, by the keys of its fields. */
  attrs: Record<string, string>;
  sold_out: boolean;
}

/** For rows of a backend that lacks some of the columns. */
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
    const { data } = await supabase
      .from('products')
      .select(list)
      .eq('owner', owner)
      .order('created_at', { ascending: false })
      .order('id')
      .overrideTypes<Partial<Product>[], { merge: false }>()
      .throwOnError();
    return data.map(whole);
  });

/** Null: there is none that this user may see. */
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

/** The cover comes first. */
export const productPhotos = ({ photos, photo_path }: Pick<Product, 'photos' | 'photo_path'>): string[] =>
  photos.length ? photos : photo_path ? [photo_path] : [];
