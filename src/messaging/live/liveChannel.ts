/**
 * A channel of the live feed that stays open until it is closed here. The client library reconnects after a lost
 * connection, but it never reopens a channel that the service has closed, and it retries a refused one forever.
 */
import type { RealtimeChannel } from '@supabase/supabase-js';
import { supabase } from '@/foundation/backend/backend';

export interface RowFeed {
  table: string;
  event: 'INSERT' | 'UPDATE' | 'DELETE' | '*';
  /** Such as `user_id=eq.5`. Without a filter, the feed sends all rows that the user may see. */
  filter?: string;
  /** The columns to receive. By default, the feed sends whole rows. */
  select?: string[];
  /** For a deleted row (`gone`) only the primary key is sent, to everybody, and only it can be used as a filter. */
  onRow(row: object, gone: boolean): void;
}

interface Options {
  rows?: readonly RowFeed[];
  /** Receives broadcasts from other people. Such a channel is private, and everybody must use exactly the same name. */
  onBroadcast?: { event: string; onRow(payload: Record<string, unknown>): void };
  /** The channel has connected. `again`: after an interruption, in which events were lost. */
  onJoined?(again: boolean): void;
  /** All row changes are delivered from now on. Those since `onJoined` may have been missed. */
  onRowsFlow?(): void;
}

export interface LiveChannel {
  /** Sends a broadcast. Returns false, without a retry, while the channel is not connected. */
  broadcast(event: string, payload: object): boolean;
  /** Whether row changes are being delivered, as far as this device knows. */
  isFlowing(): boolean;
  close(): void;
}

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 30_000;
/**
 * After a connection this long, retries start with the short pause again: the cause was probably temporary, such as an
 * expired token.
 */
const LASTING_MS = 60_000;

/** Closes broadcast channels, by name: the client library allows only one channel of each name. */
const closers = new Map<string, () => void>();

export function openChannel(name: string, { rows = [], onBroadcast, onJoined, onRowsFlow }: Options): LiveChannel {
  let channel: RealtimeChannel | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOpen = true;
  let flows = false;
  let joinedAt = 0;
  let pause = FIRST_PAUSE_MS;

  function close() {
    if (!isOpen) return;
    isOpen = false;
    clearTimeout(timer);
    if (closers.get(name) === close) closers.delete(name);
    if (channel) supabase.removeChannel(channel);
  }

  function joined() {
    const again = joinedAt > 0;
    joinedAt = Date.now();
    flows = false;
    onJoined?.(again);
  }

  function openAgain() {
    if (Date.now() - joinedAt > LASTING_MS) pause = FIRST_PAUSE_MS;
    timer = setTimeout(open, pause);
    pause = Math.min(2 * pause, LONGEST_PAUSE_MS);
  }

  async function open() {
    // Without the token, the channel would connect as an anonymous visitor.
    await supabase.realtime.setAuth();
    if (!isOpen) return;
    const own = onBroadcast
      ? supabase.channel(name, { config: { private: true, broadcast: { self: false } } })
      : supabase.channel(`${name}-${Date.now()}`);
    channel = own;
    for (const { onRow, ...what } of rows) {
      own.on('postgres_changes', { schema: 'public', ...(what as typeof what & { event: '*' }) }, (change) => {
        const gone = change.eventType === 'DELETE';
        if (isOpen) onRow(gone ? change.old : change.new, gone);
      });
    }
    if (onBroadcast)
      own.on('broadcast', { event: onBroadcast.event }, ({ payload }) => onBroadcast.onRow(payload ?? {}));
    own.on('system', {}, ({ extension, status }) => {
      if (!isOpen || extension !== 'postgres_changes') return;
      flows = status === 'ok';
      if (flows) onRowsFlow?.();
    });
    own.subscribe((status, error) => {
      if (!isOpen || own !== channel) return;
      if (status === 'SUBSCRIBED') joined();
      else if (status === 'CLOSED') openAgain();
      else if (/unauthorized/i.test(error?.message ?? '')) close();
    });
  }

  if (onBroadcast) {
    closers.get(name)?.();
    closers.set(name, close);
  }
  open();
  return {
    broadcast(event, payload) {
      if (channel?.state !== 'joined') return false;
      channel.send({ type: 'broadcast', event, payload }).catch(() => {});
      return true;
    },
    isFlowing: () => isOpen && flows && channel?.state === 'joined',
    close,
  };
}
