/**
 * All requests to the GIF search and to its picture hosts. Searches go
 * through the backend, which does not reveal who is searching.
 */
import { supabase } from '@/foundation/backend/backend';
import { newId } from '@/foundation/text/ids';
import { dataSaverOn } from '@/media/dataMode';
import type { MediaItem } from '@/media/pick';
import { files } from '@/platform/files';
import { allowedGifUrl, type GifItem, type GifPage, pageOf, searchText } from './gifRules';

export type GifProblem = 'off' | 'limit' | 'failed';

/** Whether the backend offers GIFs; null until known. */
let configured: boolean | null = null;
let provider = 'GIPHY';
let probing: Promise<boolean | null> | undefined;

const NAMES = new Map<unknown, string>([
  ['tenor', 'Tenor'],
  ['klipy', 'KLIPY'],
]);

async function probe(): Promise<boolean | null> {
  const { data, error } = await supabase.functions.invoke('ruzu-gif', { body: { action: 'ping' } });
  if (error) return null;
  configured = data?.configured === true;
  provider = NAMES.get(data?.provider) ?? 'GIPHY';
  return configured;
}

/** Whether GIFs can be searched at all; null if the request failed. */
export async function gifConfigured(): Promise<boolean | null> {
  if (configured !== null) return configured;
  probing ??= probe()
    .catch(() => null)
    .finally(() => {
      probing = undefined;
    });
  return probing;
}

/** Name of the GIF provider, which requires that the app shows it. */
export const gifProvider = (): string => provider;

const refuse = (problem: GifProblem) => new Error(problem);

async function whyRefused(error: { context?: unknown }): Promise<GifProblem> {
  try {
    const answer = (await (error.context as Response).json()) as { error?: unknown };
    return answer.error === 'limit' ? 'limit' : 'failed';
  } catch {
    return 'failed';
  }
}

/** An empty `query` loads trending GIFs. Rejects with a `GifProblem` as the error message. */
export async function fetchGifs(query: string, offset: number, lang: string): Promise<GifPage> {
  const q = searchText(query);
  const body = { ...(q ? { action: 'search', q } : { action: 'trending' }), offset, lang, small: dataSaverOn() };
  const { data, error } = await supabase.functions.invoke('ruzu-gif', { body });
  if (error) throw refuse(await whyRefused(error));
  configured = data?.configured !== false;
  if (!configured) throw refuse('off');
  return pageOf({ ...data });
}

const LARGEST_GIF = 8_388_608;

/** Downloads the full animation to a file that is ready to send. */
export async function downloadGif({ url, width, height }: GifItem): Promise<MediaItem> {
  if (!allowedGifUrl(url)) throw refuse('failed');
  const uri = files.join(files.cacheFolder, 'sticker-tmp', `gif-${newId()}.gif`);
  try {
    const { status, size } = await files.download(url, uri);
    if (status < 200 || status > 299 || size === 0 || size > LARGEST_GIF) throw refuse('failed');
    return { kind: 'image', uri, width, height, gif: true };
  } catch (error) {
    await files.remove(uri).catch(() => {});
    throw error;
  }
}
