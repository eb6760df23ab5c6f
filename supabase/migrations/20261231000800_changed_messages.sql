-- After its start, and after each interruption of the live feed, the app asks which messages were edited or deleted meanwhile:
-- the device may have the old texts of any chat.
create index messages_changed on public.messages (conversation_id, greatest(edited_at, deleted_at))
  where greatest(edited_at, deleted_at) is not null;

create function public.changed_messages(since timestamptz) returns table (id uuid, conversation_id uuid, is_deleted boolean)
language sql stable security definer set search_path = '' as $$
  select m.id, m.conversation_id, m.deleted_at is not null from private.my_messages m
  where greatest(m.edited_at, m.deleted_at) >= since
  order by greatest(m.edited_at, m.deleted_at), m.id
$$;
comment on function public.changed_messages(timestamptz) is
  'The messages in all of the caller''s chats that were edited or deleted since this time.';
grant execute on function public.changed_messages(timestamptz) to authenticated;
