/** Keeps translations and transcripts on this phone, so that none is made twice. Each account has its own. */
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { readPref, removePref, writePref } from '@/foundation/stores/prefs';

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
  // Earlier versions kept those of all accounts together.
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

/** An empty translation says that there is nothing to translate. */
export const savedResult = (kind: Kind, key: string): string | undefined => results()[kind].get(key);

/** `uid`: for whom it was made. Nobody else, and no visitor, keeps it. */
export function saveResult(kind: Kind, uid: string | null, key: string, text: string): void {
  if (!uid || uid !== activeUid()) return;
  const all = results()[kind];
  all.set(key, text);
  for (const oldest of all.keys()) {
    if (all.size <= MOST_KEPT) break;
    all.delete(oldest);
  }
  writePref(prefOf(kind, uid), JSON.stringify(Object.fromEntries(all)));
}

/** They hold the words of messages, which leave the phone with the account. */
export function forgetResults(uid: string | null): void {
  held = null;
  if (!uid) return;
  removePref(prefOf('transcripts', uid));
  removePref(prefOf('translations', uid));
}
