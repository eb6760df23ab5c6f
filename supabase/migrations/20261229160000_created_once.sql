-- Groups and communities get the id that the app has chosen, so that a retry after a lost response makes no second one.

drop function public.create_group(text, uuid[]);
create function public.create_group(title text, members uuid[] default '{}', new_id uuid default null) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  conv uuid;
begin
  -- Waits for a first request that still runs.
  insert into public.conversations as c (id, kind, title, owner)
    values (coalesce(new_id, gen_random_uuid()), 'group', trim(create_group.title), me)
    on conflict (id) do nothing returning c.id into conv;
  if conv is null then
    return private.made_before(new_id, me);
  end if;
  insert into private.chat_heads (conversation_id) values (conv);
  perform private.let_in(conv, array[me], 'admin', by_choice => true);
  perform private.let_in(conv, private.willing(me, array_remove(members, me)));
  perform private.say(conv, 'created', private.name_in(conv, me), trim(create_group.title));
  return conv;
end $$;

drop function public.create_community(text, text);
create function public.create_community(title text, about text, new_id uuid default null) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  -- Chats are locked in the order of their ids, and everybody who joins a group also joins the announcements group. This
  -- prefix makes the announcements group the last one to be locked.
  cid uuid := overlay(coalesce(new_id, gen_random_uuid())::text placing 'ffffffff' from 1);
begin
  insert into public.conversations (id, kind, title, description, owner, admins_only, community_id)
    values (cid, 'group', trim(create_community.title), trim(coalesce(about, '')), me, true, cid)
    on conflict (id) do nothing;
  if not found then
    return private.made_before(cid, me);
  end if;
  insert into private.chat_heads (conversation_id) values (cid);
  perform private.let_in(cid, array[me], 'admin', by_choice => true);
  perform private.say(cid, 'created', private.name_in(cid, me), trim(create_community.title));
  return cid;
end $$;

create function private.made_before(conv uuid, person uuid) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not exists (select from public.conversations c where c.id = conv and c.kind = 'group' and c.owner = person) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  return conv;
end $$;
comment on function private.made_before(uuid, uuid) is
  'The id of a group that this person has created already. Raises an error when it belongs to somebody else.';

grant execute on function
  public.create_group(text, uuid[], uuid), public.create_community(text, text, uuid) to authenticated;
