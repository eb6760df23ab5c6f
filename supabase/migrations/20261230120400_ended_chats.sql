-- Nobody can create a group under the id of a deleted one: what its former members had written offline would go there.

create table private.ended_chats (id uuid primary key);
comment on table private.ended_chats is 'The ids of deleted chats.';

create function private.end_chat() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.ended_chats values (old.id);
  return null;
end $$;
create trigger end_chat after delete on public.conversations for each row execute function private.end_chat();

-- After the insert, because that waits for a deletion that still runs.
create function private.refuse_ended_chat() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from private.ended_chats e where e.id = new.id) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  return null;
end $$;
create trigger refuse_ended_chat after insert on public.conversations
  for each row execute function private.refuse_ended_chat();
