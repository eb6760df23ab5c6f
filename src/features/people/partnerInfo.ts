import { useIsFocused } from 'expo-router';
import { useEffect, useMemo } from 'react';
import type { PersonInfo } from '@/messaging/chatService';
import { session } from '@/session/sessionState';
import { partnerOf, type SetPartner } from './partner';

const NOBODY = partnerOf('');

/**
 * The person's row while this screen is open, and the way to replace it at once after a change such as a block. Null before
 * the first answer, and without an id. Until it `mayAsk`, it gives what is known.
 */
export function usePartnerInfo(id: string | null | undefined, mayAsk = true): [PersonInfo | null, SetPartner] {
  const partner = useMemo(() => (id ? partnerOf(id) : NOBODY), [id]);
  const isFollowed = mayAsk && partner !== NOBODY;
  useEffect(() => {
    if (isFollowed && id !== session.get().user?.id) return partner.watch();
  }, [partner, id, isFollowed]);
  const isPolled = useIsFocused() && isFollowed;
  useEffect(() => (isPolled ? partner.poll() : undefined), [partner, isPolled]);
  return [partner.info.use(), partner.set];
}
