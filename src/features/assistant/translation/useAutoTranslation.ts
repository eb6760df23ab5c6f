/** Translates the newest messages of others while the chat is open. */
import { useEffect, useLayoutEffect, useReducer, useRef } from 'react';
import type { OpenChat } from '@/features/chat';
import { RuzuCall } from '@/foundation/phone/companion';
import { plainText } from '@/messages/richText';
import type { Message } from '@/messaging/types';
import { addTranslation, autoTarget, editOf, textIn, translationOf } from './chatTranslation';
import { autoTranslate, savedTranslation } from './engine';
import { onPackReady } from './packs';

const NEWEST = 60;
/** A new message is held back no longer than this. */
const HELD_BACK_MS = 2500;

/** The backend's notices on orders have the reader's language in them. */
const isForeignText = ({ kind, sender_id, e2e, deleted_at, body, meta }: Message, myId: string): boolean =>
  kind === 'text' &&
  sender_id !== myId &&
  e2e !== 'fail' &&
  !deleted_at &&
  meta?.auto !== 'order' &&
  body.trim().length > 1;

export function useAutoTranslation(chat: OpenChat): void {
  const { messages, myId, lang, room } = chat;
  const store = translationOf(chat);
  const { isOn, target, made } = store.use();
  const into = autoTarget(target, lang);
  const [packs, lookAgain] = useReducer((times: number) => times + 1, 0);
  useEffect(() => onPackReady(lookAgain), []);

  const latest = useRef(chat);
  latest.current = chat;
  /** What the list has shown. Null until the backend's answer is in it: nothing of that is new. */
  const seen = useRef<ReadonlySet<string> | null>(null);
  const isLive = room.serverLoaded;

  // Before anything is painted, so that a message is not seen, gone and seen again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a pack that was downloaded makes it look again
  useLayoutEffect(() => {
    if (!isOn || !messages || !RuzuCall.canTranslate) {
      seen.current = null;
      return;
    }
    const newest = messages.slice(0, NEWEST);
    const missing = newest.filter(
      (message) => isForeignText(message, myId) && textIn(made, message, into) === undefined,
    );
    // Above the first one that was there before stands what has just come in.
    const newCount = newest.findIndex(({ id }) => seen.current?.has(id));
    const fresh = new Set(newest.slice(0, Math.max(0, newCount)).map(({ id }) => id));
    seen.current = isLive ? new Set(newest.map(({ id }) => id)) : null;

    const keyOf = (message: Message) => `${message.id}:${editOf(message)}`;
    const known = missing.flatMap((message) => {
      const text = savedTranslation(keyOf(message), into);
      return text === undefined ? [] : [{ message, lang: into, text }];
    });
    const toDo = missing.filter((message) => !known.some((one) => one.message === message));
    const release = (ids: ReadonlySet<string>) =>
      store.set((old) => {
        const awaited = [...old.awaited].filter((id) => !ids.has(id));
        return awaited.length < old.awaited.size ? { ...old, awaited: new Set(awaited) } : old;
      });
    const held = toDo.filter(({ id }) => fresh.has(id)).map(({ id }) => id);
    if (held.length) {
      store.set((old) => ({ ...old, awaited: new Set([...old.awaited, ...held]) }));
      setTimeout(release, HELD_BACK_MS, new Set(held));
    }
    // This changes `made`, so the rest is done by the next run.
    if (known.length) return addTranslation(latest.current, 'made', ...known);

    let isCurrent = true;
    const work = async () => {
      for (const message of toDo) {
        const text = await autoTranslate(keyOf(message), plainText(message.body), into);
        if (!isCurrent) return;
        release(new Set([message.id]));
        if (text !== null) addTranslation(latest.current, 'made', { message, lang: into, text });
      }
    };
    work();
    return () => {
      isCurrent = false;
    };
  }, [isOn, messages, myId, into, made, packs, isLive, store]);
}
