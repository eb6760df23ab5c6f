-- Files of chats, pictures of users and groups, limits for media, and files that still have to be removed.

insert into private.settings values
  ('media_video_max_seconds', '90'),
  ('media_video_max_mb', '50'),
  ('media_document_max_mb', '50'),
  ('media_voice_max_minutes', '15'),
  ('media_status_video_max_seconds', '60');

create function public.media_limits() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_object_agg(s.name, s.value::integer) from private.settings s where s.name like 'media\_%'
$$;

-- Files that no message uses any more --------------------------------------------------------------------------------
-- Only the storage service can remove a file. This table lists the files, and the app of a user with permission removes them.
create table private.media_trash (
  bucket text not null default 'chat-media',
  path text not null,
  people uuid[] not null,
  since timestamptz not null default now(),
  primary key (bucket, path)
);
comment on column private.media_trash.people is 'Who may remove the file: its sender, and whoever deleted the message.';
create index media_trash_people on private.media_trash using gin (people);

create function private.trash_media() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.media_trash (path, people)
    select path, array_remove(array[old.sender_id, auth.uid()], null)
    -- The sender's phone chooses these paths, so they count only for its own files in the chat's folder. Otherwise anybody
    -- could have another member's photo removed and put a different one in its place.
    from unnest(array[old.media_path, old.meta ->> 'thumb']) path
    join storage.objects o on o.bucket_id = 'chat-media' and o.name = path
    where path like old.conversation_id || '/%' and o.owner_id = old.sender_id::text
    on conflict do nothing;
  return null;
end $$;
create trigger trash_media_of_deleted after update of media_path on public.messages
  for each row when (old.media_path is not null and new.media_path is null) execute function private.trash_media();
create trigger trash_media_of_removed after delete on public.messages
  for each row when (old.media_path is not null) execute function private.trash_media();

-- A view-once file can be removed as soon as everybody in the chat has seen it. The app of the last viewer does so at once.
create index messages_view_once on public.messages (conversation_id) where view_once;
create function private.trash_seen(conv uuid, mid uuid, opener uuid) returns void
language sql volatile security definer set search_path = '' as $$
  insert into private.media_trash (path, people)
    select m.media_path, array_remove(array[m.sender_id, opener], null)
    from public.messages m
    join public.conversations c on c.id = m.conversation_id and c.kind <> 'business'
    join storage.objects o on o.bucket_id = 'chat-media' and o.name = m.media_path and o.owner_id = m.sender_id::text
    where m.conversation_id = conv and m.view_once and m.id = coalesce(mid, m.id)
      and exists (select from public.view_once_opens o where o.message_id = m.id and o.seen_at is not null)
      and not exists (
        select from public.conversation_members x
        where x.conversation_id = conv and x.user_id <> m.sender_id and x.joined_at <= m.created_at
          and not exists (
            select from public.view_once_opens o
            where o.message_id = m.id and o.user_id = x.user_id and o.seen_at is not null))
    on conflict do nothing
$$;

create function private.trash_seen_by_all() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_table_name = 'view_once_opens' then
    perform private.trash_seen(m.conversation_id, m.id, new.user_id) from public.messages m where m.id = new.message_id;
  else
    perform private.trash_seen(old.conversation_id, null, null);
  end if;
  return null;
end $$;
create trigger trash_seen_by_all after insert or update of seen_at on public.view_once_opens
  for each row execute function private.trash_seen_by_all();
create trigger trash_seen_by_all after delete on public.conversation_members
  for each row execute function private.trash_seen_by_all();

create function private.is_my_trash(in_bucket text, name text) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(private.caller() = any (t.people), false) from private.media_trash t
  where t.bucket = in_bucket and t.path = regexp_replace(name, '\.(p[0-9]+|thumb)$', '')
$$;
comment on function private.is_my_trash(text, text) is 'Null for a file that is not in the trash.';

create function public.take_media_trash() returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
begin
  delete from private.media_trash t where t.people @> array[private.me()]
    and not exists (select from storage.objects o where o.bucket_id = t.bucket and o.name = t.path);
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'path', case t.bucket when 'status-media' then 'status:' else '' end || t.path,
      'parts', 1 + (select count(*) from storage.objects o where o.bucket_id = t.bucket
        and o.name = any (array(select t.path || '.p' || part from generate_series(1, 127) part))))), '[]')
    from (select * from private.media_trash x where x.people @> array[private.me()] order by x.since limit 100) t
  );
end $$;

create function public.confirm_media_trash(paths text[]) returns void
language sql volatile security definer set search_path = '' as $$
  delete from private.media_trash t where t.people @> array[private.me()]
    and case t.bucket when 'status-media' then 'status:' else '' end || t.path = any (paths)
    and not exists (select from storage.objects o where o.bucket_id = t.bucket and o.name = t.path)
$$;

-- The app knows the paths of all files that it may show. A list would reveal which users and groups exist, and to new
-- members what was sent before. The storage service sets storage.operation to the requested operation.
create policy "nobody lists" on storage.objects as restrictive for select to authenticated
  using (coalesce(current_setting('storage.operation', true), '') not like '%list%');

-- chat-media: <chat>/<id>.<extension>; the further parts of a large file end in .p1, .p2 -------------------------------
create function private.chat_of_file(name text) returns uuid
language sql immutable set search_path = '' as $$
  select substring(
    name from '^([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})/[A-Za-z0-9_-]+\.[a-z0-9]{1,8}(?:\.p[0-9]{1,3})?$')::uuid
$$;

-- Whoever downloads a view-once file could keep it, so its sender must see it as opened before.
create function private.is_unopened_file(name text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.messages m
    where m.conversation_id = private.chat_of_file(is_unopened_file.name) and m.view_once
      and m.media_path = regexp_replace(is_unopened_file.name, '\.p[0-9]+$', '') and m.sender_id <> private.caller()
      and not exists (
        select from public.view_once_opens o where o.message_id = m.id and o.user_id = private.caller()))
$$;

create function private.may_add_file(name text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  conv uuid := private.chat_of_file(name);
begin
  return conv is not null and private.open_refusal(conv, private.caller(), 'media') is null;
end $$;

-- Files that were sent in a chat with a shop are kept for disputes, and those that somebody received before they blocked the
-- sender. Uploads that no message uses can be removed.
create function private.may_remove_file(name text) returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (
    select from public.conversations c join public.messages m on m.conversation_id = c.id
    where c.id = private.chat_of_file(name) and (c.kind = 'business' or private.who_blocked(c.id, private.caller()) is not null)
      and m.media_path = regexp_replace(name, '\.p[0-9]+$', '')
      and (c.kind = 'business' or private.is_out_of_reach(m, private.caller()))
  )
$$;
grant execute on function private.is_my_trash(text, text), private.is_unopened_file(text), private.may_add_file(text),
  private.may_remove_file(text) to authenticated;

insert into storage.buckets (id, name, public, file_size_limit) values ('chat-media', 'chat-media', false, 20971520);
-- Only those who have to remove a file can still see it in the trash.
create policy "chat-media: members read" on storage.objects for select to authenticated
  using (bucket_id = 'chat-media' and coalesce(
    private.is_my_trash(bucket_id, name), split_part(name, '/', 1) in (select id::text from private.my_chat_ids() id))
    and not private.is_unopened_file(name));
create policy "chat-media: members add" on storage.objects for insert to authenticated
  with check (bucket_id = 'chat-media' and private.may_add_file(name));
create policy "chat-media: uploader removes" on storage.objects for delete to authenticated
  using (bucket_id = 'chat-media' and (
    (owner_id = (select private.caller())::text and private.may_remove_file(name)) or private.is_my_trash(bucket_id, name)));

-- Limit for uploads ---------------------------------------------------------------------------------------------------
-- Files that no message uses would fill the storage unnoticed. The largest file takes 2 GB before its message is sent.
create table private.recent_uploads (
  user_id uuid not null references auth.users on delete cascade,
  path text not null,
  bytes bigint not null,
  since timestamptz not null default now(),
  primary key (user_id, path)
);
comment on table private.recent_uploads is
  'What each user has uploaded within a day, without the files of sent messages. The parts of a file count as one.';

create function private.count_upload() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  uploader uuid := new.owner_id::uuid;
begin
  if (select sum(u.bytes) from private.recent_uploads u where u.user_id = uploader) > 2147483648 then
    raise exception 'not allowed: too many unused uploads' using errcode = '42501';
  end if;
  -- Tiny files count as 100 kB, because each of them costs a row. The size is unknown while the storage service only checks
  -- the caller's rights.
  insert into private.recent_uploads as u (user_id, path, bytes)
    select p.id, regexp_replace(new.name, '\.p[0-9]+$', ''), greatest((new.metadata ->> 'size')::bigint, 100000)
    from auth.users p where p.id = uploader
    on conflict on constraint recent_uploads_pkey do update set bytes = u.bytes + excluded.bytes;
  return null;
end $$;
create trigger count_upload after insert on storage.objects
  for each row when (new.owner_id is not null) execute function private.count_upload();

create function private.use_upload() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.recent_uploads u where u.user_id = new.sender_id and u.path = new.media_path;
  return null;
end $$;
create trigger use_upload after insert on public.messages
  for each row when (new.media_path is not null) execute function private.use_upload();

select cron.schedule('sweep-uploads', '37 * * * *',
  $$delete from private.recent_uploads where since < now() - interval '1 day'$$);

-- avatars: u/<person>/, g/<group>/, b/<seller>/ (products) --------------------------------------------------------------
create function private.may_change_picture(name text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := private.caller();
  owner uuid := substring(name from '^[ugb]/([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})/[A-Za-z0-9_-]+\.jpg$')::uuid;
begin
  return case when name like 'g/%' then private.refusal(owner, me, 'info') is null
    else owner = me and not private.suspended(me) end;
end $$;

create function private.may_see_picture(name text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return private.caller() is not null and (name not like 'u/%' or coalesce(private.may_see(private.caller(),
    substring(name from '^u/([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})/')::uuid, 'photo'), false));
end $$;
grant execute on function private.may_change_picture(text), private.may_see_picture(text) to authenticated;

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
  values ('avatars', 'avatars', false, 5242880, '{image/jpeg}');
create policy "avatars: whoever may see it reads" on storage.objects for select to authenticated
  using (bucket_id = 'avatars' and private.may_see_picture(name));
create policy "avatars: owner adds" on storage.objects for insert to authenticated
  with check (bucket_id = 'avatars' and private.may_change_picture(name));
create policy "avatars: owner removes" on storage.objects for delete to authenticated
  using (bucket_id = 'avatars' and private.may_change_picture(name));

grant execute on function public.media_limits(), public.take_media_trash(), public.confirm_media_trash(text[]) to authenticated;
