/** Whether messages of a chat may go to the assistant without asking each time; every account decides for itself. */
import { readPref, writePref } from '@/foundation/stores/prefs';

const prefOf = (uid: string) => `aiSummaryOk.${uid}`;

export const summaryConsented = (uid: string): boolean => readPref(prefOf(uid), '') === '1';
export const setSummaryConsented = (uid: string, on = true): void => writePref(prefOf(uid), on ? '1' : '0');
