-- Chats and their members: one-to-one, groups, chats with a shop, and the service's own; who may do what in them.

create table public.conversations (
  id uuid primary key default gen_random_uuid(),
  kind text not null check (kind in ('direct', 'group', 'business', 'official')),
  title text check (char_length(title) between 1 and 60),
  description text not null default '' check (char_length(description) <= 500),
  notice text not null default '' check (char_length(notice) <= 1000),
  photo_path text check (photo_path like 'g/' || id || '/%'),
  admins_only boolean not null default false,
  approve_joins boolean not null default false,
  adv_privacy boolean not null default false,
  disappear_secs integer not null default 0 check (disappear_secs in (0, 86400, 604800, 7776000)),
  owner uuid references auth.users on delete set null,
  perms jsonb not null default '{}' check (jsonb_typeof(perms) = 'object'),
  community_id uuid,
  pair uuid[] check (cardinality(pair) = 2),
  created_at timestamptz not null default now(),
  check ((kind in ('direct', 'business')) = (pair is not null)),
  check ((kind = 'group') = (title is not null)),
  constraint conversations_pair unique (pair, kind)
);
comment on table public.conversations is 'One chat. Members read it; procedures change it.';
comment on column public.conversations.pair is
  'The two people of a one-to-one chat, so that each pair has one: the lower id first, or the customer and then the seller.';
create index conversations_owner on public.conversations (owner);

create table public.conversation_members (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  role text not null default 'member' check (role in ('member', 'admin')),
  nickname text not null default '' check (char_length(nickname) <= 40),
  pinned_at timestamptz,
  muted_until timestamptz,
  marked_unread boolean not null default false,
  archived boolean not null default false,
  notif_sound text not null default '' check (notif_sound in ('', 'chime', 'drum', 'pop', 'bell')),
  cleared_at timestamptz not null,
  hidden boolean not null default false,
  receipts text check (receipts in ('on', 'off')),
  restricted_until timestamptz,
  last_read_at timestamptz,
  last_delivered_at timestamptz not null,
  spoke boolean not null default false,
  came boolean not null default false,
  joined_at timestamptz not null,
  unique (conversation_id, user_id)
) with (fillfactor = 80);
comment on table public.conversation_members is
  'Who is in a chat now. The members of a chat see each other''s rows, live feed included, but not the columns with their own '
  'choices for it: those come with my_chats, chat_details and public.chat_signals.';
comment on column public.conversation_members.cleared_at is
  'Messages up to here are gone for this member. Set on joining too: a newcomer sees what is said from then on.';
comment on column public.conversation_members.last_read_at is
  'How far the others may know that this member read; null while that is hidden. The real point is in private.read_points.';
comment on column public.conversation_members.came is
  'Joined by their own act. Anybody may be put into a group by others, and opens nothing of theirs to its members by that.';
create index conversation_members_user on public.conversation_members (user_id);
create index conversation_members_hidden on public.conversation_members (conversation_id) where hidden;

create table private.chat_heads (
  conversation_id uuid primary key references public.conversations on delete cascade,
  last_at timestamptz not null default date_trunc('milliseconds', clock_timestamp()),
  counted bigint not null default 0,
  members integer not null default 0
) with (fillfactor = 50);
comment on table private.chat_heads is
  'What moves with every message of a chat: the newest time given out, and how many messages ever counted as unread for '
  'others. Its row is the lock of the chat: messages, and changes to the chat or its members, come one after the other. Who '
  'needs several locks takes this one first, also before a message''s, then conversation_members, then read_points.';

create function private.lock_chats(variadic convs uuid[]) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from private.chat_heads h where h.conversation_id = any (convs) order by h.conversation_id for update;
end $$;

create table private.read_points (
  conversation_id uuid not null,
  user_id uuid not null,
  read_at timestamptz not null,
  seen bigint not null,
  mentioned_at timestamptz,
  primary key (conversation_id, user_id),
  foreign key (conversation_id, user_id) references public.conversation_members (conversation_id, user_id) on delete cascade
) with (fillfactor = 50);
comment on table private.read_points is
  'How far each member really read. Unread messages are chat_heads.counted less seen, so a new message costs the same in a '
  'chat of any size, and nothing is counted when the chat list loads.';

-- Who is in which chat -----------------------------------------------------------------------------------------------
create function private.my_chat_ids() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select m.conversation_id from public.conversation_members m where m.user_id = (select private.caller())
$$;
comment on function private.my_chat_ids() is
  'The chats of the caller. For policies: conversation_id in (select private.my_chat_ids()).';

create function private.is_member(conv uuid, uid uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.conversation_members m where m.conversation_id = conv and m.user_id = uid)
$$;

-- Neither to open a chat with somebody nor to put them into a group is to share one, else strangers could help themselves to
-- what is kept for friends.
create function private.shares_chat(other uuid, person uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.conversation_members x
    join public.conversation_members y on y.conversation_id = x.conversation_id and y.user_id = person
    join public.conversations c on c.id = x.conversation_id
    where x.user_id = other and (c.kind = 'group' and (y.came or y.spoke) or c.kind = 'direct' and x.spoke and y.spoke)
  )
$$;
comment on function private.shares_chat(uuid, uuid) is
  'Whether `person` has a chat with `other`: both wrote to each other, or are in a group where `person` takes part. Chats with '
  'a shop do not count.';
grant execute on function private.my_chat_ids(), private.is_member(uuid, uuid) to authenticated, service_role;

alter table public.conversations enable row level security;
revoke all on public.conversations from public, anon, authenticated;
grant select on public.conversations to authenticated, service_role;
create policy "members read" on public.conversations for select to authenticated
  using (id in (select private.my_chat_ids()));

alter table public.conversation_members enable row level security;
revoke all on public.conversation_members from public, anon, authenticated;
grant select (id, conversation_id, user_id, role, nickname, restricted_until, last_read_at, last_delivered_at, spoke, joined_at),
  update (pinned_at, muted_until, marked_unread, archived, nickname, notif_sound, cleared_at, hidden)
  on public.conversation_members to authenticated;
grant select on public.conversation_members to service_role;
create policy "members read" on public.conversation_members for select to authenticated
  using (user_id = (select private.caller()) or conversation_id in (select private.my_chat_ids()));
create policy "change own" on public.conversation_members for update to authenticated
  using (user_id = (select private.me_active()));

alter publication supabase_realtime add table public.conversations, public.conversation_members;

-- What people clear themselves. A phone's clock may be wrong and would hide messages yet to come: the chat's own time counts.
create function private.clear_chat() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.conversations c where c.id = new.conversation_id and c.kind = 'business') then
    raise exception 'not allowed: chats with a shop are kept' using errcode = '42501';
  end if;
  if new.cleared_at <> old.cleared_at then
    perform from private.read_points r where r.conversation_id = new.conversation_id and r.user_id = new.user_id for update;
    update private.read_points r set read_at = h.last_at, seen = h.counted from private.chat_heads h
      where h.conversation_id = r.conversation_id and r.conversation_id = new.conversation_id and r.user_id = new.user_id
      returning r.read_at into new.cleared_at;
  end if;
  return new;
end $$;
create trigger clear_chat before update of cleared_at, hidden on public.conversation_members
  for each row when (
    row_security_active('public.conversation_members') and (new.cleared_at <> old.cleared_at or new.hidden > old.hidden)
  ) execute function private.clear_chat();

-- Who types or records is told on a channel of the chat: members hear it, and those who may write there say it.
create function private.may_use_channel(topic text, to_write boolean) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  conv uuid := substring(topic from '^chat:([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})$')::uuid;
  me uuid := private.caller();
begin
  return private.is_member(conv, me) and (not to_write or private.refusal(conv, me, 'send') is null);
end $$;
grant execute on function private.may_use_channel(text, boolean) to authenticated;
create policy "chat: hear" on realtime.messages for select to authenticated
  using (extension = 'broadcast' and realtime.topic() like 'chat:%' and private.may_use_channel(realtime.topic(), false));
create policy "chat: say" on realtime.messages for insert to authenticated
  with check (extension = 'broadcast' and realtime.topic() like 'chat:%' and private.may_use_channel(realtime.topic(), true));

-- Coming and going ---------------------------------------------------------------------------------------------------
-- Whether others may know how far somebody read. Between two people both must allow it: who hides it does not see it either.
create function private.shows_reads(conv uuid, uid uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(bool_and(coalesce(m.receipts = 'on', p.read_receipts)), false)
  from public.conversations c
  join public.conversation_members m on m.conversation_id = c.id and m.user_id = any (coalesce(c.pair, array[uid]))
  join public.profiles p on p.id = m.user_id
  where c.id = conv
$$;

create function private.refresh_shown_reads(conv uuid, people uuid[]) returns void
language sql volatile security definer set search_path = '' as $$
  update public.conversation_members m set last_read_at = shown.upto
  from (
    select r.user_id, case when private.shows_reads(conv, r.user_id) then r.read_at end as upto
    from private.read_points r where r.conversation_id = conv and r.user_id = any (people)
  ) shown
  where m.conversation_id = conv and m.user_id = shown.user_id and m.last_read_at is distinct from shown.upto
$$;

create function private.follow_receipts_choice() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.lock_chats(variadic array(
    select m.conversation_id from public.conversation_members m where m.user_id = new.id));
  perform private.refresh_shown_reads(c.id, coalesce(c.pair, array[new.id]))
    from public.conversation_members m join public.conversations c on c.id = m.conversation_id
    where m.user_id = new.id order by c.id;
  return null;
end $$;
create trigger follow_receipts_choice after update of read_receipts on public.profiles
  for each row when (new.read_receipts <> old.read_receipts) execute function private.follow_receipts_choice();

create table private.left_restricted (
  conversation_id uuid not null references public.conversations on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  until timestamptz not null,
  primary key (conversation_id, user_id)
);
comment on table private.left_restricted is 'Who left a group while they might not write there: it still holds when they come again.';
create index left_restricted_user on private.left_restricted (user_id);

-- The one way into a chat. Gives those who were not in it yet.
create function private.let_in(conv uuid, people uuid[], as_role text default 'member', by_choice boolean default false)
returns uuid[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  head private.chat_heads;
  added uuid[];
begin
  select h.* into head from private.chat_heads h where h.conversation_id = conv for update;
  with made as (
    insert into public.conversation_members (conversation_id, user_id, role, came, restricted_until, cleared_at, joined_at,
        last_delivered_at)
      select conv, p.id, as_role, by_choice, r.until, head.last_at, head.last_at, head.last_at
      from public.profiles p left join private.left_restricted r on r.conversation_id = conv and r.user_id = p.id
      where p.id = any (people) order by p.id
      on conflict do nothing returning user_id
  ) select coalesce(array_agg(made.user_id), '{}') into added from made;
  -- A locked message carries its key once for every member, so it grows with the group.
  if head.members + cardinality(added) > 1000 then
    raise exception 'the group is full';
  end if;
  delete from private.left_restricted r where r.conversation_id = conv and r.user_id = any (added);
  delete from private.join_requests r where r.conversation_id = conv and r.user_id = any (added);
  insert into private.read_points (conversation_id, user_id, read_at, seen)
    select conv, uid, head.last_at, head.counted from unnest(added) uid;
  update private.chat_heads h set members = h.members + cardinality(added) where h.conversation_id = conv;
  perform private.refresh_shown_reads(conv, added);
  return added;
end $$;

-- However somebody goes, by leaving, by being removed or with their account: a group keeps an owner and an admin, and a
-- chat that nobody is left in goes too.
create function private.after_leaving() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  remaining integer;
  heir uuid;
begin
  update private.chat_heads h set members = h.members - 1 where h.conversation_id = old.conversation_id
    returning h.members into remaining;
  if remaining = 0 then
    delete from public.conversations c where c.id = old.conversation_id;
  elsif exists (
    select from public.conversations c where c.id = old.conversation_id and c.kind = 'group'
      and (c.owner is null or c.owner = old.user_id)
  ) then
    select m.user_id into heir from public.conversation_members m where m.conversation_id = old.conversation_id
      order by m.role, m.joined_at, m.user_id limit 1;
    update public.conversations c set owner = heir where c.id = old.conversation_id;
    update public.conversation_members m set role = 'admin', restricted_until = null
      where m.conversation_id = old.conversation_id and m.user_id = heir and m.role <> 'admin';
  end if;
  return null;
end $$;
create trigger after_leaving after delete on public.conversation_members
  for each row execute function private.after_leaving();

-- What a member may do -----------------------------------------------------------------------------------------------
-- `what` is "send", a group's permission (info, add, invite, media, polls, calls, pin), "admin" for what is left to a group's
-- admins, "rules" for what they decide there and either person in a chat of two, or "answer" for what is open even to those who
-- may not write, but not between two people of whom one blocked the other. Gives null, or why not.
create function private.refusal(conv uuid, uid uuid, what text) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  chat public.conversations;
  mine public.conversation_members;
  theirs public.conversation_members;
begin
  select m.* into mine from public.conversation_members m where m.conversation_id = conv and m.user_id = uid;
  if mine.user_id is null then
    return 'not a member';
  elsif private.suspended(uid) then
    return 'suspended';
  end if;
  select c.* into chat from public.conversations c where c.id = conv;
  if chat.kind = 'official' then
    return 'read only';
  elsif chat.kind = 'group' then
    return case
      when mine.role = 'admin' or what = 'answer' then null
      when what in ('admin', 'rules') then 'admins only'
      when mine.restricted_until > now() then 'restricted'
      when chat.admins_only and what not in ('add', 'invite') then 'admins only'
      when coalesce(chat.perms ->> what, case when what in ('add', 'invite') then 'admins' end) = 'admins' then 'admins only'
    end;
  elsif what in ('admin', 'info', 'add', 'invite') then
    return 'not a group';
  elsif what = 'rules' and chat.kind = 'business' then
    return 'kept as it is';
  end if;
  select m.* into theirs from public.conversation_members m where m.conversation_id = conv and m.user_id <> uid;
  return case
    when theirs.user_id is null then case when what <> 'answer' then 'nobody there' end
    when exists (select from private.blocks b where b.blocker = uid and b.blocked = theirs.user_id) then 'blocked them'
    when private.blocked(uid, theirs.user_id) then 'blocked by them'
    when chat.kind = 'direct' and not mine.spoke and not theirs.spoke and not private.takes_chat_from(theirs.user_id, uid)
      then 'unknown_blocked'
  end;
end $$;

-- Refuses with the words that the app looks for, and no more: nobody learns here who blocked them.
create function private.need(conv uuid, uid uuid, what text) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  why text := private.refusal(conv, uid, what);
begin
  if why is not null then
    raise exception '%', case when why in ('unknown_blocked', 'suspended') then why else 'not allowed' end
      using errcode = '42501';
  end if;
end $$;

-- For changes to a chat as a whole: its row, read under the chat's lock.
create function private.chat_to_change(conv uuid, what text) returns public.conversations
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations;
begin
  perform private.lock_chats(conv);
  perform private.need(conv, private.me(), what);
  select c.* into chat from public.conversations c where c.id = conv;
  return chat;
end $$;

create function private.customer_code(conv uuid) returns text
language sql immutable set search_path = '' as $$ select 'Client ' || upper(left(conv::text, 6)) $$;
comment on function private.customer_code(uuid) is 'All that a seller learns of who writes to the shop.';

create function private.shop_name(seller public.profiles) returns text
language sql immutable set search_path = '' as $$ select coalesce(nullif(seller.business ->> 'name', ''), seller.name) $$;
comment on function private.shop_name(public.profiles) is 'How customers know a seller.';

create function private.name_in(conv uuid, person uuid) returns text
language sql stable security definer set search_path = '' as $$
  select case when c.kind <> 'business' then coalesce(nullif(trim(m.nickname), ''), p.name)
    when c.pair[1] = person then private.customer_code(conv) else private.shop_name(p) end
  from public.profiles p join public.conversations c on c.id = conv
  left join public.conversation_members m on m.user_id = p.id and m.conversation_id = conv
  where p.id = person
$$;

-- A line such as "Ada added Ben". The app splits it at the bars, so none may come in with a name or a title.
create function private.say(conv uuid, what text, a text, b text default null, by_whom uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  insert into public.messages (id, conversation_id, sender_id, kind, body) values (
    gen_random_uuid(), conv, coalesce(by_whom, private.me()), 'system', concat_ws('|', what, translate(a, '|', '¦'), translate(b, '|', '¦')));
end $$;

-- Chats of two -------------------------------------------------------------------------------------------------------
create function private.open_chat(of_kind text, two uuid[], timer integer default 0) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  conv uuid;
begin
  insert into public.conversations as c (kind, pair, disappear_secs) values (of_kind, two, timer)
    on conflict on constraint conversations_pair do nothing returning c.id into conv;
  if conv is null then
    select c.id into conv from public.conversations c where c.pair = two and c.kind = of_kind;
  else
    insert into private.chat_heads (conversation_id) values (conv);
    perform private.let_in(conv, two);
    -- The other sees the chat when something was written.
    update public.conversation_members m set hidden = true
      where m.conversation_id = conv and m.user_id is distinct from auth.uid();
  end if;
  return conv;
end $$;
comment on function private.open_chat(text, uuid[], integer) is 'The one chat of its kind between two people, made if need be.';

create function public.start_direct_chat(other uuid) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  two uuid[] := array[least(me, other), greatest(me, other)];
  conv uuid;
begin
  select c.id into conv from public.conversations c where c.pair = two and c.kind = 'direct';
  if conv is null then
    if other = me or not exists (select from public.profiles p where p.id = other) then
      raise exception 'no such person';
    elsif not private.takes_chat_from(other, me) then
      raise exception 'unknown_blocked' using errcode = '42501';
    end if;
    conv := private.open_chat('direct', two, (select p.default_disappear_secs from public.profiles p where p.id = me));
  end if;
  update public.conversation_members m set hidden = false where m.conversation_id = conv and m.user_id = me and m.hidden;
  return conv;
end $$;

create function public.set_chat_receipts(conv uuid, mode text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  two uuid[];
begin
  select c.pair into two from public.conversations c where c.id = conv and c.kind = 'direct' and me = any (c.pair);
  if two is null then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  perform private.lock_chats(conv);
  update public.conversation_members m set receipts = mode where m.conversation_id = conv and m.user_id = me;
  perform private.refresh_shown_reads(conv, two);
end $$;

-- A chat as one of its members sees it -------------------------------------------------------------------------------
create function private.title_of(chat public.conversations) returns text
language sql immutable set search_path = '' as $$
  select case chat.kind when 'official' then 'Ruzuvavi Team' else coalesce(chat.title, '') end
$$;

create function public.chat_details(conv uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := private.me();
  mine public.conversation_members;
  chat public.conversations;
  sees_reads boolean := private.shows_reads(conv, me);
  is_seller boolean;
begin
  select m.* into mine from public.conversation_members m where m.conversation_id = conv and m.user_id = me;
  if mine.user_id is null then
    return null;
  end if;
  select c.* into chat from public.conversations c where c.id = conv;
  is_seller := chat.kind = 'business' and chat.pair[2] = me;
  return jsonb_build_object(
    'kind', chat.kind, 'isGroup', chat.kind = 'group', 'title', private.title_of(chat), 'description', chat.description,
    'notice', chat.notice, 'photoPath', chat.photo_path, 'adminsOnly', chat.admins_only, 'disappearSecs', chat.disappear_secs,
    'approveJoins', chat.approve_joins, 'advPrivacy', chat.adv_privacy, 'owner', chat.owner, 'perms', chat.perms,
    'inCommunity', chat.community_id is not null, 'shop', case when chat.kind = 'business' then chat.pair[2] end,
    -- For somebody who was blocked the chat looks as before.
    'canSend', coalesce(private.refusal(conv, me, 'send'), 'blocked by them') = 'blocked by them',
    'requests', (select count(*) from private.join_requests r where r.conversation_id = conv and mine.role = 'admin'),
    'me', jsonb_build_object(
      'role', mine.role, 'nickname', mine.nickname, 'mutedUntil', mine.muted_until, 'pinnedAt', mine.pinned_at,
      'archived', mine.archived, 'notifSound', mine.notif_sound, 'receipts', mine.receipts, 'clearedAt', mine.cleared_at,
      'restrictedUntil', case when mine.restricted_until > now() then mine.restricted_until end),
    'members', (
      select jsonb_agg(jsonb_build_object(
        'id', m.user_id, 'role', m.role, 'nickname', m.nickname,
        'name', case when coded then private.customer_code(conv)
          when chat.kind = 'business' and m.user_id = chat.pair[2] then private.shop_name(p) else p.name end,
        'avatarPath', case
          when p.avatar_path is not null and not coded and private.may_see(me, p.id, 'photo') then p.avatar_path end,
        'phone', case when m.user_id = me or (m.spoke and chat.kind <> 'business') then p.phone end,
        'lastReadAt', case when m.user_id = me then r.read_at when sees_reads then m.last_read_at end,
        'lastDeliveredAt', m.last_delivered_at,
        'restrictedUntil', case when m.restricted_until > now() then m.restricted_until end))
      from public.conversation_members m
      join public.profiles p on p.id = m.user_id
      join private.read_points r on r.conversation_id = m.conversation_id and r.user_id = m.user_id
      cross join lateral (select is_seller and m.user_id <> me as coded) seen
      where m.conversation_id = conv and (chat.kind <> 'official' or m.user_id = me)));
end $$;

-- Rules that admins set in a group, and either person in a chat of two -----------------------------------------------
create function public.set_disappearing(conv uuid, secs integer) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'rules');
begin
  if chat.disappear_secs <> secs then
    update public.conversations c set disappear_secs = secs where c.id = conv;
    perform private.say(conv, 'disappear', private.name_in(conv, private.me()), secs::text);
  end if;
end $$;

create function public.set_advanced_privacy(conv uuid, on_off boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'rules');
begin
  if chat.adv_privacy <> on_off then
    update public.conversations c set adv_privacy = on_off where c.id = conv;
    perform private.say(conv, 'advprivacy', private.name_in(conv, private.me()), case when on_off then '1' else '0' end);
  end if;
end $$;

-- Those of the people who may be put into a group. Strangers could bury somebody's chats under thousands of groups.
create function private.willing(adder uuid, people uuid[]) returns uuid[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  person uuid;
  found_ones uuid[] := '{}';
begin
  if cardinality(people) > 1000 then
    raise exception 'the group is full';
  end if;
  -- In order, because each count stays locked until the end.
  for person in select distinct uid from unnest(people) uid order by uid loop
    if private.may_add(adder, person)
      and (private.shares_chat(adder, person) or private.allow('put into groups ' || person, 50, 86400)) then
      found_ones := found_ones || person;
    end if;
  end loop;
  return found_ones;
end $$;

-- Groups: what they are ----------------------------------------------------------------------------------------------
create table private.group_invites (
  conversation_id uuid primary key references public.conversations on delete cascade,
  code text not null unique
);
comment on table private.group_invites is 'The code with which anybody who has it may join.';

create table private.group_bans (
  conversation_id uuid not null references public.conversations on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  banned_at timestamptz not null default now(),
  primary key (conversation_id, user_id)
);
create index group_bans_user on private.group_bans (user_id);

create table private.join_requests (
  conversation_id uuid not null references public.conversations on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  asked_at timestamptz not null default now(),
  primary key (conversation_id, user_id)
);
comment on table private.join_requests is 'Who came with the code of a group whose admins want to look first.';
create index join_requests_user on private.join_requests (user_id);

create function public.create_group(title text, members uuid[] default '{}') returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  conv uuid;
begin
  insert into public.conversations as c (kind, title, owner) values ('group', trim(create_group.title), me)
    returning c.id into conv;
  insert into private.chat_heads (conversation_id) values (conv);
  perform private.let_in(conv, array[me], 'admin', by_choice => true);
  perform private.let_in(conv, private.willing(me, array_remove(members, me)));
  perform private.say(conv, 'created', private.name_in(conv, me), trim(create_group.title));
  return conv;
end $$;

create function public.rename_group(conv uuid, new_title text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'info');
begin
  if chat.title <> trim(new_title) then
    update public.conversations c set title = trim(new_title) where c.id = conv;
    perform private.say(conv, 'renamed', private.name_in(conv, private.me()), trim(new_title));
  end if;
end $$;

create function public.set_group_description(conv uuid, txt text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'info');
begin
  if chat.description <> trim(txt) then
    update public.conversations c set description = trim(txt) where c.id = conv;
    perform private.say(conv, 'description', private.name_in(conv, private.me()));
  end if;
end $$;

create function public.set_group_photo(conv uuid, path text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'info');
begin
  if chat.photo_path is distinct from path then
    update public.conversations c set photo_path = path where c.id = conv;
    perform private.say(conv, 'photo', private.name_in(conv, private.me()));
  end if;
end $$;

create function public.set_group_notice(conv uuid, txt text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'admin');
begin
  if chat.notice <> trim(txt) then
    update public.conversations c set notice = trim(txt) where c.id = conv;
    if trim(txt) <> '' then
      perform private.say(conv, 'notice', private.name_in(conv, private.me()), trim(txt));
    end if;
  end if;
end $$;

create function public.set_admins_only(conv uuid, on_off boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'admin');
begin
  if chat.admins_only <> on_off then
    update public.conversations c set admins_only = on_off where c.id = conv;
    perform private.say(conv, 'locked', private.name_in(conv, private.me()), case when on_off then 'on' else 'off' end);
  end if;
end $$;

create function public.set_group_permission(conv uuid, what text, val text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'admin');
begin
  if what not in ('info', 'add', 'invite', 'media', 'polls', 'calls', 'pin') or val not in ('all', 'admins') then
    raise exception 'no such permission';
  elsif chat.perms ->> what is distinct from val then
    update public.conversations c set perms = c.perms || jsonb_build_object(what, val) where c.id = conv;
    perform private.say(conv, 'perm', private.name_in(conv, private.me()), what || ':' || val);
  end if;
end $$;

create function public.set_approve_joins(conv uuid, on_off boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.chat_to_change(conv, 'admin');
  update public.conversations c set approve_joins = on_off where c.id = conv and c.approve_joins <> on_off;
end $$;

-- Groups: who is in them ---------------------------------------------------------------------------------------------
create function public.add_group_members(conv uuid, members uuid[]) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  wanted uuid[];
  willing uuid[];
  added uuid[];
begin
  perform private.chat_to_change(conv, 'add');
  if cardinality(members) > 1000 then
    raise exception 'the group is full';
  end if;
  wanted := array(select distinct uid from unnest(members) uid where not private.is_member(conv, uid));
  -- An admin who adds somebody lifts their ban. Others cannot undo what an admin decided.
  if private.refusal(conv, me, 'admin') is null then
    delete from private.group_bans b where b.conversation_id = conv and b.user_id = any (wanted);
  end if;
  willing := private.willing(me, array(
    select uid from unnest(wanted) uid
    where not exists (select from private.group_bans b where b.conversation_id = conv and b.user_id = uid)
  ));
  added := private.let_in(conv, willing);
  if cardinality(added) > 0 then
    perform private.say(conv, 'added', private.name_in(conv, me), (
      select string_agg(private.name_in(conv, uid), ', ' order by array_position(members, uid)) from unnest(added) uid));
  end if;
  return cardinality(wanted) - cardinality(added);
end $$;

create function private.put_out(conv uuid, person uuid, ban boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'admin');
  name text := private.name_in(conv, person);
begin
  if person = chat.owner or person = private.me() then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  if ban then
    insert into private.group_bans (conversation_id, user_id) values (conv, person) on conflict do nothing;
    delete from private.join_requests r where r.conversation_id = conv and r.user_id = person;
  end if;
  delete from public.conversation_members m where m.conversation_id = conv and m.user_id = person;
  if found then
    perform private.say(conv, 'removed', private.name_in(conv, private.me()), name);
  end if;
end $$;

create function public.remove_group_member(conv uuid, member uuid) returns void
language sql volatile security definer set search_path = '' as $$ select private.put_out(conv, member, false) $$;

create function public.ban_group_member(conv uuid, member uuid) returns void
language sql volatile security definer set search_path = '' as $$ select private.put_out(conv, member, true) $$;

create function public.unban_group_member(conv uuid, member uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.chat_to_change(conv, 'admin');
  delete from private.group_bans b where b.conversation_id = conv and b.user_id = member;
end $$;

create function public.group_bans_list(conv uuid) returns table (user_id uuid, name text, banned_at timestamptz)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need(conv, private.me(), 'admin');
  return query select b.user_id, p.name, b.banned_at from private.group_bans b join public.profiles p on p.id = b.user_id
    where b.conversation_id = conv order by b.banned_at desc;
end $$;

-- The owner stays an admin, whoever asks.
create function private.set_role(conv uuid, person uuid, new_role text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'admin');
begin
  update public.conversation_members m set role = new_role, restricted_until = null
    where m.conversation_id = conv and m.user_id = person and m.user_id <> chat.owner;
  if not found then
    raise exception 'not allowed' using errcode = '42501';
  end if;
end $$;

create function public.make_group_admin(conv uuid, member uuid) returns void
language sql volatile security definer set search_path = '' as $$ select private.set_role(conv, member, 'admin') $$;

create function public.dismiss_group_admin(conv uuid, member uuid) returns void
language sql volatile security definer set search_path = '' as $$ select private.set_role(conv, member, 'member') $$;

create function public.restrict_group_member(conv uuid, member uuid, secs integer) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.chat_to_change(conv, 'admin');
  update public.conversation_members m set restricted_until = case when secs > 0 then now() + make_interval(secs => secs) end
    where m.conversation_id = conv and m.user_id = member and m.role <> 'admin';
  if not found then
    raise exception 'not allowed' using errcode = '42501';
  end if;
end $$;

create function public.leave_group(conv uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
begin
  perform private.lock_chats(conv);
  if not exists (select from public.conversations c where c.id = conv and c.kind = 'group' and private.is_member(conv, me)) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  perform private.say(conv, 'left', private.name_in(conv, me));
  insert into private.left_restricted (conversation_id, user_id, until)
    select conv, me, m.restricted_until from public.conversation_members m
    where m.conversation_id = conv and m.user_id = me and m.restricted_until > now();
  delete from public.conversation_members m where m.conversation_id = conv and m.user_id = me;
end $$;

-- Groups: joining with a code ----------------------------------------------------------------------------------------
create function public.group_invite_code(conv uuid, reset boolean default false) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  bytes bytea := extensions.gen_random_bytes(12);
  answer text;
begin
  perform private.chat_to_change(conv, case when reset then 'admin' else 'invite' end);
  if reset then
    delete from private.group_invites i where i.conversation_id = conv;
  end if;
  select i.code into answer from private.group_invites i where i.conversation_id = conv;
  if answer is null then
    -- 32 signs that cannot be taken for one another when read aloud or typed.
    select string_agg(substr('ABCDEFGHJKLMNPQRSTUVWXYZ23456789', 1 + get_byte(bytes, place) % 32, 1), '') into answer
      from generate_series(0, 11) place;
    insert into private.group_invites (conversation_id, code) values (conv, answer);
  end if;
  return answer;
end $$;

create function public.group_by_code(code text)
returns table (conversation_id uuid, title text, description text, member_count integer, already_member boolean)
language sql stable security definer set search_path = '' as $$
  select c.id, c.title, c.description, h.members, private.is_member(c.id, private.me())
  from private.group_invites i
  join public.conversations c on c.id = i.conversation_id
  join private.chat_heads h on h.conversation_id = c.id
  where i.code = upper(group_by_code.code)
$$;

create function public.join_group_v2(code text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  chat public.conversations;
begin
  perform from private.chat_heads h join private.group_invites i on i.conversation_id = h.conversation_id
    where i.code = upper(join_group_v2.code) for update of h;
  select c.* into chat from private.group_invites i join public.conversations c on c.id = i.conversation_id
    where i.code = upper(join_group_v2.code);
  if chat.id is null then
    raise exception 'no such invite';
  elsif exists (select from private.group_bans b where b.conversation_id = chat.id and b.user_id = me) then
    raise exception 'not allowed' using errcode = '42501';
  elsif not private.is_member(chat.id, me) then
    if chat.approve_joins then
      insert into private.join_requests (conversation_id, user_id) values (chat.id, me) on conflict do nothing;
      return jsonb_build_object('pending', true);
    end if;
    perform private.let_in(chat.id, array[me], by_choice => true);
    perform private.say(chat.id, 'joined', private.name_in(chat.id, me));
  end if;
  return jsonb_build_object('conv', chat.id);
end $$;

create function public.group_requests(conv uuid) returns table (user_id uuid, name text, phone text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need(conv, private.me(), 'admin');
  return query select r.user_id, p.name, p.phone from private.join_requests r join public.profiles p on p.id = r.user_id
    where r.conversation_id = conv order by r.asked_at;
end $$;

create function public.answer_join_request(conv uuid, person uuid, accept boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.chat_to_change(conv, 'admin');
  delete from private.join_requests r where r.conversation_id = conv and r.user_id = person;
  -- Another admin may have answered already.
  if found and accept and cardinality(private.let_in(conv, array[person], by_choice => true)) > 0 then
    perform private.say(conv, 'joined', private.name_in(conv, person));
  end if;
end $$;

-- Who may call what --------------------------------------------------------------------------------------------------
grant execute on function
  public.start_direct_chat(uuid), public.set_chat_receipts(uuid, text), public.chat_details(uuid),
  public.set_disappearing(uuid, integer), public.set_advanced_privacy(uuid, boolean), public.create_group(text, uuid[]),
  public.rename_group(uuid, text), public.set_group_description(uuid, text), public.set_group_photo(uuid, text),
  public.set_group_notice(uuid, text), public.set_admins_only(uuid, boolean), public.set_group_permission(uuid, text, text),
  public.set_approve_joins(uuid, boolean), public.add_group_members(uuid, uuid[]), public.remove_group_member(uuid, uuid),
  public.ban_group_member(uuid, uuid), public.unban_group_member(uuid, uuid), public.group_bans_list(uuid),
  public.make_group_admin(uuid, uuid), public.dismiss_group_admin(uuid, uuid), public.restrict_group_member(uuid, uuid, integer),
  public.leave_group(uuid), public.group_invite_code(uuid, boolean), public.group_by_code(text), public.join_group_v2(text),
  public.group_requests(uuid), public.answer_join_request(uuid, uuid, boolean)
  to authenticated;
