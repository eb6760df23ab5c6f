/**
 * Translates on the phone itself. The package downloads missing languages without asking, 30 MB for each, and can't tell
 * which ones exist. So it is only used when nothing is missing, or when the user wants the download.
 */
import type { TranslationTaskRequest } from 'expo-translate-text';
import { withTimeout } from '@/foundation/errors';
import { readPref, writePref } from '@/foundation/stores/prefs';
import type { Operations } from '../operations';
import { languageOf } from './languageOf';

const READY = 'translationPacks';
/** Included in the package. Translations between other languages go through it. */
const BUILT_IN = 'en';
/** Timeout of a translation. The phone continues a download after the app stopped waiting for it. */
const TRANSLATING_MS = 60_000;
const DOWNLOADING_MS = 300_000;

const failure = (code: string, message = code) => Object.assign(new Error(message), { code });

const isReady = (language: string) => language === BUILT_IN || readPref(READY, '').split(' ').includes(language);
function noteReady(...languages: string[]): void {
  const more = languages.filter((language) => !isReady(language));
  if (more.length) writePref(READY, [readPref(READY, ''), ...new Set(more)].join(' ').trim());
}

async function run(request: TranslationTaskRequest, patience: number) {
  const { onTranslateTask } = require('expo-translate-text') as typeof import('expo-translate-text');
  try {
    return await withTimeout(onTranslateTask(request), patience);
  } catch (error) {
    const { code, message = '' } = error as { code?: string; message?: string };
    if (code === 'INVALID_PARAMETER') throw failure('E_LANGUAGE', message);
    throw code ? error : failure('E_DOWNLOAD', message);
  }
}

export const translation: Partial<Operations> = {
  async translate(text, language, noDownload) {
    const source = languageOf(text);
    if (source === language) return 'SAME';
    if (noDownload) {
      if (!source) throw failure('E_LANGUAGE', 'It is not clear in which language this is');
      const missing = [language, source].find((one) => !isReady(one));
      if (missing) throw failure('E_NEEDS_DOWNLOAD', `E_NEEDS_DOWNLOAD:${missing}`);
    }
    const request = { input: text, sourceLangCode: source ?? undefined, targetLangCode: language };
    const { translatedTexts, sourceLanguage } = await run({ ...request, requiresWifi: noDownload }, TRANSLATING_MS);
    noteReady(language, sourceLanguage ?? language);
    return sourceLanguage === language || translatedTexts === text ? 'SAME' : String(translatedTexts);
  },

  async downloadTranslation(language, inBackground) {
    if (isReady(language)) return true;
    // The package only downloads a language when it translates something into it.
    const request = { input: 'Hello', sourceLangCode: BUILT_IN, targetLangCode: language, requiresWifi: inBackground };
    await run(request, DOWNLOADING_MS);
    noteReady(language);
    return true;
  },
};
