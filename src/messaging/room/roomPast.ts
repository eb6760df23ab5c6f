/**
 * A stretch of an open chat far before its newest messages. It is shown in their place after a jump there, because loading
 * all that lies between could take thousands of messages, and grows in both directions until it meets them.
 */
import { serverNow } from '@/foundation/backend/backend';
import { isSettled, mergeMessages, ms } from '../mergeMessages';
import { loadMessages, loadMessagesAfter } from '../messageService';
import type { IsoTime, Message } from '../types';
import type { Loaded, RoomMessages } from './roomMessages';

const PAGE = 50;
/** So few newer ones at first that the list draws the wanted message at once. */
const NEWER_AT_FIRST = 6;

export class RoomPast {
  /** Null while the newest messages are shown. */
  list: Message[] | null = null;
  hasMore = true;
  /** How often one part of the chat has taken the place of another. */
  jumps = 0;
  private serverKnown = new Set<string>();

  constructor(
    private readonly conv: string,
    private readonly newest: RoomMessages,
    private readonly changed: () => void,
  ) {}

  private merge(messages: readonly Message[], fromServer: boolean): void {
    const { list, serverKnown } = this;
    const next = mergeMessages(list, messages, { fromServer, serverKnown, now: serverNow() });
    if (next === list) return;
    this.list = next;
    this.changed();
  }

  /** Gives what was loaded. Rejects when that is not possible; then all stays as it was. */
  async open(time: IsoTime): Promise<Message[]> {
    const [older, newer] = await Promise.all([
      loadMessages(this.conv, { limit: PAGE, before: new Date(ms(time) + 1).toISOString() }),
      loadMessagesAfter(this.conv, time, NEWER_AT_FIRST),
    ]);
    this.jumps++;
    this.list = null;
    this.serverKnown = new Set();
    this.hasMore = older.length === PAGE;
    this.merge([...newer, ...older], true);
    return [...newer, ...older];
  }

  close(): void {
    if (!this.list) return;
    this.jumps++;
    this.list = null;
    this.changed();
  }

  async loadOlder(): Promise<Loaded | null> {
    const { list } = this;
    const oldest = list?.at(-1);
    if (!oldest) return null;
    const messages = await loadMessages(this.conv, { limit: PAGE, before: oldest.created_at });
    // The user may have jumped elsewhere meanwhile.
    if (this.list?.at(-1)?.id !== oldest.id) return null;
    this.hasMore = messages.length === PAGE;
    this.merge(messages, true);
    return { messages, hasMore: this.hasMore };
  }

  /** Once the stretch meets the newest messages, they are one list again. Null when there is nothing to go on from. */
  async loadNewer(): Promise<Message[] | null> {
    const from = this.list?.[0];
    if (!from) return null;
    const messages = await loadMessagesAfter(this.conv, from.created_at, PAGE);
    if (this.list?.[0]?.id !== from.id) return null;
    const end = this.newest.list?.findLast(isSettled);
    const meets = messages.length < PAGE || (end && ms(messages[0]!.created_at) >= ms(end.created_at));
    if (meets) {
      const whole = [...messages, ...this.list];
      this.list = null;
      this.newest.merge(whole, true);
      this.changed();
    } else this.merge(messages, true);
    return messages;
  }

  /** Takes in changes of messages that it holds; gives the others. */
  change(messages: readonly Message[], fromServer: boolean): Message[] {
    const ids = new Set(this.list?.map(({ id }) => id));
    const held = messages.filter(({ id }) => ids.has(id));
    if (held.length) this.merge(held, fromServer);
    return messages.filter(({ id }) => !ids.has(id));
  }

  drop(ids: readonly string[]): void {
    const list = this.list?.filter(({ id }) => !ids.includes(id));
    if (!list || list.length === this.list!.length) return;
    this.list = list;
    this.changed();
  }
}
