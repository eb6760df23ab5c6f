-- End-to-end encryption: public keys, and backups that only their owner can open.

create table private.e2e_keys (
  kid text primary key,
  user_id uuid not null,
  pub text not null,
  published_at timestamptz not null default now()
);
comment on table private.e2e_keys is
  'Every public key that a user ever had; the one published last is current. Private keys never leave the users'' phones.';
comment on column private.e2e_keys.user_id is
  'No foreign key: after an account is deleted, others still need the key to open its messages.';
create index e2e_keys_user on private.e2e_keys (user_id, published_at desc);

-- Key agreement fails with a point that is not on the curve, so one such key would keep everybody from writing in that
-- member's chats.
create function private.is_on_curve(point bytea) returns boolean
language plpgsql immutable set search_path = '' as $$
declare
  p constant numeric := 115792089210356248762697446949407573530086143415290314195533631308867097853951;
  b constant numeric := 41058363725152142129326129780047268409114441015993725554835256314039467401291;
  x numeric := 0;
  y numeric := 0;
begin
  for i in 1..32 loop
    x := x * 256 + get_byte(point, i);
    y := y * 256 + get_byte(point, i + 32);
  end loop;
  return x < p and y < p and mod(y * y - x * x * x + 3 * x - b, p) = 0;
end $$;

create function private.check_key(key_id text, public_key text) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if private.is_public_key(public_key) is not true
    or key_id is distinct from left(encode(sha256(decode(public_key, 'base64')), 'hex'), 16)
    or not private.is_on_curve(decode(public_key, 'base64')) then
    raise exception 'bad key';
  end if;
end $$;

create function public.publish_e2e_key(key_id text, public_key text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
begin
  perform private.check_key(key_id, public_key);
  insert into private.e2e_keys as k (kid, user_id, pub) values (key_id, me, public_key)
  on conflict (kid) do update set published_at = now() where k.user_id = me;
  if not found then
    raise exception 'the key belongs to another account' using errcode = '42501';
  end if;
end $$;

-- Key lists are returned as one JSON value: REST cuts a list of rows at 1,000, and members who are missing could not read
-- the messages.
create function private.current_keys(users uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('user_id', u.id, 'kid', coalesce(k.kid, ''), 'pub', coalesce(k.pub, ''))), '[]')
  from (select distinct id from unnest(users) id) u
  left join lateral (
    select e.kid, e.pub from private.e2e_keys e where e.user_id = u.id order by e.published_at desc limit 1
  ) k on true
$$;

create function public.e2e_member_keys(conv uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  if not private.is_member(conv, private.me()) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  return private.current_keys(array(select m.user_id from public.conversation_members m where m.conversation_id = conv));
end $$;

create function public.e2e_current_keys(users uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(k), '[]') from jsonb_array_elements(private.current_keys(private.at_most(5000, users))) k
  where private.me() is not null and k ->> 'kid' <> ''
$$;

create function public.e2e_keys_by_kid(kids text[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('user_id', k.user_id, 'kid', k.kid, 'pub', k.pub)), '[]')
  from private.e2e_keys k where private.me() is not null and k.kid = any (kids)
$$;

create table private.market_support_keys (
  kid text primary key,
  pub text not null,
  since timestamptz not null default now()
);
comment on table private.market_support_keys is
  'Public keys of the team''s marketplace support; the newest is current. Chats with shops are encrypted for it too.';

create function public.market_support_key() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('kid', k.kid, 'pub', k.pub) from private.market_support_keys k
  where private.me() is not null order by k.since desc limit 1
$$;

-- Backups ------------------------------------------------------------------------------------------------------------
create table public.key_backups (
  user_id uuid not null default auth.uid() references auth.users on delete cascade,
  kind text not null check (kind in ('code', 'transfer')),
  blob jsonb not null check (pg_column_size(blob) <= 1000000),
  updated_at timestamptz not null default now(),
  primary key (user_id, kind)
);
comment on table public.key_backups is 'Key rings, encrypted with a code that only the user knows.';
alter table public.key_backups enable row level security;
revoke all on public.key_backups from public, anon, authenticated;
grant select, insert, update, delete on public.key_backups to authenticated;
create policy "own" on public.key_backups to authenticated using (user_id = (select private.me()));

create table public.backup_meta (
  user_id uuid primary key default auth.uid() references auth.users on delete cascade,
  size bigint not null check (size >= 0),
  made_at timestamptz not null,
  chats integer not null check (chats >= 0)
);
comment on table public.backup_meta is 'Describes the chat backup in the bucket "backups".';
alter table public.backup_meta enable row level security;
revoke all on public.backup_meta from public, anon, authenticated;
grant select, insert, update, delete on public.backup_meta to authenticated;
create policy "own" on public.backup_meta to authenticated using (user_id = (select private.me()));

insert into storage.buckets (id, name, public, file_size_limit) values ('backups', 'backups', false, 52428800);
create policy "backups: own" on storage.objects to authenticated
  using (bucket_id = 'backups' and name = (select private.caller()) || '/backup.bin');

grant execute on function
  public.publish_e2e_key(text, text), public.e2e_member_keys(uuid), public.e2e_current_keys(uuid[]),
  public.e2e_keys_by_kid(text[]), public.market_support_key()
  to authenticated;
