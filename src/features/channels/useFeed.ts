/** The updates of the open channel: its newest page, older ones on demand, and those that come while it is open. */
import { useCallback, useEffect, useRef, useState } from 'react';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { openChannel } from '@/messaging/live/liveChannel';
import { type ChannelPost, channelFeed, PAGE, reactToPost } from './channelService';
import { nextReaction, withNewest, withOlder, withReaction } from './feedRules';

type Posts = readonly ChannelPost[];

export function useFeed(channel: string) {
  const [posts, setPosts] = useState<Posts>();
  const [hasFailed, setFailed] = useState(false);
  /** What is shown, also between two renders. */
  const held = useRef<Posts>(undefined);
  const [isWhole, setWhole] = useState(false);
  const isLoadingOlder = useRef(false);
  /** An answer from before a newer request or reaction would undo what is shown since. */
  const latest = useRef(0);
  const reacting = useRef(0);

  const show = useCallback((next: Posts | undefined) => {
    held.current = next;
    setPosts(next);
  }, []);

  const refresh = useCallback(async () => {
    latest.current += 1;
    const mine = latest.current;
    setFailed(false);
    try {
      const page = await channelFeed(channel);
      if (mine !== latest.current) return;
      const next = withNewest(held.current, page);
      if (next.length === page.length) setWhole(page.length < PAGE);
      show(next);
    } catch {
      if (mine === latest.current) setFailed(true);
    }
  }, [channel, show]);

  useEffect(() => {
    refresh();
    const filter = `channel_id=eq.${channel}`;
    const live = openChannel(`channel-posts-${channel}`, {
      rows: [{ table: 'channel_posts', event: 'INSERT', filter, select: ['id'], onRow: refresh }],
      onRowsFlow: refresh,
    });
    return live.close;
  }, [channel, refresh]);
  useEffect(() => (hasFailed ? onNetworkBack(refresh) : undefined), [hasFailed, refresh]);

  const loadOlder = async () => {
    const oldest = held.current?.at(-1);
    if (!oldest || isWhole || isLoadingOlder.current) return;
    isLoadingOlder.current = true;
    try {
      const page = await channelFeed(channel, oldest.created_at);
      const now = held.current;
      // Otherwise the list was reloaded meanwhile, and the older page doesn't fit.
      if (now?.at(-1)?.id === oldest.id) {
        setWhole(page.length < PAGE);
        show(withOlder(now, page));
      }
    } catch {
      // Scrolling there again asks again.
    }
    isLoadingOlder.current = false;
  };

  const react = useCallback(
    async (id: string, emoji: string) => {
      const post = held.current?.find((one) => one.id === id);
      if (!post) return;
      const next = nextReaction(post, emoji);
      latest.current += 1;
      reacting.current += 1;
      show(held.current?.map((one) => (one === post ? withReaction(post, next) : one)));
      await reactToPost(id, next).catch(() => {});
      reacting.current -= 1;
      // Whether it succeeded or not: the counts of the others have changed too.
      if (!reacting.current) refresh();
    },
    [refresh, show],
  );
  const remove = (id: string) => {
    show(held.current?.filter((post) => post.id !== id));
    refresh();
  };

  return {
    posts,
    /** The oldest update is among them. */
    isWhole,
    failed: hasFailed && !posts,
    refresh,
    loadOlder,
    react,
    remove,
  };
}
