/** Changes and deletes products that are stored already. */
import { supabase } from '@/foundation/backend/backend';
import { removeAvatar } from '@/media/photoUpload';
import { withColumns } from './productColumns';
import { getProduct, type Product, productPhotos } from './products';

export type ProductRow = Partial<Product> & { id: string };

export async function updateRow({ id, ...changes }: ProductRow): Promise<void> {
  const { data } = await supabase.from('products').update(changes).eq('id', id).select('id').throwOnError();
  // Deleted meanwhile, or not the user's.
  if (!data.length) throw new Error('product not stored');
}

/** The other fields stay. Rejects when there is no such product any more. */
export const changeProduct = (row: ProductRow): Promise<void> => withColumns(({ known }) => updateRow(known(row)));

export async function deleteProduct(product: Product): Promise<void> {
  const { data } = await supabase.from('products').delete().eq('id', product.id).select('id').throwOnError();
  // One that is gone already is what was wanted.
  if (!data.length && (await getProduct(product.id))) throw new Error('product not deleted');
  for (const path of productPhotos(product)) removeAvatar(path);
}
