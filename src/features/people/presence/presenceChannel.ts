/**
 * The private channel on which one person's presence is told. It stays joined until it is closed here: the client itself
 * joins again after a lost connection, but never what the service has closed, and a refused channel it tries for ever.
 */
import type { RealtimeChannel } from '@supabase/supabase-js';
import { supabase } from '@/foundation/backend/backend';
import { retryDelay } from './presenceRules';

/** The client still holds the channel that was here before. */
const STILL_LEAVING_MS = 1000;
const FIRST_CLOSED_MS = 5000;

interface Options {
  /** The name under which this side appears; without one it only watches. */
  key?: string;
  /** Signs up for events; what is wrapped in `hear` stays silent once the channel was replaced. */
  listen(
    channel: RealtimeChannel,
    listener: <Args extends unknown[]>(fn: (...args: Args) => void) => (...args: Args) => void,
  ): void;
  onJoined(): void;
  /** After each end of the stay, also one that the client mends by itself. */
  onLost(): void;
}

export interface PresenceChannel {
  open(): void;
  close(): void;
  /** Only while it is joined. */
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
    // Whoever joins without the token joins as a visitor.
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
