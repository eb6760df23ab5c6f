/** Remembers which files the backend no longer has, so that they aren't requested again each time they would be shown. */
import { lateWriter, readRecord } from './storedRecord';

/** When each file was found missing, by bucket and path. */
type GoneList = Readonly<Record<string, number>>;

const GONE_TTL_MS = 7 * 24 * 3_600_000;
const GONE_MAX_ENTRIES = 3000;

const counts = (at: unknown, now: number) => typeof at === 'number' && now - at < GONE_TTL_MS;

const isKnownGone = (list: GoneList, key: string, now: number): boolean => counts(list[key], now);

function rememberGone(list: GoneList, key: string, now: number): GoneList {
  const entries = Object.entries({ ...list, [key]: now }).filter(([, at]) => counts(at, now));
  return Object.fromEntries(entries.sort(([, a], [, b]) => b - a).slice(0, GONE_MAX_ENTRIES));
}

const STORED = 'ruzuvavi.gonemedia.v1';

let gone: GoneList = {};
const loaded = readRecord<number>(STORED).then((stored) => {
  gone = { ...stored, ...gone };
});
const saveSoon = lateWriter(STORED, () => gone);

const keyOf = (bucket: string, path: string) => `${bucket}/${path}`;

export async function isGone(bucket: string, path: string): Promise<boolean> {
  await loaded;
  return isKnownGone(gone, keyOf(bucket, path), Date.now());
}

export function noteGone(bucket: string, path: string): void {
  gone = rememberGone(gone, keyOf(bucket, path), Date.now());
  saveSoon();
}
