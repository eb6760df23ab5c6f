/** Sends one text to many people, as an ordinary message in the direct chat with each. */
import { chatWith } from '@/features/people';
import { newId } from '@/foundation/text/ids';
import { loadPairKeys } from '@/keys/publicKeys';
import { myBlocked } from '@/messaging/chatService';
import { enqueue, onOutbox } from '@/messaging/outbox/outbox';
import { network } from '@/platform/network';

/** Waits this long for messages that the server refuses. Later failures show in the chats, as for any message. */
const PATIENCE_MS = 5000;

/** The keys of this many people are loaded together. They are kept for a minute, so not those of everybody. */
const AT_ONCE = 50;

/**
 * Resolves to the people who get the message. `onQueued` gets those whose message the outbox has so far: it is sent even
 * if the app ends now.
 */
export async function sendBroadcast(
  people: readonly string[],
  body: string,
  sender: string,
  onQueued: (people: string[]) => void,
): Promise<string[]> {
  const created_at = new Date().toISOString();
  const blocked = new Set((await myBlocked().catch(() => [])).map(({ id }) => id));
  const outcomes = watchOutcomes();
  /** People by the id of their message. */
  const queued = new Map<string, string>();
  const reachable = people.filter((person) => !blocked.has(person));
  for (let from = 0; from < reachable.length; from += AT_ONCE) {
    const chats = new Map<string, string>();
    for (const person of reachable.slice(from, from + AT_ONCE)) {
      const conv = await chatWith(person).catch(() => null);
      if (conv) chats.set(conv, person);
    }
    // Each message loads its keys itself if this fails.
    await loadPairKeys(chats).catch(() => {});
    for (const [conversation_id, person] of chats) {
      const id = newId();
      try {
        outcomes.expect(id);
        await enqueue({ id, conversation_id, sender_id: sender, kind: 'text', body, created_at });
        queued.set(id, person);
      } catch {
        outcomes.forget(id);
      }
    }
    onQueued([...queued.values()]);
  }
  for (const id of await outcomes.refused()) queued.delete(id);
  return [...queued.values()];
}

function watchOutcomes() {
  const waiting = new Set<string>();
  const refusals: string[] = [];
  let settle = () => {};
  const stop = onOutbox(({ id, pending, failed }) => {
    if (pending || !waiting.delete(id)) return;
    if (failed) refusals.push(id);
    if (!waiting.size) settle();
  });
  return {
    expect: (id: string) => void waiting.add(id),
    forget: (id: string) => void waiting.delete(id),
    /** Ids of the messages that the server refused. */
    async refused(): Promise<readonly string[]> {
      if (waiting.size && network.isOnline()) {
        await new Promise<void>((resolve) => {
          settle = resolve;
          setTimeout(resolve, PATIENCE_MS);
        });
      }
      stop();
      return refusals;
    },
  };
}
