/** Exports the messages that this device can read to a text file, and shares the file with another app. */

import { callText, OPEN_LOCK, systemText } from '@/bubbles/previews';
import { activeUid } from '@/foundation/stores/account';
import { plainText } from '@/foundation/text/richText';
import type { Dictionary } from '@/i18n/en';
import { clockOf, toMs } from '@/i18n/times';
import { loadMessages } from '@/messaging/messageService';
import type { Message } from '@/messaging/types';
import { files } from '@/platform/files';
import { sharing } from '@/platform/sharing';

const PAGE = 500;
/** The whole file is built in memory. */
export const MOST_EXPORTED = 20_000;

interface ExportedChat {
  conv: string;
  title: string;
  myId: string;
  nameOf: (userId: string) => string;
  /** A one-line preview of any kind of message. */
  preview: (message: Message) => string;
  t: Dictionary;
  lang: string;
  signal: AbortSignal;
}

/** Resolves to the number of exported messages when the user has shared the file or cancelled. */
export async function exportChat(chat: ExportedChat): Promise<number> {
  const messages = await allMessages(chat.conv, chat.signal);
  if (chat.signal.aborted) return 0;
  // A long chat takes a while to load. The user may have signed out meanwhile, which deletes what the app has stored.
  if (activeUid() !== chat.myId) return 0;
  const lines = messages.map((message) => `${exportedLine(message, chat)}\n`);
  const name = fileName(chat.title);
  const uri = files.join(files.cacheFolder, name);
  await files.writeText(uri, `${chat.t.exportHeader(chat.title)}\n\n${lines.join('')}`);
  await sharing.share(uri, { name, mime: 'text/plain', title: chat.t.exportChat });
  return messages.length;
}

/** Oldest first. */
async function allMessages(conv: string, signal: AbortSignal): Promise<Message[]> {
  const messages: Message[] = [];
  while (messages.length < MOST_EXPORTED && !signal.aborted) {
    const older = await loadMessages(conv, { limit: PAGE, before: messages.at(-1)?.created_at });
    messages.push(...older);
    if (older.length < PAGE) break;
  }
  return messages.reverse();
}

export const fileName = (title: string): string =>
  `Ruzuvavi - ${title.replace(/[^\p{L}\p{N} _-]/gu, '').trim() || 'chat'}.txt`;

const twoDigits = (value: number) => String(value).padStart(2, '0');

function stamp(message: Message): string {
  const time = new Date(toMs(message.created_at));
  return `${twoDigits(time.getDate())}/${twoDigits(time.getMonth() + 1)}/${time.getFullYear()} ${clockOf(time)}`;
}

export function exportedLine(
  message: Message,
  { t, lang, myId, nameOf, preview }: Omit<ExportedChat, 'conv' | 'title' | 'signal'>,
): string {
  const { kind, body, sender_id } = message;
  if (kind === 'system') return `${stamp(message)} - ${systemText(body, t, lang)}`;
  if (kind === 'call') return `${stamp(message)} - ${callText(body, sender_id === myId, t)}`;
  const words = () => {
    if (message.e2e === 'fail') return t.lockedMessage;
    if (kind === 'text') return plainText(body);
    const hasCaption = (kind === 'image' || kind === 'video') && !!body;
    return hasCaption ? `${preview(message)} ${body}` : preview(message);
  };
  return `${stamp(message)} - ${nameOf(sender_id)}: ${message.exposed ? OPEN_LOCK : ''}${words()}`;
}
