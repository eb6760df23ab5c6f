/** An address holds no more ids than this. */
const CHUNK = 100;

export async function inChunks<T>(ids: readonly string[], read: (chunk: string[]) => Promise<T[]>): Promise<T[]> {
  const distinct = [...new Set(ids)];
  const reads: Promise<T[]>[] = [];
  for (let from = 0; from < distinct.length; from += CHUNK) reads.push(read(distinct.slice(from, from + CHUNK)));
  return (await Promise.all(reads)).flat();
}
