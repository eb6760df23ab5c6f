/** Changes and deletes stored products. */
import { supabase } from '@/foundation/backend/backend';
import { removeAvatar } from '@/media/photoUpload';
import { withColumns } from './productColumns';
import { getProduct, type Product, productPhotos } from './products';

export type ProductRow = Partial<Product> & { id: string };

const GONE = 'product not stored';
/** The change came too late: the product was deleted, such as on another device. */
export const isProductGone = (error: unknown): boolean => (error as Error | null)?.message === GONE;

export async function updateRow({ id, ...changes }: ProductRow): Promise<void> {
  if (!Object.keys(changes).length) return;
  const { data } = await supabase.from('products').update(changes).eq('id', id).select('id').throwOnError();
  // No row matches if the product was deleted in the meantime or belongs to somebody else.
  if (!data.length) throw new Error(GONE);
}

/** Changes only the given fields. Rejects when the product no longer exists. */
export const changeProduct = (row: ProductRow): Promise<void> => withColumns(({ known }) => updateRow(known(row)));

export async function deleteProduct(product: Product): Promise<void> {
  const { data } = await supabase.from('products').delete().eq('id', product.id).select('id').throwOnError();
  // An already deleted product counts as success.
  if (!data.length && (await getProduct(product.id))) throw new Error('product not deleted');
  for (const path of productPhotos(product)) removeAvatar(path);
}
