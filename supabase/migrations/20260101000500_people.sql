-- Relations between users: blocks, known contacts, presence, badges and reports.

-- Blocks and known contacts ------------------------------------------------------------------------------------------
create function public.block_user(target uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if target = private.me() then
    raise exception 'cannot block oneself';
  end if;
  insert into private.blocks (blocker, blocked) values (private.me(), target) on conflict do nothing;
end $$;

-- What the other person wrote meanwhile stays hidden, except that they set the timer for disappearing messages, which holds
-- for both. Without the mark, texts would look read as soon as the caller reads a later one.
create function public.unblock_user(target uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  -- Their own chat, and those in which one is a customer of the other.
  chats uuid[] := array(select c.id from public.conversations c where c.pair in (array[me, target], array[target, me]));
begin
  perform private.lock_chats(variadic chats);
  with missed as (
    update public.messages m set meta = m.meta || '{"unseen": true}'
      from private.blocks b, private.hidden_messages h
      where b.blocker = me and b.blocked = target and m.conversation_id = any (chats) and m.sender_id = target
        and m.created_at >= date_trunc('milliseconds', b.created_at) and h.user_id = me and h.message_id = m.id
      returning m.id, m.kind, m.body, m.created_at
  )
  delete from private.hidden_messages h where h.user_id = me and h.message_id = (
    select x.id from missed x where x.kind = 'system' and x.body like 'disappear|%' order by x.created_at desc limit 1);
  delete from private.blocks b where b.blocker = me and b.blocked = target;
end $$;

-- Blocks and bans are deleted with the account that they apply to. A new account with the same number gets them back, or
-- people could escape them by deleting their account.
create table private.shut_out_numbers (
  phone text not null,
  blocker uuid references auth.users on delete cascade,
  conversation_id uuid references public.conversations on delete cascade,
  check (num_nonnulls(blocker, conversation_id) = 1)
);
comment on table private.shut_out_numbers is
  'Phone numbers of deleted accounts, with the users who blocked them and the groups that banned them.';
create index shut_out_numbers_phone on private.shut_out_numbers (phone);
create index shut_out_numbers_blocker on private.shut_out_numbers (blocker);
create index shut_out_numbers_chat on private.shut_out_numbers (conversation_id);

create function private.keep_shut_out() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.shut_out_numbers (phone, blocker, conversation_id)
  select p.phone, x.blocker, x.conversation_id from public.profiles p cross join lateral (
    select b.blocker, null::uuid as conversation_id from private.blocks b where b.blocked = p.id
    union all select null, g.conversation_id from private.group_bans g where g.user_id = p.id
  ) x where p.id = old.id;
  return old;
end $$;
create trigger keep_shut_out before delete on auth.users for each row execute function private.keep_shut_out();

create function private.shut_out_again() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  with known as (delete from private.shut_out_numbers n where n.phone = new.phone returning n.*),
    blocked as (
      insert into private.blocks (blocker, blocked) select distinct k.blocker, new.id from known k where k.blocker is not null)
  insert into private.group_bans (conversation_id, user_id)
    select distinct k.conversation_id, new.id from known k where k.conversation_id is not null;
  return null;
end $$;
create trigger shut_out_again after insert on public.profiles for each row execute function private.shut_out_again();

create function public.sync_known_contacts(ids uuid[]) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  listed uuid[] := private.at_most(5000, ids);
begin
  delete from private.known_contacts k where k.user_id = me and not exists (select from unnest(listed) id where id = k.contact);
  insert into private.known_contacts (user_id, contact)
    select me, p.id from public.profiles p where p.id = any (listed)
    on conflict do nothing;
end $$;

create function public.clear_known_contacts() returns void
language sql volatile security definer set search_path = '' as $$
  delete from private.known_contacts k where k.user_id = private.me()
$$;

-- Presence -----------------------------------------------------------------------------------------------------------
create table private.presence (
  user_id uuid primary key references auth.users on delete cascade,
  online boolean not null,
  seen_at timestamptz not null default now()
) with (fillfactor = 70);
comment on table private.presence is
  'When each user last had the app open. It is written every 40 seconds, so it is separate from the profile.';

create function public.set_presence(is_online boolean) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  hidden boolean := coalesce((select p.hide_online from public.profiles p where p.id = me), false);
begin
  insert into private.presence (user_id, online) values (me, is_online and not hidden)
  on conflict (user_id) do update set online = excluded.online, seen_at = excluded.seen_at;
  update public.linked_devices d set last_seen = now()
    where d.session_id = private.session_id() and d.last_seen < now() - interval '5 minutes';
  return hidden;
end $$;
comment on function public.set_presence(boolean) is
  'Reports whether the caller has the app open. Returns whether they hide that, a choice that each of their devices follows.';

-- Sellers see only a code for a customer who has not ordered yet, unless the two share another chat.
create function private.code_of_customer(seller uuid, person uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  conv uuid := (select c.id from public.conversations c where c.pair = array[person, seller] and c.kind = 'business');
begin
  return case when conv is not null and not private.has_ordered(person, seller) and not private.shares_chat(seller, person)
    then private.customer_code(conv) end;
end $$;

create function public.people_info(ids uuid[]) returns table (
  id uuid, name text, phone text, avatar_path text, about text, online boolean, last_seen_at timestamptz, blocked_by_me boolean
) language sql stable security definer set search_path = '' as $$
  select p.id, coalesce(customer.code, p.name),
    case when private.knows_phone(me.id, p.id) then p.phone end,
    case when customer.code is null and private.may_see(me.id, p.id, 'photo') then p.avatar_path end,
    case when customer.code is null and private.may_see(me.id, p.id, 'about') then p.about else '' end,
    -- A phone that was switched off never reports that it is offline, so the online state expires.
    seen.shown and s.online and s.seen_at > now() - interval '90 seconds',
    case when seen.shown then s.seen_at end,
    exists (select from private.blocks b where b.blocker = me.id and b.blocked = p.id)
  from (select private.me() as id) me
  join public.profiles p on p.id = any ((select private.at_most(500, ids))::uuid[])
  left join private.presence s on s.user_id = p.id
  cross join lateral (select private.code_of_customer(me.id, p.id) as code) customer
  cross join lateral (select s.user_id is not null and private.may_see(me.id, p.id, 'last_seen') as shown) seen
$$;

create function public.my_blocked() returns table (id uuid, name text, phone text)
language sql stable security definer set search_path = '' as $$
  select p.id,
    coalesce(private.code_of_customer(b.blocker, p.id), case when shop.is_only then private.shop_name(p) end, p.name),
    case when private.knows_phone(b.blocker, p.id) then p.phone end
  from private.blocks b join public.profiles p on p.id = b.blocked
  -- Customers know a seller by the name of the shop, unless the two share another chat.
  cross join lateral (
    select exists (select from public.conversations c where c.pair = array[b.blocker, p.id] and c.kind = 'business')
      and not private.shares_chat(b.blocker, p.id) as is_only
  ) shop
  where b.blocker = private.me() order by b.created_at desc
$$;

-- Presence channels: only the owner appears on theirs. Only users who may see the owner's last-seen time can listen, or ask
-- the owner's device for a sign of life ("knock").
create function private.may_watch(topic text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  owner uuid := substring(topic from '^presence:([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})$')::uuid;
  me uuid := private.caller();
begin
  return coalesce(owner = me or (not private.blocked(me, owner) and private.may_see(me, owner, 'last_seen')), false);
end $$;
grant execute on function private.may_watch(text) to authenticated;

create policy "presence: listen" on realtime.messages for select to authenticated
  using (realtime.topic() like 'presence:%' and private.may_watch(realtime.topic()));
create policy "presence: knock" on realtime.messages for insert to authenticated
  with check (extension = 'broadcast' and realtime.topic() like 'presence:%' and private.may_watch(realtime.topic()));
create policy "presence: appear" on realtime.messages for insert to authenticated
  with check (extension = 'presence' and realtime.topic() = 'presence:' || (select private.caller()));

-- Finding people -----------------------------------------------------------------------------------------------------
-- The limit allows reading an address book of 5,000 numbers thirty times a day, but not trying all numbers of a country.
create function public.find_users_by_phone(phones text[]) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  wanted text[] := private.at_most(500, phones);
begin
  if not private.allow('find people ' || private.me_active(), 300, 86400) then
    raise exception 'too many strangers' using errcode = 'PT429';
  end if;
  return (
    select coalesce(jsonb_agg(jsonb_build_object('id', p.id, 'name', p.name, 'phone', p.phone)), '[]')
    from public.profiles p where p.phone = any (wanted)
  );
end $$;

create function public.find_by_username(u text) returns table (id uuid, name text, username text)
language sql stable security definer set search_path = '' as $$
  select p.id, p.name, p.username from public.profiles p
  where p.username = lower(ltrim(trim(u), '@')) and p.id <> private.me()
$$;

-- Badges -------------------------------------------------------------------------------------------------------------
create table private.badges (
  user_id uuid primary key references auth.users on delete cascade,
  kind text not null check (kind in ('person', 'business', 'earned', 'paid')),
  source text not null check (source in ('auto', 'team', 'taken')),
  since timestamptz not null default now(),
  expires_at timestamptz
);
comment on table private.badges is 'The badge beside a user''s name. Each user has at most one.';
comment on column private.badges.source is
  'auto: earned by the rules. team: granted by the team. taken: earned, then revoked by the team, so the rules grant it '
  'again only after 90 days.';

create function public.badges_get(ids uuid[]) returns table (user_id uuid, kind text)
language sql stable security definer set search_path = '' as $$
  select b.user_id, b.kind from private.badges b
  where private.me() is not null and b.user_id = any ((select private.at_most(200, ids))::uuid[])
    and (b.expires_at is null or b.expires_at > now())
$$;

-- Reports ------------------------------------------------------------------------------------------------------------
create table private.reports (
  id uuid primary key default gen_random_uuid(),
  reporter uuid references auth.users on delete set null,
  target uuid,
  conversation_id uuid,
  category text not null check (category in ('spam', 'scam', 'harassment', 'inappropriate', 'fake', 'other')),
  why text not null default '' check (char_length(why) <= 500),
  evidence jsonb check (pg_column_size(evidence) <= 100000),
  paths text[] not null default '{}',
  created_at timestamptz not null default clock_timestamp(),
  status text not null default 'open' check (status in ('open', 'actioned', 'dismissed')),
  admin_note text not null default '',
  handled_by uuid references auth.users on delete set null
);
comment on table private.reports is
  'Reports from users to the team. They outlive the accounts and chats concerned, hence no foreign keys to these.';
create index reports_reporter on private.reports (reporter, created_at);
create index reports_target on private.reports (target, created_at);
create index reports_created on private.reports (created_at);
create index reports_handled_by on private.reports (handled_by);

create function private.is_about(report private.reports, person uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select case when report.target is not null then report.target = person
    else exists (select from public.conversations c where c.id = report.conversation_id and c.owner = person) end
$$;
comment on function private.is_about(private.reports, uuid) is
  'Whether a report accuses this person or their group. A team member must not learn who reported them.';

create function public.report_create(
  p_target uuid, p_conv uuid, p_category text, p_why text default '', p_block boolean default false, p_evidence jsonb default null
) returns uuid language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  made uuid;
begin
  if (select count(*) from private.reports r where r.reporter = me and r.created_at > now() - interval '1 day') >= 20 then
    raise exception 'too many reports today';
  end if;
  if p_conv is not null and not private.is_member(p_conv, me) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  if p_target is null and p_conv is null then
    raise exception 'nothing to report';
  end if;
  insert into private.reports (reporter, target, conversation_id, category, why, evidence)
    values (me, p_target, p_conv, p_category, coalesce(p_why, ''), p_evidence) returning id into made;
  if p_block and p_target is not null then
    perform public.block_user(p_target);
  end if;
  return made;
end $$;

create function public.report_update(p_id uuid, p_why text, p_paths text[] default '{}', p_evidence jsonb default null)
returns void language plpgsql volatile security definer set search_path = '' as $$
begin
  update private.reports r set why = coalesce(p_why, ''), evidence = coalesce(p_evidence, r.evidence),
    paths = array(select path from unnest(private.at_most(4, p_paths)) path where path like r.reporter || '/' || r.id || '/%')
  -- The team has judged a handled report by what it said then.
  where r.id = p_id and r.reporter = private.me() and r.status = 'open';
  if not found then
    raise exception 'not allowed' using errcode = '42501';
  end if;
end $$;

create function private.may_add_evidence(path text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from private.reports r where r.reporter = private.caller() and path like r.reporter || '/' || r.id || '/%'
      and r.status = 'open' and r.created_at > now() - interval '1 day'
  )
$$;

create function private.may_see_evidence(path text) returns boolean
language sql stable security definer set search_path = '' as $$
  select private.is_staff(private.caller()) and not exists (
    select from private.reports r
    where r.id = substring(path from '^[^/]+/([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})/')::uuid
      and private.is_about(r, private.caller())
  )
$$;
comment on function private.may_see_evidence(text) is
  'Whether the caller is in the team and the report is not about them. The pictures would tell who reported them.';
grant execute on function private.may_add_evidence(text), private.may_see_evidence(text) to authenticated;

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
  values ('report-evidence', 'report-evidence', false, 20971520, '{image/jpeg}');
create policy "report-evidence: reporter adds" on storage.objects for insert to authenticated
  with check (bucket_id = 'report-evidence' and private.may_add_evidence(name));
create policy "report-evidence: team reads" on storage.objects for select to authenticated
  using (bucket_id = 'report-evidence' and private.may_see_evidence(name));

-- Grants -------------------------------------------------------------------------------------------------------------
grant execute on function
  public.block_user(uuid), public.unblock_user(uuid), public.my_blocked(), public.sync_known_contacts(uuid[]),
  public.clear_known_contacts(), public.set_presence(boolean), public.people_info(uuid[]), public.find_users_by_phone(text[]),
  public.find_by_username(text), public.badges_get(uuid[]),
  public.report_create(uuid, uuid, text, text, boolean, jsonb), public.report_update(uuid, text, text[], jsonb)
  to authenticated;
