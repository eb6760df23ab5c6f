/**
 * The messages of one open chat, newest first, from the device, the backend, the live feed and the outbox. Owns the knowledge
 * of where the list has no holes: while the phone was away any number of messages may have come.
 */
import { serverNow, supabase } from '@/foundation/backend/backend';
import { deletedAt, isHidden } from '../actionQueue';
import { asDeleted, isSettled, mergeMessages, ms, reaches, vanished } from '../mergeMessages';
import { loadMessages, unlockList } from '../messageService';
import { isRetracted } from '../outbox/outbox';
import { removeMessages } from '../searchIndex';
import type { IsoTime, Message } from '../types';
import type { CachedPage } from './roomCache';

const PAGE = 50;
/** After missing more pages than this, the chat starts again from the newest messages. */
const MAX_PAGES = 5;
/** Limit of messages known only from the live feed. With more of them, checking them would need more than one page. */
const MAX_UNPROVED = 40;
/** A phone does not know the backend's time to the second. */
const SLACK_MS = 5000;

type Mark = Pick<Message, 'id' | 'created_at'>;
type Told = Map<string, Message>;
/** Where a chat without messages is complete. */
const BEGINNING: Mark = { id: '', created_at: new Date(0).toISOString() };

export interface Loaded {
  messages: Message[];
  hasMore: boolean;
}

export class RoomMessages {
  list: Message[] | null = null;
  /** The latest time, in ms, of a message of somebody else that the backend gave. */
  newestFromOthers = 0;
  private readonly serverKnown = new Set<string>();
  private readonly local = new Set<string>();
  /** No message before this one is missing. What the live feed brings does not move it: only reading without a gap does. */
  private complete: Mark | undefined;
  /** Where it was complete before, until it is known what became of the older messages meanwhile. */
  private unchecked: Mark | undefined;
  /** The time, in ms, up to which the held messages are known to match the backend. */
  private currentAt = 0;
  /** For each page on its way, what the live feed has told since it was asked for: the page knows less of it. */
  private readonly reads = new Set<Told>();

  constructor(
    private readonly conv: string,
    private readonly uid: string,
    private readonly changed: () => void,
  ) {}

  /** From where to go on when the chat is opened next. */
  get completeUpTo(): IsoTime | undefined {
    return (this.unchecked ?? this.complete)?.created_at;
  }

  private set(list: Message[] | null): void {
    if (list === this.list) return;
    this.list = list;
    this.changed();
  }

  merge(messages: readonly Message[], fromServer = false): void {
    const batch = messages.flatMap((message) => {
      const { id } = message;
      if (isRetracted(id) || isHidden(id, this.uid)) return [];
      const at = deletedAt(id, this.uid);
      return at ? asDeleted(message, at) : message;
    });
    if (!batch.length) return;
    if (fromServer) {
      const others = batch.filter(({ sender_id }) => sender_id !== this.uid);
      this.newestFromOthers = Math.max(this.newestFromOthers, ...others.map(({ created_at }) => ms(created_at)));
    }
    const { serverKnown, local } = this;
    this.set(mergeMessages(this.list, batch, { fromServer, serverKnown, local, now: serverNow() }));
  }

  /**
   * Merges a message from the outbox. It may arrive long after the live feed reported the same message, which may have been
   * edited or deleted since: then only the paths of its files are taken.
   */
  hearOutbox(message: Message): void {
    const held = this.list?.find(({ id }) => id === message.id);
    if (held ? !isSettled(held) : !this.serverKnown.has(message.id)) this.merge([message]);
    else if (held && !held.deleted_at && isSettled(message)) {
      this.merge([{ ...held, localUri: message.localUri, localThumb: message.localThumb }]);
    }
  }

  /** Takes in changes of messages that are held. Others would lie before the list, with a hole in between. */
  private mergeHeld(messages: readonly Message[]): void {
    const ids = new Set(messages.map(({ id }) => id));
    const held = new Set(this.list?.filter(({ id }) => ids.has(id)).map(({ id }) => id));
    this.merge(
      messages.filter(({ id }) => held.has(id)),
      true,
    );
  }

  takeCached({ messages, complete }: CachedPage): void {
    const held = new Set(this.list?.map(({ id }) => id));
    const missing = messages.filter(({ id }) => !held.has(id));
    if (missing.length) this.merge(missing);
    if (this.complete || !complete) return;
    this.complete = complete;
    // Whatever was stored was read later than that.
    this.currentAt = ms(complete.created_at);
  }

  /** Takes in what the live feed tells. */
  receive(message: Message, isNew: boolean): void {
    for (const told of this.reads) told.set(message.id, message);
    if (isNew) this.merge([message], true);
    else this.mergeHeld([message]);
  }

  drop(ids: readonly string[]): void {
    if (!ids.length || !this.list) return;
    const gone = new Set(ids);
    const list = this.list.filter(({ id }) => !gone.has(id));
    if (list.length < this.list.length) this.set(list);
    removeMessages(this.conv, ids);
  }

  private async read<T>(work: (told: Told) => Promise<T>): Promise<T> {
    const told: Told = new Map();
    this.reads.add(told);
    try {
      return await work(told);
    } finally {
      this.reads.delete(told);
    }
  }

  private take(page: readonly Message[], told: Told): void {
    this.merge(
      page.map((message) => told.get(message.id) ?? message),
      true,
    );
  }

  /** Reads back from the newest message to where nothing is missing. */
  loadNewest(): Promise<Loaded> {
    return this.read(async (told) => {
      this.currentAt ||= serverNow() - SLACK_MS;
      // A message that arrives during the load may be missing from its pages without being deleted.
      const isKnown = ({ id }: Message) => this.serverKnown.has(id) || !this.local.has(id);
      const before = new Set(this.list?.filter(isKnown).map(({ id }) => id));
      const loaded: Message[] = [];
      let isClosed = false;
      let hasMore = true;
      while (hasMore && !isClosed && loaded.length < PAGE * MAX_PAGES) {
        const page = await loadMessages(this.conv, { limit: PAGE, before: loaded.at(-1)?.created_at });
        loaded.push(...page);
        this.take(page, told);
        hasMore = page.length === PAGE;
        isClosed = !this.complete || reaches(page, PAGE, this.complete);
      }
      const isGapless = !hasMore || (this.complete && isClosed);
      if (!this.list) this.set([]);
      const known = this.list!.filter(({ id }) => before.has(id) && !told.has(id));
      // The first page begins with the newest message that there is, so what stands above it is gone as well.
      const newest = ms(loaded[0]?.created_at);
      const above = known.filter((message) => newest && isSettled(message) && ms(message.created_at) > newest);
      this.drop([...vanished(known, loaded, !hasMore), ...above.map(({ id }) => id)]);
      if (!isGapless) this.cutBefore(loaded.at(-1)!);
      this.unchecked = isGapless && hasMore ? (this.unchecked ?? this.complete) : undefined;
      this.complete = loaded[0] ?? BEGINNING;
      return { messages: loaded, hasMore };
    });
  }

  /** What is older can be loaded again from there, without a hole. */
  private cutBefore({ created_at }: Mark): void {
    const start = ms(created_at);
    const list = this.list!.filter((message) => !isSettled(message) || ms(message.created_at) >= start);
    if (list.length < this.list!.length) this.set(list);
  }

  /** What the live feed brought since the list was complete, newest first. */
  private unproved(): Message[] {
    const end = ms(this.complete?.created_at);
    const isHeard = (message: Message) => this.serverKnown.has(message.id) && ms(message.created_at) > end;
    return this.list?.filter((message) => isSettled(message) && isHeard(message)) ?? [];
  }

  /** Whether it is time to read though the live feed told everything: a message of which it did not tell may be missing. */
  get isDoubtful(): boolean {
    const isUnconfirmed = ({ id }: Message) => this.local.has(id) && !this.serverKnown.has(id);
    if (this.list?.some((message) => isSettled(message) && isUnconfirmed(message))) return true;
    return !!this.complete && this.unproved().length >= MAX_UNPROVED;
  }

  has = (id: string): boolean => !!this.list?.some((message) => message.id === id);

  /** Reads what came since the list was complete, but for what it holds. False when that is more than a page, or not known. */
  async catchUp(): Promise<boolean> {
    const { complete } = this;
    if (!complete) return false;
    const since = new Date(ms(complete.created_at) + 1).toISOString();
    return this.read(async (told) => {
      const held = this.unproved().slice(0, PAGE);
      const page = await loadMessages(this.conv, { since, limit: PAGE, except: held.map(({ id }) => id) });
      this.take(page, told);
      const from = page.length < PAGE ? ms(since) : ms(page.at(-1)!.created_at);
      // One millisecond later there may be a message, but none in between.
      const touches = this.complete && from <= ms(this.complete.created_at) + 1;
      for (const newest of [page[0], held[0]]) {
        if (touches && newest && ms(newest.created_at) > ms(this.complete!.created_at)) this.complete = newest;
      }
      return page.length < PAGE;
    });
  }

  /** Whether a message of that time would be in the list. */
  holds(time: IsoTime): boolean {
    const oldest = this.complete && this.list?.findLast(isSettled);
    return !!oldest && ms(oldest.created_at) <= ms(time);
  }

  /** Reads what became of the held messages, also of those that no page shows again. */
  async readChanges(): Promise<void> {
    const oldest = this.list?.findLast(isSettled);
    if (!oldest || !this.currentAt) return;
    const since = `gte."${new Date(this.currentAt).toISOString()}"`;
    const startedAt = serverNow() - SLACK_MS;
    const { unchecked } = this;
    await this.read(async (told) => {
      const { data } = await supabase
        .from('messages')
        .select('*')
        .eq('conversation_id', this.conv)
        .gte('created_at', oldest.created_at)
        .or(`edited_at.${since},deleted_at.${since}`)
        .throwOnError();
      const changed = await unlockList(data as Message[]);
      this.mergeHeld(changed.map((message) => told.get(message.id) ?? message));
    });
    this.currentAt = startedAt;
    if (!unchecked || unchecked !== this.unchecked) return;
    this.unchecked = undefined;
    if (unchecked.id !== this.complete?.id) this.changed();
  }

  /** Tries once more those that did not open: their sender's key may not have come, or the user's own were brought back since. */
  async openAgain(): Promise<void> {
    const locked = this.list?.flatMap(({ envelope, ...message }) => (envelope ? { ...message, body: envelope } : []));
    if (!locked?.length) return;
    await this.read(async (told) => {
      const opened = (await unlockList(locked)).filter(({ id, e2e }) => e2e === 'ok' && !told.has(id));
      this.mergeHeld(opened);
    });
  }

  /** The page before the oldest message; null when there is nothing to go on from. */
  async loadOlder(): Promise<Loaded | null> {
    const oldest = this.complete && this.list?.findLast(isSettled);
    if (!oldest) return null;
    return this.read(async (told) => {
      const messages = await loadMessages(this.conv, { limit: PAGE, before: oldest.created_at });
      // The list may have begun anew meanwhile, far from this page.
      if (!this.list?.some(({ id }) => id === oldest.id)) return null;
      this.take(messages, told);
      return { messages, hasMore: messages.length === PAGE };
    });
  }
}
