/*
 * Passes broadcasts and presence changes on to the channels that share a topic. `Topics` creates a
 * `Topic` when its first channel enters and drops it when the last one leaves. Each topic keeps
 * two collections: the channels that listen, and the presence entries of those that have shown
 * one. Leaving also withdraws the entry, so the remaining channels hear about it.
 */
import { randomBytes } from 'node:crypto';
import type { Row } from '../db/types.ts';
import type { Channel } from './channel.ts';
import { type Broadcast, type Version, writeBroadcast } from './frames.ts';

type Entries = Record<string, { metas: Row[] }>;

/** One topic, with the channels that listen to it and those that are present on it. */
export class Topic {
  readonly channels = new Set<Channel>();
  private present = new Map<Channel, Row>();

  constructor(readonly name: string) {}

  send(broadcast: Broadcast, except?: Channel) {
    // The text differs only by protocol version, so it is written once for each version in use. A
    // null result is kept too, and `has` finds it, so it is not computed again for the next
    // channel.
    const texts = new Map<Version, ReturnType<typeof writeBroadcast>>();
    for (const channel of this.channels) {
      if (channel === except || !channel.rights.hear) continue;
      const { version } = channel.connection;
      const text = texts.has(version)
        ? texts.get(version)
        : writeBroadcast(version, `realtime:${this.name}`, broadcast);
      texts.set(version, text ?? null);
      if (text) channel.connection.send(text);
    }
  }

  /** Sets the presence data of a channel. Null removes it. */
  show(channel: Channel, entry: Row | null) {
    const before = this.present.get(channel);
    if (!before && !entry) return;
    const now = entry && { ...entry, phx_ref: randomBytes(9).toString('base64url') };
    if (now) this.present.set(channel, now);
    else this.present.delete(channel);
    const under = (meta: Row | null | undefined): Entries => (meta ? { [channel.presenceKey]: { metas: [meta] } } : {});
    // An entry that replaces another is on both sides: the old one in `leaves`, the new one with a
    // fresh `phx_ref` in `joins`.
    const difference = { joins: under(now), leaves: under(before) };
    for (const other of this.channels) if (other.seesPresence) other.push('presence_diff', difference);
  }

  /**
   * Channels with the same presence key are merged: two of them give one entry with two `metas`.
   */
  everyone(): Entries {
    const entries = new Map<string, { metas: Row[] }>();
    for (const [{ presenceKey }, meta] of this.present) {
      const entry = entries.get(presenceKey);
      if (entry) entry.metas.push(meta);
      else entries.set(presenceKey, { metas: [meta] });
    }
    return Object.fromEntries(entries);
  }
}

/** All topics with at least one channel. A private and a public topic of the same name are separate. */
export class Topics {
  private all = new Map<string, Topic>();
  private place = (name: string, isPrivate: boolean) => `${isPrivate ? 'private' : 'public'} ${name}`;

  find = (name: string, isPrivate: boolean) => this.all.get(this.place(name, isPrivate));

  enter(channel: Channel, name: string, isPrivate: boolean): Topic {
    const topic = this.find(name, isPrivate) ?? new Topic(name);
    this.all.set(this.place(name, isPrivate), topic);
    topic.channels.add(channel);
    return topic;
  }

  leave(channel: Channel, topic: Topic, isPrivate: boolean) {
    // The channel goes first, so it is not sent its own departure. `isPrivate` must be the same as
    // in `enter`, or the emptied topic stays in the map.
    topic.channels.delete(channel);
    topic.show(channel, null);
    if (topic.channels.size === 0) this.all.delete(this.place(topic.name, isPrivate));
  }
}
