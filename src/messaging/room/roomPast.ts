/**
 * An older part of an open chat. After a jump it is shown instead of the newest messages, because loading everything in
 * between could take thousands of messages. It grows in both directions until it reaches the newest ones.
 */
import { serverNow } from '@/foundation/backend/backend';
import { isSettled, mergeMessages, ms } from '../mergeMessages';
import { loadMessages, loadMessagesAfter } from '../messageService';
import type { IsoTime, Message } from '../types';
import type { Loaded, RoomMessages } from './roomMessages';

const PAGE = 50;
/** Only a few newer messages load at first, so that the first render includes the target message. */
const NEWER_AT_FIRST = 6;

export class RoomPast {
  /** Null while the newest messages are shown. */
  list: Message[] | null = null;
  hasMore = true;
  /** Number of switches between parts of the chat. */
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

  /**
   * Shows the messages around this time, and returns them. Rejects, without any change, when they can't be loaded.
   * Changes nothing either if they are no longer wanted when they arrive.
   */
  async open(time: IsoTime, isWanted: () => boolean): Promise<Message[]> {
    const [older, newer] = await Promise.all([
      loadMessages(this.conv, { limit: PAGE, before: new Date(ms(time) + 1).toISOString() }),
      loadMessagesAfter(this.conv, time, NEWER_AT_FIRST),
    ]);
    if (!isWanted()) return [];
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

  /**
   * Loads the next page. When it reaches the newest messages, both lists are merged. Null when there is nothing to
   * continue from.
   */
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

  /** Applies changes to the messages of this part. Returns the other messages. */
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
