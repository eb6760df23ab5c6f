/** The posts of the open channel: the newest page, older pages on demand, and new posts as they arrive. */
import { useCallback, useEffect, useRef, useState } from 'react';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { openChannel } from '@/messaging/live/liveChannel';
import { type ChannelPost, channelFeed, PAGE, reactToPost } from './channelService';
import { nextReaction, withNewest, withOlder, withReaction } from './feedRules';

type Posts = readonly ChannelPost[];

export function useFeed(channel: string) {
  const [posts, setPosts] = useState<Posts>();
  const [hasFailed, setFailed] = useState(false);
  /** The displayed posts, up to date even between two renders. */
  const held = useRef<Posts>(undefined);
  const [isWhole, setWhole] = useState(false);
  const isLoadingOlder = useRef(false);
  /**
   * Number of the latest request or reaction. Responses to earlier
   * requests are ignored, because they would revert newer data.
   */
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
      // If the list was reloaded in the meantime, the older page does not fit.
      if (now?.at(-1)?.id === oldest.id) {
        setWhole(page.length < PAGE);
        show(withOlder(now, page));
      }
    } catch {
      // The next time the user scrolls to the top, the request is repeated.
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
      // Reload even after a failure, because other people may have reacted too.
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
    /** All posts down to the oldest are loaded. */
    isWhole,
    failed: hasFailed && !posts,
    refresh,
    loadOlder,
    react,
    remove,
  };
}
