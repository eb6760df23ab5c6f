/**
 * A channel of the live feed that stays open until it is closed here. The client itself joins again after a lost connection,
 * but never what the service has closed, and it tries a refused channel for ever.
 */
import type { RealtimeChannel } from '@supabase/supabase-js';
import { supabase } from '@/foundation/backend/backend';

export interface RowFeed {
  table: string;
  event: 'INSERT' | 'UPDATE' | 'DELETE' | '*';
  /** Such as `user_id=eq.5`. Without one all rows come that the user may see. */
  filter?: string;
  /** The columns that are used. Without them the whole row comes. */
  select?: string[];
  /** For a deleted row (`gone`) only the primary key is sent, to everybody, and only it can be used as a filter. */
  onRow(row: object, gone: boolean): void;
}

interface Options {
  rows?: readonly RowFeed[];
  /** Hears what other people say on the channel, which then is known by its very name and closed to strangers. */
  onBroadcast?: { event: string; onRow(payload: Record<string, unknown>): void };
  /** Joined. `again`: after a break in which events got lost. */
  onJoined?(again: boolean): void;
  /** From now on no row change is missed; since joining there may have been some. */
  onRowsFlow?(): void;
}

export interface LiveChannel {
  /** What cannot be said at once is not said at all; tells whether it was. */
  say(event: string, payload: object): boolean;
  /** Whether row changes are told now, as far as this device knows. */
  isFlowing(): boolean;
  close(): void;
}

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 30_000;
/** A channel that lasted so long was closed for a reason that has passed, such as a token that ran out. */
const LASTING_MS = 60_000;

/** By name, for the channels on which people speak: the client knows each name once. */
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
    // Whoever joins without the token joins as a visitor.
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
    say(event, payload) {
      if (channel?.state !== 'joined') return false;
      channel.send({ type: 'broadcast', event, payload }).catch(() => {});
      return true;
    },
    isFlowing: () => isOpen && flows && channel?.state === 'joined',
    close,
  };
}
