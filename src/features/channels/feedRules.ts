/** What an open channel shows of its updates, newest first, as pages, reactions and new updates come in. */
import { ms } from '@/messaging/mergeMessages';
import { type ChannelPost, PAGE } from './channelService';

type Posts = readonly ChannelPost[];

const notIn = (posts: Posts) => {
  const ids = new Set(posts.map(({ id }) => id));
  return ({ id }: ChannelPost) => !ids.has(id);
};

/** `page` holds the newest updates as they are now. What it leaves out within its time is gone. */
export function withNewest(held: Posts | undefined, page: Posts): Posts {
  const oldest = page.at(-1);
  if (!held || !oldest || page.length < PAGE) return page;
  const isNew = notIn(page);
  // More came than a page holds: between it and the older ones others are missing, which no scrolling would bring.
  if (held.every(isNew)) return page;
  return [...page, ...held.filter((post) => ms(post.created_at) <= ms(oldest.created_at) && isNew(post))];
}

export const withOlder = (held: Posts, page: Posts): Posts => [...held, ...page.filter(notIn(held))];

/** Choosing the same emoji once more takes it back. */
export const nextReaction = (post: ChannelPost, emoji: string): string | null =>
  post.my_reaction === emoji ? null : emoji;

export function withReaction(post: ChannelPost, emoji: string | null): ChannelPost {
  const reactions = { ...post.reactions };
  const count = (which: string | null, step: number) => {
    if (which) reactions[which] = Math.max(0, (reactions[which] ?? (step < 0 ? 1 : 0)) + step);
  };
  count(post.my_reaction, -1);
  count(emoji, 1);
  for (const which of Object.keys(reactions)) if (!reactions[which]) delete reactions[which];
  return { ...post, reactions, my_reaction: emoji };
}
