/** Longer answers are cut without a word. The same limit as `max_rows` in supabase/config.toml. */
const MOST_ROWS = 1000;

/** Reads a list of any length in pages. Its order must not change between them, and new rows belong at its end. */
export async function allRows<Row>(
  page: (from: number, to: number) => PromiseLike<{ data: readonly Row[] | null }>,
): Promise<Row[]> {
  const rows: Row[] = [];
  let length: number;
  do {
    length = rows.length;
    rows.push(...((await page(length, length + MOST_ROWS - 1)).data ?? []));
  } while (rows.length === length + MOST_ROWS);
  return rows;
}
