/** Writes a seller's products together with their photos. */
import { supabase } from '@/foundation/backend/backend';
import { isOfflineError } from '@/foundation/errors';
import { cutText } from '@/foundation/text/cutText';
import { removeAvatar, uploadAvatar } from '@/media/photoUpload';
import { prepareProductPhoto } from '@/media/prepare';
import type { PriceUnit } from './labels';
import { withColumns } from './productColumns';
import { type ProductRow, updateRow } from './productRows';
import { getProduct, type Product, type ProductOptionGroup, productPhotos } from './products';

export const MAX_PRODUCT_PHOTOS = 8;
const LONGEST_PLACE = 120;
const LONGEST_SECTION = 40;

export interface Pick {
  uri: string;
  width?: number;
  height?: number;
}
/** A photo that is stored already, or a new one. */
export type PhotoSlot = { path: string } | { pick: Pick };

export interface ProductForm {
  /** One for as long as the form is open, from `newId` for a new product: saved again after a lost answer it is there once. */
  id: string;
  name: string;
  description: string;
  price: number | null;
  hidden: boolean;
  slots: readonly PhotoSlot[];
  /** The product as it was loaded; none for a new one. */
  old: Product | null;
  priceUnit: PriceUnit | null;
  location: string;
  section: string;
  duration: number | null;
  options: ProductOptionGroup[];
  attrs: Record<string, string>;
  soldOut: boolean;
}

/** Photos that a request may have brought to the backend although its answer was lost: the next try names them again. */
const stored = new WeakMap<Pick, string>();

/** Adds what it uploads to `uploads`. */
async function store(owner: string, slots: readonly PhotoSlot[], uploads: Map<Pick, string>): Promise<string[]> {
  const paths: string[] = [];
  for (const slot of slots) {
    let path = 'path' in slot ? slot.path : stored.get(slot.pick);
    if (!path && 'pick' in slot) {
      const photo = await prepareProductPhoto({ kind: 'image', ...slot.pick });
      path = await uploadAvatar('b', owner, photo.uri);
      uploads.set(slot.pick, path);
    }
    paths.push(path!);
  }
  return paths;
}

async function insert(row: ProductRow): Promise<void> {
  try {
    await supabase.from('products').insert(row).throwOnError();
  } catch (error) {
    if ((error as { code?: string }).code !== '23505') throw error;
    // An earlier try did arrive.
    await updateRow(row);
  }
}

/** Undefined when nobody knows. */
async function hasArrived(id: string, photos: readonly string[]): Promise<boolean | undefined> {
  const row = await getProduct(id).catch(() => undefined);
  return row === undefined ? undefined : !!row && productPhotos(row).join() === photos.join();
}

const rowOf = (form: ProductForm, photos: string[]): ProductRow => ({
  id: form.id,
  name: form.name.trim(),
  price: form.price,
  description: form.description.trim(),
  hidden: form.hidden,
  photo_path: photos[0] ?? null,
  photos,
  price_unit: form.price === null ? null : form.priceUnit,
  location: cutText(form.location.trim(), LONGEST_PLACE) || null,
  section: cutText(form.section.trim(), LONGEST_SECTION) || null,
  duration: form.duration,
  options: form.options,
  attrs: form.attrs,
  sold_out: form.soldOut,
});

/** `owner` is the user. When it fails the product is as it was, and none of its new photos stays behind. */
export async function saveProduct(owner: string, form: ProductForm): Promise<void> {
  const uploads = new Map<Pick, string>();
  const photos = await withColumns(async ({ known, hasPhotos }) => {
    let paths: string[] | undefined;
    try {
      paths = await store(owner, form.slots.slice(0, hasPhotos ? MAX_PRODUCT_PHOTOS : 1), uploads);
      await (form.old ? updateRow : insert)(known(rowOf(form, paths)));
      return paths;
    } catch (error) {
      // Only what was sent can have arrived, and only new photos tell one try from the other.
      const isUnclear = paths && uploads.size > 0 && isOfflineError(error);
      const arrived = isUnclear ? await hasArrived(form.id, paths!) : false;
      if (arrived) return paths!;
      for (const [pick, path] of uploads) {
        if (arrived === undefined) stored.set(pick, path);
        else removeAvatar(path);
      }
      uploads.clear();
      throw error;
    }
  });
  if (form.old) for (const path of productPhotos(form.old)) if (!photos.includes(path)) removeAvatar(path);
}
