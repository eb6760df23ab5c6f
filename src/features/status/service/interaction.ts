/** What others may do with the user's future statuses. Stored on this device. */
import { readPref, writePref } from '@/foundation/stores/prefs';
import type { StatusContent } from './types';

export interface StatusInteraction {
  reply: 'everyone' | 'some' | 'nobody';
  /** Who may reply when `reply` is "some". */
  replyOnly: string[];
  /** Older versions stored this single switch instead of the three below. */
  share: boolean;
  repost: boolean;
  friends: boolean;
  outside: boolean;
}

const PREF = 'statusInteraction';
const DEFAULTS: StatusInteraction = {
  reply: 'everyone',
  replyOnly: [],
  share: true,
  repost: true,
  friends: true,
  outside: true,
};

export function statusInteraction(): StatusInteraction {
  try {
    const stored = JSON.parse(readPref(PREF, '{}')) as Partial<StatusInteraction>;
    const older = stored.share === false && { repost: false, friends: false, outside: false };
    return { ...DEFAULTS, ...older, ...stored };
  } catch {
    return DEFAULTS;
  }
}

export const setStatusInteraction = (choice: StatusInteraction): void => writePref(PREF, JSON.stringify(choice));

/** The same choice in the short form that is sent with each status. */
export function interactionRules(choice: StatusInteraction = statusInteraction()): StatusContent {
  const { reply, replyOnly, repost, friends, outside } = choice;
  return {
    ...(reply === 'nobody' && { rp: 'n' }),
    ...(reply === 'some' && { rp: 's', ro: replyOnly }),
    ...(!repost && { xr: true }),
    ...(!friends && { xf: true }),
    ...(!outside && { xo: true }),
  };
}
