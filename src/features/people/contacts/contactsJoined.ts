/** Notifies users who want it when contacts created an account since the last scan of the address book. */
import { activeUid } from '@/foundation/stores/account';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { appLanguage } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { keyValue } from '@/platform/keyValue';
import { notifications } from '@/platform/notifications';
import type { ContactMatch } from './contactsStored';

const PREF = 'notifyJoined';
/** Ids of the contacts who had an account at the last scan. Without a stored list, the next scan notifies of nobody. */
const KNOWN = 'ruzuvavi.contacts.known.v1';

export const joinedAlertOn = (): boolean => readPref(PREF, '0') === '1';

export async function setJoinedAlert(on: boolean): Promise<void> {
  writePref(PREF, on ? '1' : '0');
  if (on) await forgetKnown();
}

export const forgetKnown = () => keyValue.removeItem(KNOWN).catch(() => {});

async function readKnown(): Promise<Set<unknown> | null> {
  try {
    const ids = JSON.parse((await keyValue.getItem(KNOWN)) ?? 'null');
    return Array.isArray(ids) ? new Set(ids) : null;
  } catch {
    return null;
  }
}

export async function checkJoined(friends: readonly ContactMatch[]): Promise<void> {
  if (!joinedAlertOn()) return;
  const uid = activeUid();
  const known = await readKnown();
  if (activeUid() !== uid) return;
  await keyValue.setItem(KNOWN, JSON.stringify(friends.map(({ id }) => id))).catch(() => {});

  const joined = known ? friends.filter(({ id }) => !known.has(id)) : [];
  const [first] = joined;
  if (!first) return;
  const lang = await appLanguage();
  const body =
    joined.length === 1
      ? smallText(lang, 'contactJoinedOne').replace('{name}', () => first.contactName)
      : smallText(lang, 'contactJoinedMany').replace('{n}', String(joined.length));
  await notifications.show(`joined.${first.id}`, {
    title: 'Ruzuvavi',
    body,
    data: { joined: true },
    channel: 'messages',
  });
}
