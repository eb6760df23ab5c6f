/** A display setting with a default for all chats and exceptions for single chats. Stored on this device. */
import { keyValue } from '@/platform/keyValue';
import { onPrefsRestored } from './prefs';
import { createStore } from './store';

interface Choices<T> {
  default: T;
  chats: Readonly<Record<string, T>>;
}

export function createChatChoice<T extends string>(key: string, initial: T, isValid: (value: string) => value is T) {
  const choices = createStore<Choices<T>>({ default: initial, chats: {} });
  const isValue = (value: unknown): value is T => typeof value === 'string' && isValid(value);

  async function read(): Promise<void> {
    try {
      const stored = JSON.parse((await keyValue.getItem(key)) ?? 'null') as Partial<Choices<unknown>> | null;
      if (!stored) return;
      choices.set({
        default: isValue(stored.default) ? stored.default : initial,
        chats: Object.fromEntries(
          Object.entries(stored.chats ?? {}).filter((entry): entry is [string, T] => isValue(entry[1])),
        ),
      });
    } catch {
      // The values in memory stay.
    }
  }
  /** Changes wait for the load, which would overwrite them otherwise. */
  let loaded = read();
  onPrefsRestored.add(key, () => {
    loaded = read();
    return loaded;
  });

  const of = (conv?: string | null): T => {
    const { default: general, chats } = choices.get();
    return (conv && chats[conv]) || general;
  };
  return {
    all: choices.get,
    of,
    use: (conv?: string | null): T => choices.use(() => of(conv)),
    /** Sets the value for one chat, or the default for all. Null removes it. */
    async set(value: T | null, conv?: string | null): Promise<void> {
      await loaded;
      choices.set((old) => {
        if (!conv) return { ...old, default: value ?? initial };
        const { [conv]: _, ...others } = old.chats;
        return { ...old, chats: value ? { ...others, [conv]: value } : others } as Choices<T>;
      });
      keyValue.setItem(key, JSON.stringify(choices.get())).catch(() => {});
    },
  };
}
