/** Maximum number of ids per request: they are part of the URL, whose length is limited. */
const CHUNK = 100;

export async function inChunks<T>(ids: readonly string[], read: (chunk: string[]) => Promise<T[]>): Promise<T[]> {
  const distinct = [...new Set(ids)];
  const reads: Promise<T[]>[] = [];
  for (let from = 0; from < distinct.length; from += CHUNK) reads.push(read(distinct.slice(from, from + CHUNK)));
  return (await Promise.all(reads)).flat();
}
