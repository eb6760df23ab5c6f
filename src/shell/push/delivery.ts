/** Carries out what a push or a button on a notification asks for. Needs no screen. */
import type { Event } from 'react-native-notify-kit';
import { logFailure, withTimeout } from '@/foundation/errors';
import type { IncomingCallNotice } from '@/foundation/phone/companion';
import type { Dictionary } from '@/i18n/en';
import { appLanguage, loadLanguage, stringsFor } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { smallText } from '@/i18n/smallText';
import { loadKeys } from '@/keys/keyRing';
import { type Previewed, previewOf } from '@/messages/previews';
import { finishCall } from '@/messaging/chatService';
import { ms } from '@/messaging/mergeMessages';
import { loadMessagesByIds } from '@/messaging/messageService';
import { appState } from '@/platform/appState';
import type { NoticeTap } from '@/platform/types';
import { pinDue } from '@/session/pinDue';
import { endLostService, HANG_UP } from '../../../modules/ruzu-call/phone/callService';
import { emit } from '../../../modules/ruzu-call/phone/events';
import * as state from '../../../modules/ruzu-call/phone/noticeState';
import { clearChat, dropLines, tellOfMessage } from '../../../modules/ruzu-call/phone/notices';
import { type NoticeData, notifyKit, showNotice } from '../../../modules/ruzu-call/phone/notifier';
import { endRing, ring, untilSilent } from '../../../modules/ruzu-call/phone/ringing';
import { openPreview } from './preview';
import { type Pushed, type PushedMessage, planOf } from './pushPlan';
import { type PendingReply, sendReply, signedInUser } from './quickReplies';

const APP = 'Ruzuvavi';
const EMOJIS = ['👍', '❤️'];
const REACT = 'react ';
/** The phone stops a script without screens before long. */
const FETCH_MS = 8000;

const isHidden = (conv: string) => state.isChatLocked(conv) || pinDue();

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

/** Somebody who was not there learns who called; who answered or declined on another phone knows. */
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

/** What the message says: from the push, or where that has no text, from the backend. */
async function readMessage(message: PushedMessage, uid: string): Promise<Previewed | null> {
  const { kind, body, id } = message;
  const own = state.ownKeys();
  const content = body && own?.userId === uid ? await openPreview(message, own) : null;
  if (content) return { kind, body: content.b, meta: content.m };
  const load = async () => {
    await loadKeys(uid);
    return loadMessagesByIds([id]);
  };
  const [found] = await withTimeout(load(), FETCH_MS).catch(() => []);
  return found ?? null;
}

async function tell(message: PushedMessage, uid: string): Promise<void> {
  const { conv, id, at, author, isSecret, channel, isSilent } = message;
  const [found, [t, lang]] = await Promise.all([isSecret ? null : readMessage(message, uid), texts()]);
  // Meanwhile it may have been read or taken back.
  if (found?.kind === 'deleted' || ms(at) <= state.seenUpTo(conv)) return;
  const isOpen = found && found.e2e !== 'fail';
  await tellOfMessage({
    conv,
    messageId: id,
    at: ms(at),
    messageAt: at,
    title: (!isSecret && message.title) || APP,
    text: isOpen ? previewOf(found, t, lang) : smallText(lang, 'qaMsg'),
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
  const uid = await signedInUser();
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
      if (!emit('onIncomingCall', plan.call)) await ringFor(plan.call, isHidden(plan.call.conversationId));
      return;
    case 'ring':
      await ringFor(plan.call, plan.isSecret);
      // The phone ends the script after its last task. Keeping it alive while the phone rings saves a restart when the user answers.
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

/** What buttons have asked for. The phone may stop the script as soon as the task for a push ends. */
const asked = new Set<Promise<unknown>>();
async function finish(work: Promise<unknown>): Promise<void> {
  asked.add(work);
  await work.finally(() => asked.delete(work));
}

/** The payload of a task for pushes. One that the phone has shown by itself, or a tap, is none of this part's business. */
export async function receive(payload: unknown): Promise<void> {
  const { notification, data } = (payload ?? {}) as { notification?: unknown; data?: { dataString?: unknown } };
  if (notification || typeof data?.dataString !== 'string') return;
  try {
    const push: unknown = JSON.parse(data.dataString);
    if (push && typeof push === 'object') await deliver(push as Pushed);
  } catch (error) {
    logFailure('Delivering a push', error);
  }
  await Promise.allSettled(asked);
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

/** Gives a tap that leads somewhere in the app. */
export async function hear({ type, detail }: Event): Promise<NoticeTap | undefined> {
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
    // Somebody may be asked into the same call twice.
    return { id: `${notification.id} ${mid ?? data.at ?? ''}`, action: action === 'default' ? null : action, data };
  }
}
