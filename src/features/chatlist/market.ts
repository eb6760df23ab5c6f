/** The user's part in the market: whether they have a shop, and their chats with customers and shops. */
import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { marketFlags } from '@/messaging/chatService';
import { refresh } from '@/messaging/list/chatList';
import type { ChatListRow } from '@/messaging/types';
import { provided } from '@/shell/provided';
import { isMarketChat, type MarketFlags } from './shownChats';

/** Whether the account had a market the last time, so that the chats don't move down when the answer arrives. */
const LAST = 'market';

export function useMarket(chats: readonly ChatListRow[] | null, myId: string) {
  const [hasShop, setHasShop] = useState(false);
  const [flags, setFlags] = useState<MarketFlags>(new Map());
  const market = useMemo(() => chats?.filter((row) => isMarketChat(row, flags)) ?? [], [chats, flags]);
  const hasBusiness = !!chats?.some(({ kind }) => kind === 'business');
  const [knowsShop, setKnowsShop] = useState(false);
  const [knowsFlags, setKnowsFlags] = useState(false);
  const isKnown = !!chats && knowsShop && (knowsFlags || !hasBusiness);
  const exists = hasShop || market.length > 0 || (!isKnown && readPref(LAST, '') === '1');
  useEffect(() => {
    if (isKnown) writePref(LAST, exists ? '1' : '');
  }, [isKnown, exists]);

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
          setKnowsShop(true);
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
        (rows) => {
          setFlags(new Map(rows.map((row) => [row.conversation_id, { order: row.has_order, issue: row.issue }])));
          setKnowsFlags(true);
        },
        () => {},
      );
    }, [exists, hasBusiness]),
  );
  return { hasShop, flags, market, exists };
}
