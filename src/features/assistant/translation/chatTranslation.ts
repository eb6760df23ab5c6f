/** What an open chat holds of its translations, and the texts that its rows show of them. */
import { useMemo } from 'react';
import type { OpenChat, Translations } from '@/features/chat';
import { createStore } from '@/foundation/stores/store';
import type { Message } from '@/messaging/types';
import { perChat } from '../perChat';
import { autoTranslateOn, autoTranslateTarget, setAutoTranslate, setAutoTranslateTarget } from './choices';

interface Translated {
  lang: string;
  /** When the translated version of the message was last edited. */
  edited: string;
  /** Empty when there is nothing to translate. */
  text: string;
}

interface ChatTranslation {
  isOn: boolean;
  /** Empty: the app's language. */
  target: string;
  /** Both by message id: those that came by themselves, and those that the user asked for. */
  made: ReadonlyMap<string, Translated>;
  asked: ReadonlyMap<string, Translated>;
  /** New messages that are not shown before they are translated. */
  awaited: ReadonlySet<string>;
  isOffBarClosed: boolean;
  isDownloading: boolean;
  /** The open list of languages: for the whole chat, or for one message. */
  choosing: 'chat' | Message | null;
}

export const translationOf = perChat(({ conv }) =>
  createStore<ChatTranslation>({
    isOn: autoTranslateOn(conv),
    target: autoTranslateTarget(conv),
    made: new Map(),
    asked: new Map(),
    awaited: new Set(),
    isOffBarClosed: false,
    isDownloading: false,
    choosing: null,
  }),
);

export const change = (chat: OpenChat, changes: Partial<ChatTranslation>): void =>
  translationOf(chat).set((old) => ({ ...old, ...changes }));

export const autoTarget = (target: string, lang: string): string => target || lang;

export const editOf = ({ edited_at }: Message): string => edited_at ?? '';

/** The text that a message has in these; undefined when it has none, or was edited since. */
export function textIn(all: ChatTranslation['made'], message: Message | undefined, lang?: string): string | undefined {
  const found = message && all.get(message.id);
  const isCurrent = found && found.edited === editOf(message) && (lang === undefined || found.lang === lang);
  return isCurrent ? found.text : undefined;
}

export function switchOn(chat: OpenChat, isOn: boolean): void {
  setAutoTranslate(chat.conv, isOn);
  change(chat, { isOn });
}

/** Whoever chooses a language wants to see it. */
export function translateInto(chat: OpenChat, lang: string): void {
  const target = lang === chat.lang ? '' : lang;
  setAutoTranslateTarget(chat.conv, target);
  change(chat, { target });
  if (!translationOf(chat).get().isOn) switchOn(chat, true);
}

export function addTranslation(
  chat: OpenChat,
  list: 'made' | 'asked',
  ...found: { message: Message; lang: string; text: string }[]
): void {
  translationOf(chat).set((old) => {
    const all = new Map(old[list]);
    for (const { message, lang, text } of found) all.set(message.id, { lang, edited: editOf(message), text });
    return { ...old, [list]: all };
  });
}

export function hideTranslation(chat: OpenChat, { id }: Message): void {
  translationOf(chat).set((old) => ({ ...old, asked: new Map([...old.asked].filter(([other]) => other !== id)) }));
}

const NONE: ReadonlyMap<string, Translations> = new Map();

/** For the rows of the chat. */
export function useTexts(chat: OpenChat): ReadonlyMap<string, Translations> {
  const { isOn, target, made, asked, awaited } = translationOf(chat).use();
  const { messagesById, lang } = chat;
  return useMemo(() => {
    if (!asked.size && (!isOn || (!made.size && !awaited.size))) return NONE;
    const into = autoTarget(target, lang);
    const texts = new Map<string, Translations>();
    if (isOn) {
      for (const id of awaited) {
        if (textIn(made, messagesById.get(id), into) === undefined) texts.set(id, { isAwaited: true });
      }
      for (const id of made.keys()) {
        const autoTranslation = textIn(made, messagesById.get(id), into);
        if (autoTranslation) texts.set(id, { autoTranslation });
      }
    }
    for (const id of asked.keys()) {
      const translation = textIn(asked, messagesById.get(id));
      if (translation) texts.set(id, { translation });
    }
    return texts;
  }, [isOn, target, lang, made, asked, awaited, messagesById]);
}
