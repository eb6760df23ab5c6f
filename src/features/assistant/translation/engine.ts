/** Translation and transcription on the device, through the companion module. No text is sent to the backend. */
import { speechTag } from '@/features/calls';
import { showAlert } from '@/foundation/alerts';
import { withTimeout } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { activeUid } from '@/foundation/stores/account';
import type { Dictionary } from '@/i18n/en';
import { dataSaverOn, isOnWifi } from '@/media/dataMode';
import { savedResult, saveResult } from './results';
import { block, isBlocked, isStillDownloading, missingPack, unsupported } from './translatorPacks';

const RETRY_MS = 30_000;
const PACK_WAIT_MS = 2000;
const TIMEOUT_MS = 12_000;

/** Errors of the companion module carry their name in `code`, or in `message` when there is no code. */
function errorDetails(error: unknown): { text: string; message: string } {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return { text: String(code || message || ''), message: String(message ?? '') };
}

/** The module returns "SAME" for a text that is already in the target language. */
const emptyIfSame = (answer: string): string => (answer === 'SAME' ? '' : answer);

const keyOf = (lang: string, key: string) => `${lang}:${key}`;

export const savedTranslation = (key: string, lang: string): string | undefined =>
  savedResult('translations', keyOf(lang, key));

/**
 * Translates on the user's request and shows an alert when there is no translation. Resolves to "" when the
 * text is already in the language, and to null after a failure. `key` must change with the text.
 */
export async function translate(key: string, text: string, lang: string, t: Dictionary): Promise<string | null> {
  const known = savedTranslation(key, lang);
  if (known !== undefined) return known;
  const uid = activeUid();
  try {
    const made = emptyIfSame(await RuzuCall.translate(text, lang, dataSaverOn() && !isOnWifi()));
    saveResult('translations', uid, keyOf(lang, key), made);
    if (!made) showAlert('', t.alreadyInLanguage);
    return made;
  } catch (error) {
    const { text: why } = errorDetails(error);
    if (why.includes('UNSUPPORTED')) showAlert('', t.translateUnsupported);
    else if (why.includes('DOWNLOAD')) showAlert('', t.translateDownloadFailed);
    else showAlert('', why.includes('LANGUAGE') ? t.translateLanguage : t.translateFailed);
    return null;
  }
}

const isHopeless = (key: string, lang: string) => unsupported.has(lang) || isBlocked(keyOf(lang, key));

let last: Promise<unknown> = Promise.resolve();

/**
 * Queued, and without alerts. Resolves to "" when there is nothing to translate, and to null when a later try may work.
 */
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
  // An earlier call in the queue may have translated the same text.
  const known = savedTranslation(key, lang);
  if (known !== undefined) return known;
  if (isHopeless(key, lang)) return null;
  const place = keyOf(lang, key);
  const keep = (made: string) => {
    saveResult('translations', uid, place, made);
    return made;
  };
  if (await isStillDownloading(lang, PACK_WAIT_MS)) {
    block(place, RETRY_MS);
    return null;
  }
  try {
    return keep(emptyIfSame(await withTimeout(RuzuCall.translate(text, lang, true), TIMEOUT_MS)));
  } catch (error) {
    const { text: why, message } = errorDetails(error);
    if (why.includes('NEEDS_DOWNLOAD') || message.startsWith('E_NEEDS_DOWNLOAD:')) {
      missingPack.set(message.split(':')[1]?.trim() || 'und');
      block(place);
      return null;
    }
    if (!why.includes('LANGUAGE')) {
      block(place, RETRY_MS);
      return null;
    }
    if (!message.includes('target')) return keep('');
    unsupported.add(lang);
    return '';
  }
}

/** Text of a voice message. Resolves to null after a failure, which has already shown an alert. */
export async function transcribe(key: string, file: string, lang: string, t: Dictionary): Promise<string | null> {
  const known = savedResult('transcripts', key);
  if (known !== undefined) return known;
  const uid = activeUid();
  try {
    const heard = (await RuzuCall.transcribe(file, speechTag(lang))).trim() || t.transcriptEmpty;
    saveResult('transcripts', uid, key, heard);
    return heard;
  } catch (error) {
    const { text: why } = errorDetails(error);
    if (why.includes('UNSUPPORTED')) showAlert('', t.transcribeUnsupported);
    else showAlert('', why.includes('LANGUAGE') ? t.transcribeLanguage : t.transcribeFailed);
    return null;
  }
}
