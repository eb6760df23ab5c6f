import type { Product } from '../products';

export type MenuRow = { key: string; heading: string } | { key: string; product: Product };

/** A menu stands in the order in which it was written: the oldest section and the oldest dish first. */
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
