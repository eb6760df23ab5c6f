-- Statuses: short posts for selected people or for a group. They are end-to-end encrypted and expire after a day unless they
-- are pinned.

-- Audience settings ---------------------------------------------------------------------------------------------------
create table private.status_privacy (
  user_id uuid primary key references auth.users on delete cascade,
  mode text not null check (mode in ('contacts', 'except', 'only', 'close')),
  except_people uuid[] not null check (cardinality(except_people) <= 5000),
  only_people uuid[] not null check (cardinality(only_people) <= 5000),
  close_people uuid[] not null check (cardinality(close_people) <= 5000)
);
comment on table private.status_privacy is
  'Who can see the statuses that a user posts from now on. Each mode keeps its own list.';
create trigger tell_own_devices after insert or update on private.status_privacy
  for each row execute function private.tell_own_devices('audience', 'user_id');

create function public.my_status_privacy() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('set', p.user_id is not null, 'mode', coalesce(p.mode, 'contacts'),
    'except', coalesce(p.except_people, '{}'), 'only', coalesce(p.only_people, '{}'), 'close', coalesce(p.close_people, '{}'))
  from (select private.me() as id) me left join private.status_privacy p on p.user_id = me.id
$$;

-- What is left out stays as it is.
create function public.set_status_privacy(
  p_mode text default null, p_except uuid[] default null, p_only uuid[] default null, p_close uuid[] default null
) returns void
language sql volatile security definer set search_path = '' as $$
  insert into private.status_privacy as p (user_id, mode, except_people, only_people, close_people)
    values (private.me(), coalesce(p_mode, 'contacts'), coalesce(p_except, '{}'), coalesce(p_only, '{}'),
      coalesce(p_close, '{}'))
    on conflict (user_id) do update set mode = coalesce(p_mode, p.mode),
      except_people = coalesce(p_except, p.except_people), only_people = coalesce(p_only, p.only_people),
      close_people = coalesce(p_close, p.close_people)
$$;

-- Statuses -----------------------------------------------------------------------------------------------------------
create table public.statuses (
  id uuid primary key,
  user_id uuid not null default auth.uid() references auth.users on delete cascade,
  kind text not null check (kind in ('text', 'image', 'video')),
  body text not null check (octet_length(body) <= 100000),
  keys jsonb not null default '{}' check (pg_column_size(keys) <= 1000000),
  media_path text check (media_path ~ ('^' || user_id || '/[A-Za-z0-9_-]+\.[a-z0-9]{1,8}$')),
  group_id uuid references public.conversations on delete cascade,
  created_at timestamptz not null default clock_timestamp(),
  pinned_until timestamptz,
  check ((kind = 'text') = (media_path is null))
);
comment on table public.statuses is
  'One row per status. Clients read them through procedures that leave out what is not meant for the reader.';
comment on column public.statuses.keys is
  'The body''s key, wrapped for each reader and separated from the body. Readers get only their own, so they cannot find '
  'out who else may read the status.';
create index statuses_user on public.statuses (user_id, created_at);
create index statuses_group on public.statuses (group_id);
create index statuses_created on public.statuses (created_at);
create index statuses_media on public.statuses (media_path);

create table public.status_audience (
  status_id uuid not null references public.statuses on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  added_at timestamptz not null default now(),
  primary key (status_id, user_id)
);
comment on table public.status_audience is 'Who may see a status besides its author. No client can read this table.';
create index status_audience_user on public.status_audience (user_id, added_at);

create table public.status_views (
  status_id uuid not null references public.statuses on delete cascade,
  viewer uuid not null references auth.users on delete cascade,
  viewed_at timestamptz not null default now(),
  reaction text check (char_length(reaction) between 1 and 32),
  primary key (status_id, viewer)
);
comment on table public.status_views is 'Who saw a status. Only its author can read this.';
create index status_views_viewer on public.status_views (viewer);

create function private.my_status_ids() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select s.id from public.statuses s where s.user_id = (select private.me())
$$;

create function private.may_post_status_in(conv uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.conversations c where c.id = conv and c.kind = 'group')
    and private.refusal(conv, private.me(), 'send') is null;
end $$;
grant execute on function private.my_status_ids(), private.may_post_status_in(uuid) to authenticated;

alter table public.statuses enable row level security;
alter table public.status_audience enable row level security;
alter table public.status_views enable row level security;
revoke all on public.statuses, public.status_audience, public.status_views from public, anon, authenticated;
grant select (id), insert (id, kind, body, media_path, group_id), delete on public.statuses to authenticated;
grant insert (status_id, user_id) on public.status_audience to authenticated;
grant select on public.status_views to authenticated;
create policy "poster finds" on public.statuses for select to authenticated using (user_id = (select private.me()));
create policy "poster adds" on public.statuses for insert to authenticated
  with check (user_id = (select private.me_active()) and (group_id is null or private.may_post_status_in(group_id)));
create policy "poster deletes" on public.statuses for delete to authenticated using (user_id = (select private.me()));
create policy "poster adds" on public.status_audience for insert to authenticated
  with check ((select private.me_active()) is not null and status_id in (select private.my_status_ids()));
create policy "poster reads" on public.status_views for select to authenticated
  using (status_id in (select private.my_status_ids()));

create function private.before_status() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  envelope jsonb;
begin
  if new.body not like 'e2e1:{%' then
    raise exception 'a status must be locked';
  end if;
  -- The feed is loaded in one piece, so nobody may make it too large for their audience.
  if (select count(*) from public.statuses s
      where s.user_id = new.user_id and s.created_at > now() - interval '1 day') >= 300 then
    raise exception 'too many statuses in a day';
  end if;
  envelope := substr(new.body, 6);
  new.keys := coalesce(envelope -> 'k', '{}');
  new.body := 'e2e1:' || (envelope - 'k')::text;
  return new;
end $$;
create trigger before_status before insert on public.statuses for each row execute function private.before_status();

-- Skips people whom the author excluded on another phone, if this phone does not know that yet, and deleted accounts.
create function private.before_status_audience() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_let_in boolean;
begin
  select (s.group_id is not null or p.user_id is null or case p.mode
      when 'except' then new.user_id <> all (p.except_people)
      when 'only' then new.user_id = any (p.only_people)
      when 'close' then new.user_id = any (p.close_people)
      else true end)
      and exists (select from public.profiles x where x.id = new.user_id)
    into is_let_in
    from public.statuses s left join private.status_privacy p on p.user_id = s.user_id
    where s.id = new.status_id and s.user_id = private.me();
  -- If the status is not the caller's, the policy refuses the row, with the same error for every person. So the error
  -- reveals nothing about the author's audience.
  return case when is_let_in is distinct from false then new end;
end $$;
create trigger before_status_audience before insert on public.status_audience
  for each row execute function private.before_status_audience();

-- Reading ------------------------------------------------------------------------------------------------------------
create function private.may_see_status(sid uuid, viewer uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.statuses s
    where s.id = sid and (s.created_at > now() - interval '1 day' or s.pinned_until > now()) and (s.user_id = viewer or (
      exists (select from public.status_audience a where a.status_id = sid and a.user_id = viewer)
      and not private.blocked(s.user_id, viewer)
      and (s.group_id is null or private.is_member(s.group_id, viewer)))));
end $$;

create view private.my_statuses as
  select s.id, s.user_id, s.kind,
    left(s.body, -1) || ', "k": ' || jsonb_build_object(me.id, s.keys -> me.id::text)::text || '}' as body,
    s.media_path, s.created_at,
    s.user_id = me.id or exists (select from public.status_views v where v.status_id = s.id and v.viewer = me.id) as seen,
    case when s.user_id = me.id then (select count(*)::integer from public.status_views v where v.status_id = s.id) else 0 end
      as views,
    s.pinned_until, s.group_id, g.title as group_title, g.photo_path as group_photo, p.name,
    case when private.knows_phone(me.id, p.id) then p.phone else '' end as phone,
    case when p.avatar_path is not null and private.may_see(me.id, p.id, 'photo') then p.avatar_path end as avatar_path
  from (select private.me() as id) me
  join public.statuses s on private.may_see_status(s.id, me.id)
  join public.profiles p on p.id = s.user_id
  left join public.conversations g on g.id = s.group_id;

-- Returns one JSON value: REST cuts a list of rows at 1,000, and the newest would be missing.
create function public.status_feed() returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(s order by s.created_at, s.id), '[]') from private.my_statuses s
  where s.created_at > now() - interval '1 day' and s.id = any (array(
    select x.id from public.statuses x where x.user_id = private.me() and x.created_at > now() - interval '1 day'
    union all
    select a.status_id from public.status_audience a where a.user_id = private.me() and a.added_at > now() - interval '1 day'
  ))
$$;

create function public.status_moments(who uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(s order by s.created_at desc, s.id), '[]') from private.my_statuses s
  where s.user_id = who and s.pinned_until > now()
$$;

create function public.pin_status(sid uuid, days integer) returns timestamptz
language plpgsql volatile security definer set search_path = '' as $$
declare
  until timestamptz := case days when -1 then 'infinity' when 0 then null else now() + make_interval(days => days) end;
begin
  if days < -1 then
    raise exception 'no such time';
  end if;
  update public.statuses s set pinned_until = until
    where s.id = sid and s.user_id = private.me_active() and s.group_id is null;
  if not found then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  return until;
end $$;

create function public.view_status(sid uuid, react text default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
begin
  insert into public.status_views as v (status_id, viewer, reaction)
    select s.id, me, react from public.statuses s where s.id = sid and s.user_id <> me and private.may_see_status(s.id, me)
    on conflict (status_id, viewer) do update set reaction = excluded.reaction
      where excluded.reaction is not null and v.reaction is distinct from excluded.reaction;
end $$;

-- Files: status-media/<author>/<id>.<extension>; the further parts of a large file end in .p1, .p2 -------------------------
create function private.may_open_status_file(path text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := private.caller();
begin
  return exists (select from public.statuses s
    where s.media_path = regexp_replace(path, '\.p[0-9]+$', '') and private.may_see_status(s.id, me));
end $$;
grant execute on function private.may_open_status_file(text) to authenticated;

insert into storage.buckets (id, name, public, file_size_limit) values ('status-media', 'status-media', false, 20971520);
create policy "status-media: audience reads" on storage.objects for select to authenticated using (
  bucket_id = 'status-media'
  and (starts_with(name, (select private.caller()) || '/') or private.may_open_status_file(name)));
create policy "status-media: poster adds" on storage.objects for insert to authenticated with check (
  bucket_id = 'status-media'
  and name ~ ('^' || (select private.me_active()) || '/[A-Za-z0-9_-]+\.[a-z0-9]{1,8}(\.p[0-9]{1,3})?$'));
create policy "status-media: poster removes" on storage.objects for delete to authenticated
  using (bucket_id = 'status-media' and starts_with(name, (select private.caller()) || '/'));

create function private.trash_status_media() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.media_trash (bucket, path, people)
    select o.bucket_id, o.name, array[old.user_id] from storage.objects o
    where o.bucket_id = 'status-media' and o.name = old.media_path
    on conflict do nothing;
  return null;
end $$;
create trigger trash_status_media after delete on public.statuses
  for each row when (old.media_path is not null) execute function private.trash_status_media();

-- Removing files -----------------------------------------------------------------------------------------------------
-- The apps of users with permission remove the files in the trash. The edge function ruzu-clear-files removes those that remain.
create function public.trash_files() returns table (bucket text, paths text[])
language sql volatile security definer set search_path = '' as $$
  with oldest as (
    select t.bucket, t.path, array(
      select o.name from storage.objects o where o.bucket_id = t.bucket and o.name = any (
        array[t.path, t.path || '.thumb'] || array(select t.path || '.p' || part from generate_series(1, 127) part))
    ) as names
    from private.media_trash t order by t.since limit 100
  ), cleared as (
    delete from private.media_trash t using oldest o where t.bucket = o.bucket and t.path = o.path and o.names = '{}'
  )
  select o.bucket, array_agg(name) from oldest o cross join unnest(o.names) name group by 1
$$;
comment on function public.trash_files() is 'Returns some files to remove, grouped by bucket. Empty when none are left.';

grant execute on function
  public.my_status_privacy(), public.set_status_privacy(text, uuid[], uuid[], uuid[]), public.status_feed(),
  public.status_moments(uuid), public.pin_status(uuid, integer), public.view_status(uuid, text)
  to authenticated;
grant execute on function public.trash_files() to service_role;

select cron.schedule('end-statuses', '*/10 * * * *', $$
  delete from public.statuses where created_at < now() - interval '1 day' and (pinned_until is null or pinned_until < now());
  select private.call_function('ruzu-clear-files') where exists (select from private.media_trash)
$$);
