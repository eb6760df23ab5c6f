/** The user's part in the market: whether they have a shop, and their chats with customers and shops. */
import { useFocusEffect } from 'expo-router';
import { useCallback, useMemo, useRef, useState } from 'react';
import { marketFlags } from '@/messaging/chatService';
import { refresh } from '@/messaging/list/chatList';
import type { ChatListRow } from '@/messaging/types';
import { provided } from '@/shell/provided';
import { isMarketChat, type MarketFlags } from './shownChats';

export function useMarket(chats: readonly ChatListRow[] | null, myId: string) {
  const [hasShop, setHasShop] = useState(false);
  const [flags, setFlags] = useState<MarketFlags>(new Map());
  const market = useMemo(() => chats?.filter((row) => isMarketChat(row, flags)) ?? [], [chats, flags]);
  const exists = hasShop || market.length > 0;
  const hasBusiness = !!chats?.some(({ kind }) => kind === 'business');

  const known = useRef<boolean>(undefined);
  useFocusEffect(
    useCallback(() => {
      if (!myId) return;
      let isCurrent = true;
      provided.myBusiness?.(myId).then(
        ({ on }) => {
          if (!isCurrent) return;
          // Opening or closing a shop adds or removes the chats with its customers.
          if (known.current !== undefined && known.current !== !!on) refresh();
          known.current = !!on;
          setHasShop(!!on);
        },
        () => {},
      );
      return () => {
        isCurrent = false;
      };
    }, [myId]),
  );
  useFocusEffect(
    useCallback(() => {
      if (!exists && !hasBusiness) return;
      marketFlags().then(
        (rows) =>
          setFlags(new Map(rows.map((row) => [row.conversation_id, { order: row.has_order, issue: row.issue }]))),
        () => {},
      );
    }, [exists, hasBusiness]),
  );
  return { hasShop, flags, market, exists };
}
