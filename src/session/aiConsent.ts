/** The consent of each account to send chat messages to the assistant without asking every time. */
import { readPref, writePref } from '@/foundation/stores/prefs';

const prefOf = (uid: string) => `aiSummaryOk.${uid}`;

export const summaryConsented = (uid: string): boolean => readPref(prefOf(uid), '') === '1';
export const setSummaryConsented = (uid: string, on = true): void => writePref(prefOf(uid), on ? '1' : '0');
