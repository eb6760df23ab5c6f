/** Stores translations and transcripts on this phone for each account, so that none is computed twice. */
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { readPref, removePref, writePref } from '@/foundation/stores/prefs';
import { onMessagesGone } from '@/messaging/searchIndex';

type Kind = 'transcripts' | 'translations';
type Results = Record<Kind, Map<string, string>>;

const MOST_KEPT = 300;

let held: Results | null = null;
onActiveUid(() => {
  held = null;
});

const prefOf = (kind: Kind, uid: string) => `${kind}.${uid}`;

function stored(kind: Kind): Map<string, string> {
  const uid = activeUid();
  // Earlier versions stored the results of all accounts under one key. Clear it.
  if (readPref(kind, '')) writePref(kind, '');
  try {
    const value: unknown = JSON.parse((uid && readPref(prefOf(kind, uid), '')) || '{}');
    return new Map(Object.entries(value as object).filter(([, text]) => typeof text === 'string'));
  } catch {
    return new Map();
  }
}

function results(): Results {
  held ??= { transcripts: stored('transcripts'), translations: stored('translations') };
  return held;
}

/** An empty string means that there is nothing to translate. */
export const savedResult = (kind: Kind, key: string): string | undefined => results()[kind].get(key);

/** `uid` is the account that requested the result. The result is dropped if another account is active by now. */
export function saveResult(kind: Kind, uid: string | null, key: string, text: string): void {
  if (!uid || uid !== activeUid() || isGone(key)) return;
  const all = results()[kind];
  all.set(key, text);
  for (const oldest of all.keys()) {
    if (all.size <= MOST_KEPT) break;
    all.delete(oldest);
  }
  write(kind, uid);
}

const write = (kind: Kind, uid: string) =>
  writePref(prefOf(kind, uid), JSON.stringify(Object.fromEntries(results()[kind])));

/** Ids of deleted messages, so that a translation that is still running isn't stored afterwards. */
const gone = new Set<string>();
/** Each key contains the id of its message. */
const isGone = (key: string): boolean => key.split(':').some((part) => gone.has(part));

onMessagesGone((ids) => {
  const uid = activeUid();
  if (!uid) return;
  for (const id of ids) gone.add(id);
  for (const kind of ['transcripts', 'translations'] as const) {
    const all = results()[kind];
    const keys = [...all.keys()].filter(isGone);
    for (const key of keys) all.delete(key);
    if (keys.length) write(kind, uid);
  }
});

/** Sign-out clears the results, because they contain message texts. */
export function forgetResults(uid: string | null): void {
  held = null;
  if (!uid) return;
  removePref(prefOf('transcripts', uid));
  removePref(prefOf('translations', uid));
}
