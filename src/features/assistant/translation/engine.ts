/** Translates and writes down on the phone itself, through the companion module: nothing of it goes to the backend. */
import { speechTag } from '@/features/calls';
import { showAlert } from '@/foundation/alerts';
import { withTimeout } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { activeUid } from '@/foundation/stores/account';
import type { Dictionary } from '@/i18n/en';
import { dataSaverOn, isOnWifi } from '@/media/dataMode';
import { block, isBlocked, isStillDownloading, missingPack, unsupported } from './packs';
import { savedResult, saveResult } from './results';

const AGAIN_MS = 30_000;
const PACK_MS = 2000;
const ANSWER_MS = 12_000;

/** The module names what went wrong in the code of its errors, or else in their message. */
function told(error: unknown): { text: string; message: string } {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return { text: String(code || message || ''), message: String(message ?? '') };
}

/** What the module gives for a text that is in that language already. */
const changed = (answer: string): string => (answer === 'SAME' ? '' : answer);

const keyOf = (lang: string, key: string) => `${lang}:${key}`;

export const savedTranslation = (key: string, lang: string): string | undefined =>
  savedResult('translations', keyOf(lang, key));

/**
 * The user asked for it, and is told why there is none. Empty: the text is in that language already; null: it failed. `key`
 * names the message as it is now.
 */
export async function translate(key: string, text: string, lang: string, t: Dictionary): Promise<string | null> {
  const known = savedTranslation(key, lang);
  if (known !== undefined) return known;
  const uid = activeUid();
  try {
    const made = changed(await RuzuCall.translate(text, lang, dataSaverOn() && !isOnWifi()));
    saveResult('translations', uid, keyOf(lang, key), made);
    if (!made) showAlert('', t.alreadyInLanguage);
    return made;
  } catch (error) {
    const { text: why } = told(error);
    if (why.includes('UNSUPPORTED')) showAlert('', t.translateUnsupported);
    else if (why.includes('DOWNLOAD')) showAlert('', t.translateDownloadFailed);
    else showAlert('', why.includes('LANGUAGE') ? t.translateLanguage : t.translateFailed);
    return null;
  }
}

const isHopeless = (key: string, lang: string) => unsupported.has(lang) || isBlocked(keyOf(lang, key));

let last: Promise<unknown> = Promise.resolve();

/** One after the other, and never with an alert. Empty: there is nothing to translate; null: it can't be done now. */
export async function autoTranslate(key: string, text: string, lang: string): Promise<string | null> {
  const known = savedTranslation(key, lang);
  if (known !== undefined) return known;
  if (isHopeless(key, lang)) return null;
  const uid = activeUid();
  const job = last.then(() => translateNow(uid, key, text, lang));
  last = job;
  return job;
}

/** Never rejects. */
async function translateNow(uid: string | null, key: string, text: string, lang: string): Promise<string | null> {
  if (!uid || activeUid() !== uid) return null;
  // A call before this one may have been for the same text.
  const known = savedTranslation(key, lang);
  if (known !== undefined) return known;
  if (isHopeless(key, lang)) return null;
  const place = keyOf(lang, key);
  const keep = (made: string) => {
    saveResult('translations', uid, place, made);
    return made;
  };
  if (await isStillDownloading(lang, PACK_MS)) {
    block(place, AGAIN_MS);
    return null;
  }
  try {
    return keep(changed(await withTimeout(RuzuCall.translate(text, lang, true), ANSWER_MS)));
  } catch (error) {
    const { text: why, message } = told(error);
    if (why.includes('NEEDS_DOWNLOAD') || message.startsWith('E_NEEDS_DOWNLOAD:')) {
      missingPack.set(message.split(':')[1]?.trim() || 'und');
      block(place);
      return null;
    }
    if (!why.includes('LANGUAGE')) {
      block(place, AGAIN_MS);
      return null;
    }
    if (!message.includes('target')) return keep('');
    unsupported.add(lang);
    return '';
  }
}

/** The words of a voice note. Null after a failure, of which the user was told. */
export async function transcribe(id: string, file: string, lang: string, t: Dictionary): Promise<string | null> {
  const known = savedResult('transcripts', id);
  if (known !== undefined) return known;
  const uid = activeUid();
  try {
    const heard = (await RuzuCall.transcribe(file, speechTag(lang))).trim() || t.transcriptEmpty;
    saveResult('transcripts', uid, id, heard);
    return heard;
  } catch (error) {
    const { text: why } = told(error);
    if (why.includes('UNSUPPORTED')) showAlert('', t.transcribeUnsupported);
    else showAlert('', why.includes('LANGUAGE') ? t.transcribeLanguage : t.transcribeFailed);
    return null;
  }
}
