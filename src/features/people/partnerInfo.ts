import { useIsFocused } from 'expo-router';
import { useEffect, useMemo } from 'react';
import type { PersonInfo } from '@/messaging/chatService';
import { session } from '@/session/sessionState';
import { partnerOf, type SetPartner } from './partner';

const NOBODY = partnerOf('');

/**
 * The person's data while this screen is open, and a function that replaces it at once after a change such as a block.
 * Null before the first response, and without an id. Sends no requests while `mayAsk` is false.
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
