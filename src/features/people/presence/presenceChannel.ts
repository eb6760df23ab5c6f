/**
 * The private realtime channel with one person's presence. It stays joined until `close`: the client library rejoins
 * after a lost connection, but not after the service closed the channel, and it retries a refused channel forever.
 */
import type { RealtimeChannel } from '@supabase/supabase-js';
import { supabase } from '@/foundation/backend/backend';
import { retryDelay } from './presenceRules';

/** Delay before retrying while the client is still leaving the previous channel of the same name. */
const STILL_LEAVING_MS = 1000;
const FIRST_CLOSED_MS = 5000;

interface Options {
  /** The presence key of this side. Without one it only watches. */
  key?: string;
  /** Adds the event listeners. Those wrapped in `listener` stay silent once the channel was replaced. */
  listen(
    channel: RealtimeChannel,
    listener: <Args extends unknown[]>(fn: (...args: Args) => void) => (...args: Args) => void,
  ): void;
  onJoined(): void;
  /** Called whenever the channel is no longer joined, even if the client library reconnects by itself. */
  onLost(): void;
}

export interface PresenceChannel {
  open(): void;
  close(): void;
  /** The channel, but only while it is joined. */
  joined(): RealtimeChannel | undefined;
}

export function presenceChannel(person: string, { key = '', listen, onJoined, onLost }: Options): PresenceChannel {
  const name = `presence:${person}`;
  let channel: RealtimeChannel | undefined;
  let isWanted = false;
  let isOpening = false;
  let isJoined = false;
  let failures = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;

  function openIn(delay: number) {
    clearTimeout(retry);
    retry = setTimeout(() => {
      retry = undefined;
      open();
    }, delay);
  }

  async function open() {
    isWanted = true;
    if (channel || isOpening || retry !== undefined) return;
    isOpening = true;
    // Without the token, the user would join as an anonymous visitor.
    await supabase.realtime.setAuth().catch(() => {});
    isOpening = false;
    if (!isWanted) return;
    if (supabase.getChannels().some(({ topic }) => topic === `realtime:${name}`)) return openIn(STILL_LEAVING_MS);
    const own = supabase.channel(name, {
      // A channel that announces the user's own presence needs no presence events back.
      config: { private: true, broadcast: { self: false }, presence: { key, enabled: !key } },
    });
    channel = own;
    listen(own, (fn) => (...args) => {
      if (own === channel) fn(...args);
    });
    own.subscribe((status) => {
      if (own === channel) heardStatus(own, status);
    });
  }

  function heardStatus(own: RealtimeChannel, status: string) {
    isJoined = status === 'SUBSCRIBED';
    if (isJoined) {
      failures = 0;
      return onJoined();
    }
    onLost();
    if (status === 'CLOSED') {
      channel = undefined;
      failures += 1;
      openIn(failures === 1 ? FIRST_CLOSED_MS : retryDelay(failures - 1));
    } else if (status === 'CHANNEL_ERROR' && supabase.realtime.isConnected()) {
      channel = undefined;
      supabase.removeChannel(own).catch(() => {});
      failures += 1;
      openIn(retryDelay(failures));
    }
  }

  return {
    open,
    close() {
      isWanted = false;
      clearTimeout(retry);
      retry = undefined;
      const own = channel;
      if (!own) return;
      channel = undefined;
      isJoined = false;
      supabase.removeChannel(own).catch(() => {});
      onLost();
    },
    joined: () => (isJoined ? channel : undefined),
  };
}
