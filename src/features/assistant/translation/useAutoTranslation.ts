/** Translates the latest messages of other people while the chat is open. */
import { useEffect, useLayoutEffect, useReducer, useRef } from 'react';
import type { OpenChat } from '@/features/chat';
import { RuzuCall } from '@/foundation/phone/companion';
import { plainText } from '@/foundation/text/richText';
import type { Message } from '@/messaging/types';
import { addTranslation, autoTarget, findTranslation, translationOf } from './chatTranslation';
import { autoTranslate, savedTranslation } from './engine';
import { onPackReady } from './translatorPacks';

const NEWEST = 60;
/** Maximum time that a new message stays hidden while it is being translated. */
const HELD_BACK_MS = 2500;

/** Skips the backend's order updates, which are already in the reader's language. */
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
  /** IDs of the messages already shown. Null until the backend's messages are loaded, as none of them counts as new. */
  const seen = useRef<ReadonlySet<string> | null>(null);
  const isLive = room.serverLoaded;

  // A layout effect hides new messages before they are painted. Otherwise they would flicker until they are translated.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a newly downloaded language pack triggers another run
  useLayoutEffect(() => {
    if (!isOn || !messages || !RuzuCall.canTranslate) {
      seen.current = null;
      return;
    }
    const newest = messages.slice(0, NEWEST);
    const missing = newest.filter(
      (message) => isForeignText(message, myId) && findTranslation(made, message, into) === undefined,
    );
    // Messages above the first known one are new.
    const newCount = newest.findIndex(({ id }) => seen.current?.has(id));
    const fresh = new Set(newest.slice(0, Math.max(0, newCount)).map(({ id }) => id));
    seen.current = isLive ? new Set(newest.map(({ id }) => id)) : null;

    const keyOf = ({ id, body }: Message) => `${id}:${body}`;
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
    // This updates `made`, which runs the effect again for the remaining messages.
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
