/** Merges pages, new posts and reactions into the posts of an open channel. All lists are newest first. */
import { ms } from '@/messaging/mergeMessages';
import { type ChannelPost, PAGE } from './channelService';

type Posts = readonly ChannelPost[];

const notIn = (posts: Posts) => {
  const ids = new Set(posts.map(({ id }) => id));
  return ({ id }: ChannelPost) => !ids.has(id);
};

/** Merges the current newest page into the loaded posts. Posts that it lacks within its time span have been deleted. */
export function withNewest(held: Posts | undefined, page: Posts): Posts {
  const oldest = page.at(-1);
  if (!held || !oldest || page.length < PAGE) return page;
  const isNew = notIn(page);
  // More new posts came in than fit into a page. Keeping the old posts would leave a gap that no scrolling fills.
  if (held.every(isNew)) return page;
  return [...page, ...held.filter((post) => ms(post.created_at) <= ms(oldest.created_at) && isNew(post))];
}

export const withOlder = (held: Posts, page: Posts): Posts => [...held, ...page.filter(notIn(held))];

/** Choosing the same emoji again removes the reaction. */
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
