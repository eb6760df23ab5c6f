import { Avatar, GroupAvatar } from '@/features/people';
import { isNotesChat } from '@/messaging/list/chatNames';
import type { ChatListRow } from '@/messaging/types';

export const AVATAR_SIZE = 52;
/** Where the texts beside an avatar begin, in points. */
export const TEXT_START = 16 + AVATAR_SIZE + 13;

export const ChatAvatar = ({ row }: { row: ChatListRow }) =>
  row.is_group ? (
    <GroupAvatar path={row.photo_path} size={AVATAR_SIZE} isNotes={isNotesChat(row)} />
  ) : (
    <Avatar id={row.other_id ?? ''} name={row.other_name ?? ''} path={row.photo_path} size={AVATAR_SIZE} />
  );
