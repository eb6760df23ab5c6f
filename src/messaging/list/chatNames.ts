/** The names of chats, and the notes chat, in which users write to themselves. */
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { createGroup } from '../chatService';
import type { ChatListRow } from '../types';
import { chatList, refresh } from './chatList';

/** The stored title of the notes chat. It is the same in every language, because the chat is recognised by it. */
export const NOTES_TITLE = 'Notes to self';

type Named = Pick<ChatListRow, 'is_group' | 'title' | 'member_count' | 'other_name' | 'other_phone'>;

export const isNotesChat = ({ is_group, title, member_count }: Named): boolean =>
  is_group && title === NOTES_TITLE && Number(member_count) === 1;

let label = smallText('en', 'notesName');
export const notesLabel = (): string => label;
/** Shown instead of the name of a person who deleted their account. */
let gone = smallText('en', 'deletedAccount');
export const goneLabel = (): string => gone;

/** Keeps these labels in the app's language. Every screen that shows names of chats calls it. */
export function useNotesLabel(): void {
  const { lang } = useI18n();
  label = smallText(lang, 'notesName');
  gone = smallText(lang, 'deletedAccount');
}

export function chatName(row: Named): string {
  if (isNotesChat(row)) return label;
  return (row.is_group ? row.title : row.other_name || row.other_phone || gone) ?? '';
}

let making: Promise<string> | undefined;

/** Returns the id of the notes chat, which is created on the first call. */
export async function openNotes(rows: readonly ChatListRow[] | null): Promise<string> {
  const known = rows?.find(isNotesChat);
  if (known) return known.conversation_id;
  // On a slow network users tap again, which must not create a second chat.
  making ??= makeNotes().finally(() => {
    making = undefined;
  });
  return making;
}

async function makeNotes(): Promise<string> {
  // Another device may have created the chat since these rows were stored.
  await refresh();
  return chatList.get().chats?.find(isNotesChat)?.conversation_id ?? createGroup(NOTES_TITLE, []);
}
