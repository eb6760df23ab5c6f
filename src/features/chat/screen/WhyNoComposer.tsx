import { dayAndClock } from '@/i18n/times';
import { ComposerNotice } from '../composer/ComposerNotice';
import { toggleBlock } from '../menus/chatOptions';
import type { OpenChat } from '../state/chatState';

/** Replaces the composer where the user may not write, and says why. */
export function WhyNoComposer({ chat }: { chat: OpenChat }) {
  if (chat.partnerInfo?.blocked_by_me) {
    const { t } = chat;
    return <ComposerNotice text={t.youBlockedThis} action={t.unblock} onAction={() => toggleBlock(chat)} />;
  }
  return <ComposerNotice text={reasonOf(chat)} />;
}

function reasonOf({ t, lang, room: { details } }: OpenChat): string {
  const until = details?.me.restrictedUntil;
  if (details?.kind === 'official') return t.offReadOnly;
  if (!details?.isGroup) return t.cannotSendHere;
  if (until) return t.youAreRestricted(dayAndClock(until, lang, t));
  return details.adminsOnly ? t.onlyAdminsCanSend : t.notInGroup;
}
