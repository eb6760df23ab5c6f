import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useMemo } from 'react';
import type { PersonInfo } from '@/messaging/chatService';
import { session } from '@/session/sessionState';
import { partnerOf, type SetPartner } from './partner';

const NOBODY = partnerOf('');

/**
 * The person's row while this screen is open, and the way to replace it at once after a change such as a block. Null before
 * the first answer, and without an id.
 */
export function usePartnerInfo(id: string | null | undefined): [PersonInfo | null, SetPartner] {
  const partner = useMemo(() => (id ? partnerOf(id) : NOBODY), [id]);
  useEffect(() => {
    if (partner !== NOBODY && id !== session.get().user?.id) return partner.watch();
  }, [partner, id]);
  useFocusEffect(useCallback(() => (partner === NOBODY ? undefined : partner.poll()), [partner]));
  return [partner.info.use(), partner.set];
}
