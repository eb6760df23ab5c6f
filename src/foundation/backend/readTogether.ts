const ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;

/** Batches reads of single rows that are requested at the same moment into one request. */
export function readTogether<Row>(key: keyof Row, load: (ids: string[]) => Promise<Row[]>) {
  let next: { ids: Set<string>; rows: Promise<Map<unknown, Row>> } | undefined;
  return async (given: string): Promise<Row | null> => {
    const id = given.toLowerCase();
    // Ids also come from other users' messages. One malformed id would make the whole batch fail.
    if (!ID.test(id)) return null;
    if (!next) {
      const ids = new Set<string>();
      const turn = new Promise((resolve) => setTimeout(resolve, 0));
      const rows = turn.then(async () => {
        next = undefined;
        return new Map((await load([...ids])).map((row): [unknown, Row] => [row[key], row]));
      });
      next = { ids, rows };
    }
    next.ids.add(id);
    return (await next.rows).get(id) ?? null;
  };
}
