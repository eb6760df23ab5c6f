import type { OpenChat } from '@/features/chat';

/** Creates a value on first use for each open chat. The value is garbage-collected with the chat screen's state. */
export function perChat<T>(create: (chat: OpenChat) => T): (chat: OpenChat) => T {
  const all = new WeakMap<OpenChat['state'], T>();
  return (chat) => {
    const held = all.get(chat.state) ?? create(chat);
    all.set(chat.state, held);
    return held;
  };
}
