-- The team's console: team members, actions on users, reports and channels, and announcements. Each of its procedures begins
-- with private.need_staff. Those that change something or show a person's data end with private.log_admin.

-- The team -----------------------------------------------------------------------------------------------------------
create function private.need_staff(as_super boolean default false) returns uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := private.me();
begin
  if not private.is_staff(me) or (as_super and not exists (select from private.staff s where s.user_id = me and s.super)) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  return me;
end $$;
comment on function private.need_staff(boolean) is
  'Returns the caller. Raises an error unless they are in the team, or with `as_super` its first admin.';

create table private.admin_log (
  id uuid primary key default gen_random_uuid(),
  admin uuid not null,
  admin_name text not null,
  action text not null,
  target_kind text,
  target_id uuid,
  target_name text not null,
  details jsonb not null,
  created_at timestamptz not null unique
);
comment on table private.admin_log is
  'What each admin did or looked at. Entries never change, so they have no foreign keys and keep the names of that time.';
comment on column private.admin_log.created_at is
  'Strictly increasing in the order of the commits, because the log is paged by this column.';

create function private.keep_admin_log() returns trigger
language plpgsql set search_path = '' as $$
begin
  raise exception 'the journal stays as it is' using errcode = '42501';
end $$;
create trigger keep_admin_log before update or delete or truncate on private.admin_log
  for each statement execute function private.keep_admin_log();

-- Call this last: it locks the log until the transaction ends, and other writers have to wait.
create function private.log_admin(action text, kind text, target uuid, name text, details jsonb default '{}') returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
begin
  perform private.must_last();
  lock table private.admin_log in share row exclusive mode;
  -- The app loads a person's page again after each action and on each return to it.
  if log_admin.action in ('user_view', 'user_search') and exists (select from private.admin_log l
    where l.admin = me and l.action = log_admin.action and l.target_id is not distinct from target
      and l.details = log_admin.details and l.created_at > now() - interval '10 minutes')
  then
    return;
  end if;
  insert into private.admin_log (admin, admin_name, action, target_kind, target_id, target_name, details, created_at) values (
    me, coalesce((select p.name from public.profiles p where p.id = me), ''), action, kind, target,
    coalesce(log_admin.name, ''), details,
    greatest(clock_timestamp(), (select max(l.created_at) + interval '1 microsecond' from private.admin_log l)));
end $$;
comment on function private.log_admin(text, text, uuid, text, jsonb) is
  'Adds an entry to the admin log. Of `details`, the app shows q, reason, note, message, title, name, amount and test. A '
  'procedure that calls this must return one value, never rows: a caller can make a row fail, read it in the error '
  'message and have the entry rolled back. With a single value private.must_last() prevents it.';

create function public.is_app_admin() returns boolean
language sql stable security definer set search_path = '' as $$ select private.is_staff(private.caller()) $$;

create function public.admin_is_super() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from private.staff s where s.user_id = private.need_staff() and s.super);
end $$;

insert into private.settings values ('admin_code', '');
create function public.claim_admin(code text) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  digest text := nullif(private.setting('admin_code'), '');
begin
  -- Accounts cost nothing in test mode, so attempts are also limited across all accounts.
  if not private.allow('claim admin ' || me, 5, 3600) or not private.allow('claim admin', 50, 3600)
    or extensions.crypt(claim_admin.code, digest) is distinct from digest or digest is null
  then
    return false;
  end if;
  insert into private.staff (user_id, super) select me, true where not exists (select from private.staff)
    on conflict do nothing;
  if found then
    perform private.log_admin('admin_grant', 'user', me, (select p.name from public.profiles p where p.id = me));
  end if;
  return case when exists (select from private.staff s where s.user_id = me) then true end;
end $$;
comment on function public.claim_admin(text) is
  'Makes the caller the first admin. The setting admin_code holds crypt(<the code in capitals>, gen_salt(''bf'')). The '
  'code stops working once there is an admin: null means that the code is right, but only the first admin can add others.';

create function public.admin_list() returns table (user_id uuid, name text, super boolean, created_at timestamptz)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return query select s.user_id, p.name, s.super, s.since
    from private.staff s left join public.profiles p on p.id = s.user_id order by s.super desc, s.since;
end $$;

create function public.admin_audit_list(before timestamptz default null, lim integer default 50) returns table (
  id uuid, admin_name text, action text, target_kind text, target_id uuid, target_name text, details jsonb,
  created_at timestamptz
) language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return query select l.id, l.admin_name, l.action, l.target_kind, l.target_id, l.target_name, l.details, l.created_at
    from private.admin_log l where l.created_at < coalesce(before, 'infinity')
    order by l.created_at desc fetch first (least(lim, 200)) rows with ties;
end $$;

-- Users --------------------------------------------------------------------------------------------------------------
create function private.find_people(q text, lim integer) returns table (id uuid, place bigint)
language plpgsql stable security definer set search_path = '' as $$
declare
  wanted text := lower(ltrim(trim(q), '@'));
  digits text := case when q ~ '^[-+0-9 ().]+$' then nullif(regexp_replace(q, '[^0-9]', '', 'g'), '') end;
begin
  if length(wanted) < 2 then
    raise exception 'too short';
  end if;
  return query select p.id, row_number() over (order by case when wanted in (lower(p.name), p.username) then 0
      when starts_with(lower(p.name), wanted) then 1 else 2 end, p.created_at desc) as place
    from public.profiles p
    -- Unlike `like`, position() treats % and _ as ordinary characters.
    where position(wanted in lower(p.name)) > 0 or position(wanted in p.username) > 0 or position(digits in p.phone) > 0
    order by 2 limit least(lim, 100);
end $$;

create function public.admin_users_search(q text, lim integer default 30) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  found_ones jsonb;
begin
  perform private.need_staff();
  select coalesce(jsonb_agg(to_jsonb(x) - 'place' order by x.place), '[]') into found_ones from (
    select p.id, p.name, p.username, p.phone, p.created_at, s.seen_at as last_seen_at,
      exists (select from private.staff a where a.user_id = p.id) as is_admin, b.since as banned_at, f.place
    from private.find_people(q, lim) f join public.profiles p on p.id = f.id
    left join private.presence s on s.user_id = p.id
    left join private.suspensions b on b.phone = p.phone
  ) x;
  perform private.log_admin('user_search', null, null, null, jsonb_build_object('q', left(trim(q), 100)));
  return found_ones;
end $$;

-- Locks the profile, which serializes decisions of several admins about the same person.
create function private.person_to_judge(target uuid) returns public.profiles
language plpgsql volatile security definer set search_path = '' as $$
declare
  person public.profiles;
begin
  select p.* into person from public.profiles p where p.id = target for no key update;
  if person.id is null then
    raise exception 'no such person';
  end if;
  return person;
end $$;

-- Checks a required explanation. The app also demands at least three characters.
create function private.given_reason(text text) returns text
language plpgsql immutable set search_path = '' as $$
begin
  if coalesce(length(trim(text)), 0) < 3 then
    raise exception 'a note is required';
  end if;
  return left(trim(text), 1000);
end $$;

create function public.admin_user(target uuid) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  person jsonb;
begin
  select jsonb_build_object(
    'id', p.id, 'name', p.name, 'avatarPath', p.avatar_path, 'phone', p.phone, 'username', p.username, 'about', p.about,
    'createdAt', p.created_at, 'lastSeenAt', (select s.seen_at from private.presence s where s.user_id = p.id),
    'isAdmin', a.user_id is not null, 'business', private.shop_is_on(p.id),
    'bannedAt', b.since, 'bannedReason', b.reason,
    'chats', (select count(*) from public.conversation_members m where m.user_id = p.id),
    'messages30d', (
      select count(*) from public.conversation_members m join public.messages x on x.conversation_id = m.conversation_id
      where m.user_id = p.id and x.sender_id = p.id and x.created_at > now() - interval '30 days'
        and x.kind not in ('system', 'call')),
    'groupsOwned', (select count(*) from public.conversations c where c.owner = p.id and c.kind = 'group'),
    'channelsOwned', (select count(*) from public.channels c where c.owner = p.id),
    'payments', (select count(*) from public.payments x where p.id in (x.payer, x.payee)),
    -- Without the reports about the caller, like the lists. The difference would tell who made them.
    'reportsAgainst', (select count(*) from private.reports r where r.target = p.id and not private.is_about(r, me)),
    'reportsMade', (select count(*) from private.reports r where r.reporter = p.id and not private.is_about(r, me))
      + (select count(*) from private.channel_reports r where r.reporter = p.id and r.owner <> me),
    'warnings', (select count(*) from private.warnings w where w.user_id = p.id),
    'blockedBy', (select count(*) from private.blocks x where x.blocked = p.id)
  ) into person
  from public.profiles p
  left join private.staff a on a.user_id = p.id
  left join private.suspensions b on b.phone = p.phone
  where p.id = target;
  if person is null then
    raise exception 'no such person';
  end if;
  perform private.log_admin('user_view', 'user', target, person ->> 'name');
  return person;
end $$;

create table private.warnings (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  message text not null,
  created_at timestamptz not null default clock_timestamp(),
  seen_at timestamptz
);
comment on table private.warnings is
  'Messages from the team to one user. They appear above the chat list until the user closes them.';
create index warnings_user on private.warnings (user_id, created_at);

create function public.admin_warn_user(target uuid, message text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  person public.profiles := private.person_to_judge(target);
  said text := private.given_reason(message);
begin
  -- This is a retry after a lost response.
  if exists (
    select from private.warnings w
    where w.user_id = target and w.message = said and w.created_at > now() - interval '10 minutes'
  ) then
    return;
  end if;
  insert into private.warnings (user_id, message) values (target, said);
  perform private.log_admin('user_warn', 'user', target, person.name, jsonb_build_object('message', said));
end $$;

-- For the edge function ruzu-hang-up: only the room server can disconnect somebody who does not leave.
create function public.calls_to_cut() returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('person', cut.person, 'room', cut.room)), '[]') from (
    select u.id as person, x.room
    from private.suspensions s join public.profiles u on u.phone = s.phone cross join lateral (
      select 'call-' || c.id as room from private.call_people p join public.calls c on c.id = p.call_id
        where p.user_id = u.id and coalesce(c.ended_at, 'infinity') > now() - interval '10 minutes'
      union all
      -- No access token is valid for longer than this.
      select a.room from public.call_admissions a where a.user_id = u.id and a.joined_at > now() - interval '8 days'
    ) x
    where s.since > now() - interval '10 minutes'
    union
    -- Members may join again at any time, with a new token.
    select p.user_id, 'call-' || c.id from public.calls c join private.call_people p on p.call_id = c.id
    where c.status in ('ringing', 'accepted') and p.state not in ('in', 'ringing') and p.left_at > now() - case
      when p.invited_by is null and not private.is_member(c.conversation_id, p.user_id) then interval '10 minutes'
      else interval '10 seconds' end
  ) cut
$$;
comment on function public.calls_to_cut() is
  'The media rooms for which somebody still has an access token who was suspended, left the call or declined it.';

create function private.hang_up(person uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  call public.calls;
  cid uuid;
begin
  for cid in select p.call_id from private.call_people p where p.user_id = person and p.state in ('in', 'ringing') order by 1 loop
    call := private.call_to_change(cid);
    if call.status = 'ringing' and call.caller = person then
      perform private.end_call(cid, 'cancelled');
    elsif call.status = 'accepted' and private.others_in(cid, person) <= 1 then
      perform private.end_call(cid, 'ended');
    end if;
    update private.call_people p set state = 'removed', left_at = coalesce(p.left_at, clock_timestamp())
      where p.call_id = cid and p.user_id = person and p.state in ('in', 'ringing');
  end loop;
  perform private.call_function('ruzu-hang-up');
end $$;

create function public.admin_ban_user(target uuid, reason text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  person public.profiles := private.person_to_judge(target);
  why text := private.given_reason(reason);
begin
  if exists (select from private.staff s where s.user_id = target) then
    raise exception 'an admin cannot be suspended';
  end if;
  insert into private.suspensions (phone, reason) values (person.phone, why) on conflict do nothing;
  if found then
    perform private.hang_up(target);
    perform private.log_admin('user_ban', 'user', target, person.name, jsonb_build_object('reason', why));
  end if;
end $$;

create function public.admin_unban_user(target uuid, note text default '') returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  person public.profiles := private.person_to_judge(target);
begin
  delete from private.suspensions s where s.phone = person.phone;
  if found then
    perform private.log_admin('user_unban', 'user', target, person.name, jsonb_build_object('note', left(trim(note), 1000)));
  end if;
end $$;

create function public.admin_grant(target uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff(as_super => true);
  person public.profiles := private.person_to_judge(target);
begin
  if private.suspended(target) then
    raise exception 'this account is suspended';
  end if;
  insert into private.staff (user_id) values (target) on conflict do nothing;
  if found then
    perform private.log_admin('admin_grant', 'user', target, person.name);
  end if;
end $$;

create function public.admin_revoke(target uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff(as_super => true);
  person public.profiles := private.person_to_judge(target);
begin
  -- Without a first admin, nobody could add others.
  if target = me then
    raise exception 'hand your role to another admin first';
  end if;
  delete from private.staff s where s.user_id = target and not s.super;
  if found then
    perform private.log_admin('admin_revoke', 'user', target, person.name);
  end if;
end $$;

create function public.admin_hand_over(target uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff(as_super => true);
  person public.profiles := private.person_to_judge(target);
begin
  if target = me or not private.is_staff(target) then
    raise exception 'only another admin can take this role';
  end if;
  update private.staff s set super = false where s.user_id = me and s.super;
  -- The role was handed to somebody else meanwhile.
  if not found then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  update private.staff s set super = true where s.user_id = target;
  perform private.log_admin('admin_hand_over', 'user', target, person.name);
end $$;
comment on function public.admin_hand_over(uuid) is
  'Makes another admin the first one. Only the first admin can add and remove admins, and that admin cannot delete their '
  'account.';

-- Reports ------------------------------------------------------------------------------------------------------------
create function public.admin_reports(want_status text, before timestamptz default null, lim integer default 30) returns table (
  kind text, id uuid, status text, created_at timestamptz, target_user uuid, target_name text, target_banned boolean,
  target_is_admin boolean, channel_id uuid, channel_name text, reporter_name text, conversation_id uuid,
  conversation_title text, reason text, post_body text, admin_note text, handled_by_name text
) language plpgsql stable security definer set search_path = '' as $$
#variable_conflict use_column
declare
  me uuid := private.need_staff();
  upto timestamptz := coalesce(before, 'infinity');
  most integer := least(lim, 100);
begin
  return query
  -- Without the reports about the caller, their groups or their channels, whose reporters must stay unknown to them.
  with found_ones as (
    (select 'user' as kind, r.id, r.status, r.created_at, r.target, null::uuid as channel_id, null as channel_name, r.reporter,
        r.conversation_id, r.why, null as post_body, r.admin_note, r.handled_by
      from private.reports r
      where want_status in ('all', r.status) and r.created_at < upto and not private.is_about(r, me)
      order by r.created_at desc fetch first (most) rows with ties)
    union all
    (select 'channel', r.id, r.status, r.created_at, r.owner, r.channel_id, r.channel_name, r.reporter,
        null, r.reason, r.post_body, r.admin_note, r.handled_by
      from private.channel_reports r
      where want_status in ('all', r.status) and r.created_at < upto and r.owner <> me
      order by r.created_at desc fetch first (most) rows with ties)
  )
  select f.kind, f.id, f.status, f.created_at, t.id,
    -- The reporter may know only the name of the shop.
    concat_ws(' · ', t.name, case when t.business -> 'on' = 'true' then nullif(private.shop_name(t), t.name) end),
    coalesce(private.suspended(t.id), false),
    exists (select from private.staff s where s.user_id = t.id),
    -- Null for a removed channel, so that the console shows no dead link.
    (select c.id from public.channels c where c.id = f.channel_id), f.channel_name, r.name, f.conversation_id, c.title,
    f.why, f.post_body, f.admin_note, h.name
  from found_ones f
  left join public.profiles t on t.id = f.target
  left join public.profiles r on r.id = f.reporter
  left join public.profiles h on h.id = f.handled_by
  left join public.conversations c on c.id = f.conversation_id
  order by f.created_at desc fetch first (most) rows with ties;
end $$;

create function public.admin_report_detail(p_kind text, p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
begin
  return (
    select jsonb_build_object('category', r.category, 'evidence', r.evidence, 'attachments', r.paths)
    from private.reports r where p_kind = 'user' and r.id = p_id and not private.is_about(r, me));
end $$;

create function public.admin_report_set(kind text, rid uuid, new_status text, note text default '') returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  said text := left(trim(coalesce(note, '')), 1100);
  old text;
  judge uuid;
  accused uuid;
  about text;
begin
  if kind = 'channel' then
    select r.status, r.handled_by, r.owner, r.channel_name into old, judge, accused, about
      from private.channel_reports r where r.id = rid for update;
  else
    select r.status, r.handled_by, case when private.is_about(r, me) then me end, p.name into old, judge, accused, about
      from private.reports r left join public.profiles p on p.id = r.target where r.id = rid for update of r;
  end if;
  if old is null or new_status is null or new_status not in ('open', 'actioned', 'dismissed') then
    raise exception 'no such report';
  elsif accused = me then
    raise exception 'a report about yourself: somebody else must handle it' using errcode = '42501';
  elsif old = new_status and (old = 'open' or judge = me) then
    return;
  elsif old <> 'open' and new_status <> 'open' then
    raise exception 'somebody else has handled this report';
  elsif new_status = 'actioned' then
    perform private.given_reason(said);
  end if;
  if kind = 'channel' then
    update private.channel_reports r set status = new_status, admin_note = said, handled_by = me where r.id = rid;
  else
    update private.reports r set status = new_status, admin_note = said, handled_by = me where r.id = rid;
  end if;
  perform private.log_admin('report_' || new_status, 'report', rid, about, jsonb_build_object('note', said));
end $$;

-- Channels -----------------------------------------------------------------------------------------------------------
create function public.admin_channels(q text default '', before timestamptz default null, lim integer default 30)
returns table (
  id uuid, name text, description text, photo_path text, verified boolean, open_reports bigint, followers integer,
  posts bigint, country text, created_at timestamptz, owner uuid, owner_name text, owner_banned boolean
) language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return query select c.id, c.name, c.description, c.photo_path, c.verified,
    (select count(*) from private.channel_reports r where r.channel_id = c.id and r.status = 'open'), c.followers,
    (select count(*) from public.channel_posts x where x.channel_id = c.id), c.country, c.created_at, c.owner, p.name,
    private.suspended(c.owner)
  from public.channels c left join public.profiles p on p.id = c.owner
  where position(lower(trim(q)) in lower(c.name)) > 0 and c.created_at < coalesce(before, 'infinity')
  order by c.created_at desc fetch first (least(lim, 100)) rows with ties;
end $$;

create function public.admin_channel_verify(ch uuid, on_off boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  about text;
begin
  update public.channels c set verified = on_off where c.id = ch and c.verified <> on_off returning c.name into about;
  if found then
    perform private.log_admin(case when on_off then 'channel_verify' else 'channel_unverify' end, 'channel', ch, about);
  end if;
end $$;

-- Hosted projects apply the timeout set here. Deleting a channel takes long because its followers are deleted too.
create function public.admin_channel_remove(ch uuid, note text) returns void
language plpgsql volatile security definer set search_path = '' set statement_timeout = '60s' as $$
declare
  me uuid := private.need_staff();
  why text := private.given_reason(note);
  about text;
begin
  delete from public.channels c where c.id = ch returning c.name into about;
  if not found then
    raise exception 'no such channel';
  end if;
  -- Reports about the caller's own channel stay open for somebody else.
  update private.channel_reports r set status = 'actioned', admin_note = why, handled_by = me
    where r.channel_id = ch and r.status = 'open' and r.owner <> me;
  perform private.log_admin('channel_remove', 'channel', ch, about, jsonb_build_object('reason', why));
end $$;

-- Mini apps ----------------------------------------------------------------------------------------------------------
-- The team edits these rows directly, so a trigger writes the log.
create function private.log_mini_app() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if private.is_staff(private.caller()) then
    perform private.log_admin('mini_app_' || lower(tg_op), 'mini_app', coalesce(new.id, old.id), coalesce(new.name, old.name),
      jsonb_build_object('note', coalesce(new.url, old.url)));
  end if;
  return null;
end $$;
create trigger log_mini_app after insert or update or delete on public.mini_apps
  for each row execute function private.log_mini_app();

-- Announcements ------------------------------------------------------------------------------------------------------
create table private.announcements (
  id uuid primary key default gen_random_uuid(),
  title text not null check (char_length(title) between 1 and 80),
  body text not null check (char_length(body) between 1 and 500),
  active boolean not null default true,
  created_by uuid references auth.users on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table private.announcements is
  'Short messages to all users. The active one appears above the chat list until the user closes it.';
create unique index announcements_active on private.announcements (active) where active;
create index announcements_created_by on private.announcements (created_by);

create function public.admin_announcements() returns table (
  id uuid, title text, body text, active boolean, created_at timestamptz, created_by_name text
) language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return query select a.id, a.title, a.body, a.active, a.created_at, p.name
    from private.announcements a left join public.profiles p on p.id = a.created_by order by a.created_at desc limit 100;
end $$;

create function public.admin_announce(title text, body text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  made uuid;
begin
  lock table private.announcements in share row exclusive mode;
  -- This is a retry after a lost response.
  if exists (
    select from private.announcements a where a.active and a.title = trim(admin_announce.title)
      and a.body = trim(admin_announce.body) and a.created_at > now() - interval '10 minutes'
  ) then
    return;
  end if;
  update private.announcements a set active = false where a.active;
  insert into private.announcements (title, body, created_by)
    values (trim(admin_announce.title), trim(admin_announce.body), me) returning id into made;
  perform private.log_admin('announce', 'announcement', made, trim(admin_announce.title));
end $$;

create function public.admin_announcement_active(aid uuid, on_off boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  about text;
begin
  lock table private.announcements in share row exclusive mode;
  select a.title into about from private.announcements a where a.id = aid and a.active <> on_off;
  if found then
    update private.announcements a set active = false where a.active;
    update private.announcements a set active = true where a.id = aid and on_off;
    perform private.log_admin(case when on_off then 'announcement_on' else 'announcement_off' end, 'announcement', aid, about);
  end if;
end $$;

-- Notices for every user ---------------------------------------------------------------------------------------------
create function public.my_notices() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'warnings', (
      select coalesce(jsonb_agg(jsonb_build_object('id', w.id, 'message', w.message) order by w.created_at), '[]')
      from private.warnings w where w.user_id = me.id and w.seen_at is null),
    'announcement', (
      select jsonb_build_object('id', a.id, 'title', a.title, 'body', a.body) from private.announcements a where a.active))
  from (select private.me() as id) me
$$;

create function public.notice_seen(wid uuid) returns void
language sql volatile security definer set search_path = '' as $$
  update private.warnings w set seen_at = now() where w.id = wid and w.user_id = private.me() and w.seen_at is null
$$;

-- Uses me() instead of me_active(), because suspended users must be able to read the reason.
create function public.my_ban_status() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('reason', s.reason) from public.profiles p join private.suspensions s on s.phone = p.phone
  where p.id = private.me()
$$;

-- Cards in every user's chat with the team ---------------------------------------------------------------------------
create table private.official_posts (
  id uuid primary key default gen_random_uuid(),
  body jsonb not null check (jsonb_typeof(body) = 'object' and pg_column_size(body) <= 10000),
  audience text not null check (audience in ('me', 'all')),
  sent integer not null,
  reached uuid,
  admin uuid references auth.users on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table private.official_posts is 'The cards that the team sent, and for how many people.';
comment on column private.official_posts.reached is 'People up to this id have the card. Null: all have it.';
create index official_posts_admin on private.official_posts (admin);
create index official_posts_open on private.official_posts (created_at) where reached is not null;

-- An official chat has only one member, its owner.
create unique index conversations_official on public.conversations (owner) where kind = 'official';

-- Handles all of them in one statement: one by one, a card to all users would take minutes.
create function private.post_officially(people uuid[], card jsonb) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  count integer;
begin
  with made as (
    insert into public.conversations (kind, owner) select 'official', uid from unnest(people) uid
      on conflict do nothing returning id, owner
  ), heads as (
    insert into private.chat_heads (conversation_id, members) select m.id, 1 from made m
      returning conversation_id, last_at, counted
  ), members as (
    insert into public.conversation_members (conversation_id, user_id, cleared_at, joined_at, last_delivered_at)
      select h.conversation_id, m.owner, h.last_at, h.last_at, h.last_at
      from heads h join made m on m.id = h.conversation_id
      returning conversation_id, user_id, joined_at
  )
  insert into private.read_points (conversation_id, user_id, read_at, seen)
    select m.conversation_id, m.user_id, m.joined_at, 0 from members m;
  with sent as (
    -- Inserts in the order in which all other code locks chats, which avoids deadlocks.
    insert into public.messages (id, conversation_id, sender_id, kind, body)
      select gen_random_uuid(), c.id, '00000000-0000-0000-0000-000000000000', 'official', card::text
      from public.conversations c where c.kind = 'official' and c.owner = any (people) order by c.id
      returning id, conversation_id
  ), pushed as (
    insert into private.push_queue (message_id)
      select s.id from sent s join public.conversations c on c.id = s.conversation_id
      where exists (select from private.push_tokens t where t.user_id = c.owner)
  )
  select count(*) into count from sent;
  return count;
end $$;

-- Sends the oldest card that has not reached everybody to the next people. In one go, a card to all users would run into the
-- time limit and hold up everybody's messages.
create function private.post_on() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  card private.official_posts;
  people uuid[];
begin
  -- Never the card after one that is being sent: both would create the same people's chats, and wait for each other.
  select p.* into card from private.official_posts p
    where p.id = (select o.id from private.official_posts o where o.reached is not null order by o.created_at limit 1)
    for update skip locked;
  if card.id is null then
    return;
  end if;
  -- Whoever has joined since was never meant to get it.
  people := array(select p.id from public.profiles p where p.id > card.reached and p.created_at <= card.created_at
    order by p.id limit 4000);
  perform private.post_officially(people, card.body);
  update private.official_posts p set reached = people[4000] where p.id = card.id;
end $$;
select cron.schedule('post-officially', '* * * * *', 'select private.post_on()');

create function public.admin_official_send(card jsonb, audience text) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  title text := coalesce(nullif(trim(card #>> '{en,t}'), ''), nullif(trim(card #>> '{fr,t}'), ''));
  count integer;
begin
  if title is null or audience is null or audience not in ('me', 'all') then
    raise exception 'a card needs a title';
  end if;
  lock table private.official_posts in share row exclusive mode;
  -- This is a retry after a lost response. A second copy of the card could not be taken back.
  select p.sent into count from private.official_posts p
    where p.audience = 'all' and admin_official_send.audience = 'all' and p.body = card
      and p.created_at > now() - interval '10 minutes';
  if found then
    return count;
  end if;
  if audience = 'me' then
    count := private.post_officially(array[me], card);
  else
    select count(*) into count from public.profiles;
  end if;
  insert into private.official_posts (body, audience, sent, reached, admin)
    values (card, audience, count, case audience when 'all' then '00000000-0000-0000-0000-000000000000'::uuid end, me);
  perform private.post_on();
  perform private.log_admin('official_' || audience, null, null, null, jsonb_build_object('title', title));
  return count;
end $$;

create function public.admin_official_list() returns table (
  id uuid, body jsonb, audience text, sent integer, created_at timestamptz, admin_name text
) language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return query select o.id, o.body, o.audience, o.sent, o.created_at, p.name
    from private.official_posts o left join public.profiles p on p.id = o.admin order by o.created_at desc limit 100;
end $$;

-- Statistics ---------------------------------------------------------------------------------------------------------
create function private.today() returns timestamptz
language sql stable set search_path = '' as $$
  select date_trunc('day', now() at time zone 'Africa/Douala') at time zone 'Africa/Douala'
$$;
comment on function private.today() is
  'The start of the current day in Cameroon, on which the team''s statistics are based.';

create function public.admin_stats() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  today timestamptz := private.today();
begin
  return jsonb_build_object(
    'openReports', (select count(*) from private.reports r where r.status = 'open' and not private.is_about(r, me))
      + (select count(*) from private.channel_reports r where r.status = 'open' and r.owner <> me),
    'openDisputes', (select count(*) from public.escrows e where e.state = 'disputed'),
    'manualPayouts', (select count(*) from private.transfers t where t.state = 'by_hand'),
    'undecidedDues', (select count(*) from private.undecided_dues()),
    'active24h', (select count(*) from private.presence s where s.seen_at > now() - interval '1 day'),
    -- Messages have no index on time alone, so the query starts from the chats with messages from today.
    'messagesToday', (
      select count(*) from private.chat_heads h join public.messages m on m.conversation_id = h.conversation_id
      where h.last_at >= today and m.created_at >= today and m.kind not in ('system', 'call', 'official')),
    'callsToday', (select count(*) from public.calls c where c.created_at >= today),
    'channels', (select count(*) from public.channels),
    'banned', (select count(*) from private.suspensions),
    'paymentsMode', case when private.payments_are_live() then 'live' else 'test' end
  ) || (
    select jsonb_build_object('users', count(*), 'usersToday', count(*) filter (where p.created_at >= today),
      'users7d', count(*) filter (where p.created_at > now() - interval '7 days')) from public.profiles p
  ) || (
    select jsonb_build_object('paymentsToday', count(*), 'paymentsVolumeToday', coalesce(sum(p.amount), 0))
    from public.payments p where p.created_at >= today and p.status in ('held', 'paying_out', 'completed')
  );
end $$;

-- Grants -------------------------------------------------------------------------------------------------------------
grant execute on function
  public.is_app_admin(), public.admin_is_super(), public.claim_admin(text), public.admin_list(),
  public.admin_audit_list(timestamptz, integer), public.admin_users_search(text, integer), public.admin_user(uuid),
  public.admin_warn_user(uuid, text), public.admin_ban_user(uuid, text), public.admin_unban_user(uuid, text),
  public.admin_grant(uuid), public.admin_revoke(uuid), public.admin_hand_over(uuid),
  public.admin_reports(text, timestamptz, integer), public.admin_report_detail(text, uuid),
  public.admin_report_set(text, uuid, text, text), public.admin_channels(text, timestamptz, integer),
  public.admin_channel_verify(uuid, boolean), public.admin_channel_remove(uuid, text), public.admin_announcements(),
  public.admin_announce(text, text), public.admin_announcement_active(uuid, boolean), public.my_notices(),
  public.notice_seen(uuid), public.my_ban_status(), public.admin_official_send(jsonb, text), public.admin_official_list(),
  public.admin_stats()
  to authenticated;
grant execute on function public.calls_to_cut() to service_role;
