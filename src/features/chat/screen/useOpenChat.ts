import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { usePartnerInfo } from '@/features/people';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { useChats } from '@/messaging/list/ChatsProvider';
import { useNotesLabel } from '@/messaging/list/chatNames';
import { ms } from '@/messaging/mergeMessages';
import { useChatRoom } from '@/messaging/room/chatRoom';
import type { ChatMember, Message } from '@/messaging/types';
import { createPlace, type ListPlace } from '../list/place';
import { useGradualMessages } from '../list/useGradualMessages';
import { type ChatFacts, createChatActions } from '../state/chatActions';
import { createChatState, type OpenChat } from '../state/chatState';
import { useFormerMembers } from '../state/formerMembers';
import { chatTitle, isNotes, memberName } from '../state/names';
import { useLater } from '../state/useLater';
import { useSame } from '../state/useSame';
import { endMove, rememberState, stateToRestore } from '../state/widthChange';

const NO_MEMBERS: readonly ChatMember[] = [];
const NO_MESSAGES: readonly Message[] = [];

interface SharedChat {
  chat: OpenChat;
  /** Returns the current state of the chat. The function keeps its identity. */
  latest: () => OpenChat;
  place: ListPlace;
  /** Number of unread messages when the chat was opened; null if the chat list was not loaded yet. */
  unread: number | null;
  /** Time in ms of the newest message that the chat list knew then. */
  listedUpTo: number;
}

/** Everything that the parts of the screen share. */
export function useOpenChat(conv: string, myId: string): SharedChat {
  const { t, lang } = useI18n();
  const now = useRef<ChatFacts>(null!);
  const later = useLater();
  const [{ place, actions, latest }] = useState(() => {
    const factsNow = () => now.current;
    const place = createPlace(factsNow, later);
    const actions = createChatActions(factsNow, place);
    return { place, actions, latest: () => ({ ...now.current, ...actions }) };
  });
  useNotesLabel();
  const row = useChats().chats?.find(({ conversation_id }) => conversation_id === conv);
  const [listed] = useState(() => ({ unread: row ? Number(row.unread) || 0 : null, listedUpTo: ms(row?.last_at) }));
  const user = useMemo(() => ({ id: myId }), [myId]);
  const room = useChatRoom(conv, user);
  const { details, extra } = room;
  const notes = isNotes(details, row);

  const members = details?.members ?? NO_MEMBERS;
  const partner = (!details?.isGroup && members.find(({ id }) => id !== myId)) || null;
  const [partnerInfo, setPartnerInfo] = usePartnerInfo(partner?.id, room.mayRequest);

  const isAway = place.store.use((held) => held.isAway);
  const whole = useMemo(
    () => (notes && room.messages ? room.messages.filter(({ kind }) => kind !== 'system') : room.messages),
    [notes, room.messages],
  );
  const messages = useGradualMessages(whole, isAway || room.isPast ? room.jumps : null);
  const messagesById = useMemo(() => {
    const all = new Map<string, Message>(extra);
    for (const message of messages ?? []) all.set(message.id, message);
    return all;
  }, [messages, extra]);

  // Members reload all the time, mostly for their read times. Rows need a new function only if a name changed.
  const names = useSame(members.map((member): [string, string] => [member.id, memberName(member)]));
  const nameOf = useMemo(() => {
    const byId = new Map(names).set(myId, t.you);
    return (id: string) => byId.get(id) ?? '';
  }, [names, myId, t]);

  const former = useFormerMembers(room.messages ?? NO_MESSAGES, members);
  // The Ruzuvavi team writes without being a member of the chat.
  const team = details?.kind === 'official' && details.title;
  const senderName = useMemo(() => {
    const gone = team || smallText(lang, 'deletedAccount');
    return (id: string) => nameOf(id) || (former.has(id) ? former.get(id) || gone : '');
  }, [nameOf, former, lang, team]);

  const hasAccount = useCallback((id: string) => !former.has(id) || former.get(id) !== undefined, [former]);

  const [state] = useState(() => createChatState(stateToRestore(conv)));
  useEffect(() => {
    endMove();
    return () => rememberState(conv, state.get());
  }, [conv, state]);
  const facts: ChatFacts = {
    conv,
    myId,
    t,
    lang,
    state,
    room,
    title: chatTitle(details, partner, row),
    isNotes: notes,
    isAdmin: details?.me.role === 'admin',
    members,
    partner,
    partnerInfo,
    setPartnerInfo,
    messages,
    messagesById,
    nameOf,
    senderName,
    hasAccount,
  };
  now.current = facts;
  return { chat: { ...facts, ...actions }, latest, place, ...listed };
}
