/** Everything that the app stores in this browser, decrypted where the app can do so. */
import { secureItems } from '@/platform/secureItems';

const ask = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

async function textOf(value: unknown): Promise<string> {
  if (value instanceof Blob) return new TextDecoder('latin1').decode(await value.arrayBuffer());
  if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) return new TextDecoder('latin1').decode(value);
  if (typeof value !== 'object' || value === null) return String(value);
  const parts = await Promise.all(Object.entries(value).map(async ([name, part]) => `${name}: ${await textOf(part)}`));
  return parts.join('\n');
}

async function* filesIn(folder: FileSystemDirectoryHandle, path = 'file'): AsyncGenerator<[string, File]> {
  for await (const [name, entry] of folder as unknown as AsyncIterable<[string, FileSystemHandle]>) {
    if (entry.kind === 'file') yield [`${path}/${name}`, await (entry as FileSystemFileHandle).getFile()];
    else yield* filesIn(entry as FileSystemDirectoryHandle, `${path}/${name}`);
  }
}

/** Storage entries, each with its place: "table name" of a database, "file/name", "local name" or "cache address". */
export async function leftovers(): Promise<[place: string, text: string][]> {
  await secureItems.open();
  const found: [string, string][] = [];
  for (const { name } of await indexedDB.databases()) {
    const database = await ask(indexedDB.open(name!));
    for (const store of database.objectStoreNames) {
      const rows = database.transaction(store).objectStore(store);
      const [keys, values] = await Promise.all([ask(rows.getAllKeys()), ask(rows.getAll())]);
      for (const [i, key] of keys.entries()) {
        const text = name === 'ruzuvavi.items' ? secureItems.get(String(key)) : await textOf(values[i]);
        found.push([`${name!.replace('ruzuvavi.', '')} ${key}`, text ?? '']);
      }
    }
    database.close();
  }
  for await (const [path, file] of filesIn(await navigator.storage.getDirectory()))
    found.push([path, await textOf(file)]);
  for (const [name, text] of Object.entries(localStorage)) found.push([`local ${name}`, text]);
  for (const name of await caches.keys()) {
    for (const request of await (await caches.open(name)).keys()) found.push([`cache ${request.url}`, '']);
  }
  return found;
}
