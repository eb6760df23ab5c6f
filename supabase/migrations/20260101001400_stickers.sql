-- Custom stickers: users' packs, sharing them by link, their encrypted files, and the rate limit for GIF searches.

create table public.sticker_packs (
  id uuid primary key default gen_random_uuid(),
  owner uuid not null default auth.uid() references auth.users on delete cascade,
  name text not null check (char_length(name) between 1 and 60),
  kind text not null default 'mine' check (kind in ('mine', 'saved')),
  shared boolean not null default false,
  share_lock text check (char_length(share_lock) <= 4000),
  created_at timestamptz not null default now(),
  check (not shared or (kind = 'mine' and share_lock is not null))
);
comment on table public.sticker_packs is 'Each user''s own packs, and the one ("saved") that collects stickers from chats.';
comment on column public.sticker_packs.share_lock is
  'The key of the pack''s share link, encrypted for the owner. Everybody with the link has the key, but the backend never '
  'does.';
create index sticker_packs_owner on public.sticker_packs (owner);
create unique index sticker_packs_saved on public.sticker_packs (owner) where kind = 'saved';

create table public.stickers (
  id uuid primary key,
  pack uuid not null references public.sticker_packs on delete cascade,
  owner uuid not null default auth.uid() references auth.users on delete cascade,
  media_path text not null,
  animated boolean not null default false,
  emoji text check (char_length(emoji) between 1 and 16),
  pos integer not null default 0 check (pos > 0),
  mime text not null check (mime in ('image/webp', 'image/gif')),
  size integer not null check (size >= 0),
  key_lock text not null check (char_length(key_lock) <= 4000),
  share_key text check (char_length(share_key) <= 200),
  -- Sharing a pack opens its files to others, so it must never contain the file of another user.
  check (media_path ~ ('^' || owner || '/[A-Za-z0-9_-]+\.bin$'))
);
comment on table public.stickers is 'The stickers of the packs. Each file is encrypted with its own key.';
comment on column public.stickers.pos is 'Position in the pack, starting at 1. Without it, the sticker is added at the end.';
comment on column public.stickers.key_lock is 'The file''s key, encrypted for the owner.';
comment on column public.stickers.share_key is
  'The file''s key, encrypted with the key of the share link. Only set while the pack is shared.';
create index stickers_pack on public.stickers (pack);
create index stickers_owner on public.stickers (owner);
create index stickers_media on public.stickers (media_path);

alter table public.sticker_packs enable row level security;
alter table public.stickers enable row level security;
revoke all on public.sticker_packs, public.stickers from public, anon, authenticated;
grant select, insert (id, name, kind), update (name, shared), delete on public.sticker_packs to authenticated;
grant select, insert (id, pack, media_path, animated, emoji, pos, mime, size, key_lock, share_key), update (emoji), delete
  on public.stickers to authenticated;
create policy "own" on public.sticker_packs to authenticated using (owner = (select private.me()))
  with check (owner = (select private.me_active()));
create policy "own" on public.stickers to authenticated using (owner = (select private.me()))
  with check (owner = (select private.me_active())
    and exists (select from public.sticker_packs p where p.id = stickers.pack and p.owner = stickers.owner));

-- Limits and order ---------------------------------------------------------------------------------------------------
-- The app recognises a reached limit by the errors stickers_pack_cap and stickers_cap.
create function private.limit_sticker_packs() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- The lock makes packs that are added at the same time count correctly.
  perform from public.profiles p where p.id = new.owner for no key update;
  if (select count(*) from public.sticker_packs p where p.owner = new.owner and p.kind = 'mine') >= 20 then
    raise exception 'stickers_pack_cap';
  end if;
  return new;
end $$;
create trigger limit_sticker_packs before insert on public.sticker_packs
  for each row when (new.kind = 'mine') execute function private.limit_sticker_packs();

create function private.place_sticker() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  pack_is_shared boolean;
  held integer;
  last integer;
begin
  select p.shared into pack_is_shared from public.sticker_packs p where p.id = new.pack for no key update;
  select count(*), coalesce(max(s.pos), 0) into held, last from public.stickers s where s.pack = new.pack;
  if held >= 30 then
    raise exception 'stickers_cap';
  end if;
  if new.pos = 0 then
    new.pos := last + 1;
  end if;
  -- The phone may not know yet that sharing was stopped on another device.
  if not pack_is_shared then
    new.share_key := null;
  end if;
  return new;
end $$;
create trigger place_sticker before insert on public.stickers for each row execute function private.place_sticker();

create function private.lock_sticker_pack(pack uuid, owner uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from public.sticker_packs p where p.id = pack and p.owner = lock_sticker_pack.owner for no key update;
  if not found then
    raise exception 'not allowed' using errcode = '42501';
  end if;
end $$;

create function public.reorder_stickers(p_pack uuid, p_ids uuid[]) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.lock_sticker_pack(p_pack, private.me());
  update public.stickers s set pos = sorted.pos from (
    select x.id, row_number() over (order by array_position(p_ids, x.id), x.pos, x.id) as pos
    from public.stickers x where x.pack = p_pack
  ) sorted where s.id = sorted.id and s.pos <> sorted.pos;
end $$;

-- The app removes the file itself, but it may be offline by then.
create function private.trash_sticker() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.media_trash (bucket, path, people) values ('stickers', old.media_path, '{}') on conflict do nothing;
  return null;
end $$;
create trigger trash_sticker after delete on public.stickers for each row execute function private.trash_sticker();

-- Sharing by link ----------------------------------------------------------------------------------------------------
create function public.share_sticker_pack(p_pack uuid, p_lock text, p_keys jsonb) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.lock_sticker_pack(p_pack, private.me_active());
  update public.sticker_packs p set shared = true, share_lock = p_lock where p.id = p_pack;
  -- This also clears the keys of stickers that are not in p_keys, because they belong to an old link.
  update public.stickers s set share_key = p_keys ->> s.id::text where s.pack = p_pack;
end $$;

create function private.stop_sharing_stickers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.share_lock := null;
  update public.stickers s set share_key = null where s.pack = new.id;
  return new;
end $$;
create trigger stop_sharing_stickers before update of shared on public.sticker_packs
  for each row when (old.shared and not new.shared) execute function private.stop_sharing_stickers();

create function public.sticker_pack_preview(p_pack uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('id', p.id, 'name', p.name, 'owner', p.owner, 'owner_name', o.name, 'stickers', (
    select coalesce(jsonb_agg(jsonb_build_object('id', s.id, 'media_path', s.media_path, 'animated', s.animated,
      'emoji', s.emoji, 'mime', s.mime, 'share_key', s.share_key) order by s.pos), '[]')
    from public.stickers s where s.pack = p.id
  ))
  from public.sticker_packs p left join public.profiles o on o.id = p.owner
  where private.me() is not null and p.id = p_pack and p.shared
$$;
comment on function public.sticker_pack_preview(uuid) is
  'What the share link of a pack shows. Null when the pack is not shared.';

-- Files: <owner>/<id>.bin --------------------------------------------------------------------------------------------
create function private.may_open_sticker(path text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := private.caller();
begin
  return me is not null and (starts_with(path, me || '/') or exists (
    select from public.stickers s join public.sticker_packs p on p.id = s.pack where s.media_path = path and p.shared));
end $$;
grant execute on function private.may_open_sticker(text) to authenticated;

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
  values ('stickers', 'stickers', false, 524288, '{application/octet-stream}');
create policy "stickers: owner and whoever gets a link read" on storage.objects for select to authenticated
  using (bucket_id = 'stickers' and private.may_open_sticker(name));
create policy "stickers: owner adds" on storage.objects for insert to authenticated
  with check (bucket_id = 'stickers' and name ~ ('^' || (select private.me_active()) || '/[A-Za-z0-9_-]+\.bin$'));
create policy "stickers: owner removes" on storage.objects for delete to authenticated
  using (bucket_id = 'stickers' and starts_with(name, (select private.caller()) || '/'));

-- GIF searches -------------------------------------------------------------------------------------------------------
create function public.may_search_gifs() returns boolean
language sql volatile security definer set search_path = '' as $$
  select private.allow('gifs ' || private.me(), 60, 60)
$$;
comment on function public.may_search_gifs() is
  'Counts one search of the caller. All users share the provider''s quota, so nobody may use it up alone.';

grant execute on function
  public.reorder_stickers(uuid, uuid[]), public.share_sticker_pack(uuid, text, jsonb), public.sticker_pack_preview(uuid),
  public.may_search_gifs()
  to authenticated;
