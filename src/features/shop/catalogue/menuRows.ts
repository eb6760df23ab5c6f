import type { Product } from '../products';

export type MenuRow = { key: string; heading: string } | { key: string; product: Product };

/** Lists sections and products in the order in which the seller created them, oldest first. */
export function menuRows(newestFirst: readonly Product[], rest: string): MenuRow[] {
  const sections = new Map<string, Product[]>();
  for (const product of [...newestFirst].reverse()) {
    const name = product.section?.trim() ?? '';
    const section = sections.get(name);
    if (section) section.push(product);
    else sections.set(name, [product]);
  }
  const others = sections.get('') ?? [];
  sections.delete('');
  const rowsOf = (products: Product[]) => products.map((product) => ({ key: product.id, product }));
  const rows: MenuRow[] = [...sections].flatMap(([heading, products]) => [
    { key: `h:${heading}`, heading },
    ...rowsOf(products),
  ]);
  if (rows.length && others.length) rows.push({ key: 'rest', heading: rest });
  return [...rows, ...rowsOf(others)];
}
