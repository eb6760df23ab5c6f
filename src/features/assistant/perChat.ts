import type { OpenChat } from '@/features/chat';

/** Something that this feature holds for an open chat, as long as its screen lives. */
export function perChat<T>(create: (chat: OpenChat) => T): (chat: OpenChat) => T {
  const all = new WeakMap<OpenChat['state'], T>();
  return (chat) => {
    const held = all.get(chat.state) ?? create(chat);
    all.set(chat.state, held);
    return held;
  };
}
