/** Translation state of an open chat, and the translated texts for its rows. */
import { useMemo } from 'react';
import type { OpenChat, Translations } from '@/features/chat';
import { createStore } from '@/foundation/stores/store';
import type { Message } from '@/messaging/types';
import { perChat } from '../perChat';
import { autoTranslateOn, autoTranslateTarget, setAutoTranslate, setAutoTranslateTarget } from './choices';

interface Translated {
  lang: string;
  /** The text that was translated. The message may have another one by now. */
  of: string;
  /** Empty when the message needs no translation. */
  text: string;
}

interface ChatTranslation {
  isOn: boolean;
  /** Empty for the app's language. */
  target: string;
  /** Translations by message ID: `made` holds automatic ones, `asked` those that the user requested. */
  made: ReadonlyMap<string, Translated>;
  asked: ReadonlyMap<string, Translated>;
  /** New messages that stay hidden until their translation arrives. */
  awaited: ReadonlySet<string>;
  isOffBarClosed: boolean;
  isDownloading: boolean;
  /** Set while the language sheet is open: for the whole chat or for one message. */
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

/** The translation of a message. Undefined when there is none of the text that it has now, or when it was deleted. */
export function findTranslation(
  all: ChatTranslation['made'],
  message: Message | undefined,
  lang?: string,
): string | undefined {
  if (!message || message.kind === 'deleted') return undefined;
  const found = all.get(message.id);
  const isCurrent = found && found.of === message.body && (lang === undefined || found.lang === lang);
  return isCurrent ? found.text : undefined;
}

export function setTranslationOn(chat: OpenChat, isOn: boolean): void {
  setAutoTranslate(chat.conv, isOn);
  change(chat, { isOn });
}

/** Also turns automatic translation on. */
export function translateInto(chat: OpenChat, lang: string): void {
  const target = lang === chat.lang ? '' : lang;
  setAutoTranslateTarget(chat.conv, target);
  change(chat, { target });
  if (!translationOf(chat).get().isOn) setTranslationOn(chat, true);
}

export function addTranslation(
  chat: OpenChat,
  list: 'made' | 'asked',
  ...found: { message: Message; lang: string; text: string }[]
): void {
  translationOf(chat).set((old) => {
    const all = new Map(old[list]);
    for (const { message, lang, text } of found) all.set(message.id, { lang, of: message.body, text });
    return { ...old, [list]: all };
  });
}

export function hideTranslation(chat: OpenChat, { id }: Message): void {
  translationOf(chat).set((old) => ({ ...old, asked: new Map([...old.asked].filter(([other]) => other !== id)) }));
}

const NONE: ReadonlyMap<string, Translations> = new Map();

/** Translated texts by message ID, for the rows of the chat. */
export function useTranslatedTexts(chat: OpenChat): ReadonlyMap<string, Translations> {
  const { isOn, target, made, asked, awaited } = translationOf(chat).use();
  const { messagesById, lang } = chat;
  return useMemo(() => {
    if (!asked.size && (!isOn || (!made.size && !awaited.size))) return NONE;
    const into = autoTarget(target, lang);
    const texts = new Map<string, Translations>();
    if (isOn) {
      for (const id of awaited) {
        if (findTranslation(made, messagesById.get(id), into) === undefined) texts.set(id, { isAwaited: true });
      }
      for (const id of made.keys()) {
        const autoTranslation = findTranslation(made, messagesById.get(id), into);
        if (autoTranslation) texts.set(id, { autoTranslation });
      }
    }
    for (const id of asked.keys()) {
      const translation = findTranslation(asked, messagesById.get(id));
      if (translation) texts.set(id, { translation });
    }
    return texts;
  }, [isOn, target, lang, made, asked, awaited, messagesById]);
}
