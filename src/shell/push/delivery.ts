/** Handles pushes and the buttons of notifications. Needs no screen. */
import type { Event } from 'react-native-notify-kit';
import { type Previewed, plainPreview } from '@/bubbles/previews';
import { logFailure, withTimeout } from '@/foundation/errors';
import type { IncomingCallNotice } from '@/foundation/phone/companion';
import type { Dictionary } from '@/i18n/en';
import { appLanguage, loadLanguage, stringsFor } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { smallText } from '@/i18n/smallText';
import { loadKeys } from '@/keys/keyRing';
import { finishCall } from '@/messaging/chatService';
import { ms } from '@/messaging/mergeMessages';
import { loadMessagesByIds } from '@/messaging/messageService';
import { appState } from '@/platform/appState';
import type { NoticeTap } from '@/platform/types';
import { isPinOpen, pinDue } from '@/session/pinDue';
import { endLostService, HANG_UP } from '../../../modules/ruzu-call/phone/callService';
import { emit } from '../../../modules/ruzu-call/phone/events';
import * as state from '../../../modules/ruzu-call/phone/noticeState';
import { clearChat, dropLines, showMessageNotice } from '../../../modules/ruzu-call/phone/notices';
import { type NoticeData, notifyKit, showNotice } from '../../../modules/ruzu-call/phone/notifier';
import { endRing, ring, untilSilent } from '../../../modules/ruzu-call/phone/ringing';
import { doubtAbout } from './doubts';
import { type PendingReply, sendReply, userOfDevice } from './notificationReplies';
import { openPreview } from './preview';
import { type Pushed, type PushedMessage, planOf } from './pushPlan';

const APP = 'Ruzuvavi';
const EMOJIS = ['👍', '❤️'];
const REACT = 'react ';
/** The phone soon stops a script without screens. */
const FETCH_MS = 8000;
/** A changed key is noticed a moment after the message that was written with it. */
const READ_LATER_MS = 60_000;

const isHidden = (conv: string) => state.isChatLocked(conv) || isPinOpen();

async function texts(): Promise<[t: Dictionary, lang: string]> {
  const lang = await appLanguage();
  await loadLanguage(lang).catch(() => {});
  return [stringsFor(lang), lang];
}

async function ringFor(call: IncomingCallNotice, isSecret: boolean): Promise<void> {
  const [t, lang] = await texts();
  const { group, groupTitle, callerName } = call;
  const inGroup = group && !!groupTitle;
  await ring(call, {
    title: isSecret ? APP : (inGroup ? groupTitle : callerName) || APP,
    body: inGroup && !isSecret ? labelled(callerName, t.incomingCall, lang) : t.incomingCall,
    answer: t.answer,
    decline: t.decline,
  });
}

/** Shows a missed call. Not for users who answered or declined it on another phone. */
async function tellMissed(data: NoticeData): Promise<void> {
  const [t] = await texts();
  const { callId, conversationId = '', groupTitle, callerName } = data;
  const isSecret = isHidden(conversationId);
  await showNotice({
    id: `missed.${callId}`,
    title: (!isSecret && (groupTitle || callerName)) || APP,
    body: t.callMissedShort,
    data: { conversationId, secret: isSecret ? '1' : '0' },
    channelId: 'messages',
  });
}

type Read = Previewed & Parameters<typeof doubtAbout>[1];

/** The message's content: from the push, or from the backend if the push has no text. */
async function readMessage(message: PushedMessage, uid: string): Promise<Read | null> {
  const { conv, sender, kind, body, id } = message;
  const own = state.ownKeys();
  const content = body && own?.userId === uid ? await openPreview(message, own) : null;
  if (content) {
    const columns = { conversation_id: conv, sender_id: sender, kind: kind as Read['kind'], e2e: 'ok' as const };
    return { ...columns, body: content.b, meta: content.m };
  }
  const load = async () => {
    await loadKeys(uid);
    return loadMessagesByIds([id], conv);
  };
  const [found] = await withTimeout(load(), FETCH_MS).catch(() => []);
  return found ?? null;
}

async function tell(message: PushedMessage, uid: string): Promise<void> {
  const { conv, id, at, author, isSecret, channel, isSilent } = message;
  const [found, [t, lang]] = await Promise.all([isSecret ? null : readMessage(message, uid), texts()]);
  // The message may have been read or deleted in the meantime.
  if (found?.kind === 'deleted' || ms(at) <= state.seenUpTo(conv)) return;
  const isOpen = found && found.e2e !== 'fail';
  const doubt = isOpen && (await doubtAbout(uid, found, state.seenUpTo(conv) + READ_LATER_MS).catch(() => 'forged'));
  const words = () => (doubt === 'changed' ? t.keyChanged(message.author || message.title) : smallText(lang, 'qaMsg'));
  await showMessageNotice({
    conv,
    messageId: id,
    at: ms(at),
    messageAt: at,
    title: (!isSecret && message.title) || APP,
    text: isOpen && !doubt ? plainPreview(found, t, lang) : words(),
    me: t.you,
    author: isSecret ? undefined : author,
    channel,
    isSilent,
    isSecret,
    data: { uid, conversationId: conv },
    buttons: isSecret || message.kind === 'official' ? undefined : { reply: t.reply, emojis: EMOJIS },
  });
}

async function deliver(push: Pushed): Promise<void> {
  const uid = await userOfDevice();
  const plan = planOf(push, {
    uid: uid ?? null,
    isInFront: appState.appPhase() === 'active',
    openChat: state.openChatId(),
    isHidden,
    seenUpTo: state.seenUpTo,
    isOver: state.isCallOver,
    isQuiet: state.isQuietAt(new Date()),
  });
  switch (plan?.is) {
    case 'incoming':
      // The call's screen doesn't open by itself over the PIN check, but users can answer on the notification.
      if (pinDue() || !emit('onIncomingCall', plan.call)) {
        await ringFor(plan.call, isHidden(plan.call.conversationId));
      }
      return;
    case 'ring':
      await ringFor(plan.call, plan.isSecret);
      // The phone ends the script after its last task. Keeping it alive while ringing saves a restart if the user
      // answers.
      return untilSilent(plan.call.callId);
    case 'callOver': {
      const { callId, status } = plan;
      emit('onCallCancelled', { callId, status });
      const rang = await endRing(callId);
      if (rang && status !== 'accepted' && status !== 'declined') await tellMissed(rang);
      return;
    }
    case 'retract':
      return dropLines(plan.conv, ({ id }) => id === plan.id);
    case 'read':
      state.setSeen(plan.conv, plan.at);
      return dropLines(plan.conv, ({ at }) => at <= plan.at);
    case 'tell':
      return tell(plan.message, uid!);
  }
}

/**
 * Unfinished actions of notification buttons. The task for a push waits for them, because the phone may stop the
 * script as soon as that task ends.
 */
const unfinished = new Set<Promise<unknown>>();
async function finish(work: Promise<unknown>): Promise<void> {
  unfinished.add(work);
  await work.finally(() => unfinished.delete(work));
}

/** Takes the payload of a push task. Ignores taps, and pushes that the phone has shown by itself. */
export async function handlePush(payload: unknown): Promise<void> {
  const { notification, data } = (payload ?? {}) as { notification?: unknown; data?: { dataString?: unknown } };
  if (notification || typeof data?.dataString !== 'string') return;
  try {
    const push: unknown = JSON.parse(data.dataString);
    if (push && typeof push === 'object') await deliver(push as Pushed);
  } catch (error) {
    logFailure('Delivering a push', error);
  }
  await Promise.allSettled(unfinished);
}

async function reply(given: PendingReply, messageAt?: string): Promise<void> {
  // Replying marks the message as read, so that a late push for it shows no notification.
  if (messageAt) state.setSeen(given.conv, ms(messageAt));
  const done = sendReply(given).catch((error) => {
    logFailure('A reply to a notification', error);
    state.holdReply(given);
  });
  await Promise.all([finish(done), clearChat(given.conv).catch(() => {})]);
}

/** Handles taps and buttons. Resolves to a tap that should open a screen. */
export async function handleNoticeEvent({ type, detail }: Event): Promise<NoticeTap | undefined> {
  const { EventType } = notifyKit();
  const { notification, pressAction, input } = detail;
  if ((type !== EventType.PRESS && type !== EventType.ACTION_PRESS) || !notification) return;
  const data = (notification.data ?? {}) as NoticeData;
  const { uid, conversationId: conv = '', messageId: mid, messageAt, callId = '' } = data;
  const action = pressAction?.id ?? 'default';
  if (action === HANG_UP) {
    if (!emit('onHangUp')) await endLostService();
  } else if (action === 'decline') {
    await finish(Promise.allSettled([endRing(callId), finishCall(callId, 'declined')]));
  } else if (action === 'reply') {
    await reply({ conv, uid, text: input }, messageAt);
  } else if (action.startsWith(REACT)) {
    await reply({ conv, uid, mid, emoji: action.slice(REACT.length) }, messageAt);
  } else {
    // The id includes the message or the time, because a user may be invited to the same call twice.
    return { id: `${notification.id} ${mid ?? data.at ?? ''}`, action: action === 'default' ? null : action, data };
  }
}
