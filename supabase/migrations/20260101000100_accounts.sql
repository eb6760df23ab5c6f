-- User accounts: the profile, sign-in by SMS code, passkey or linked computer, and the two-step PIN.

-- An account is a user of the auth service whose email address is made from the phone number: p237699000000@<domain>. The
-- verified number can therefore be read from the address, and no number sent by the app has to be trusted.
create function private.account_mail(phone text) returns text
language sql stable security definer set search_path = '' as $$
  select 'p' || regexp_replace(phone, '[^0-9]', '', 'g') || '@' || lower(private.setting('account_mail_domain'))
$$;

create function private.account_phone(uid uuid) returns text
language sql stable security definer set search_path = '' as $$
  select '+' || substring(u.email from '^p([0-9]{6,15})@') from auth.users u
  where u.id = uid and split_part(u.email, '@', 2) = lower(private.setting('account_mail_domain'))
$$;
grant execute on function private.account_phone(uuid) to authenticated;

-- The auth service lets users change their own email address, which would let them take over any unused phone number.
create function private.keep_account_mail() returns trigger
language plpgsql set search_path = '' as $$
begin
  if new.email is distinct from old.email then
    raise exception 'the address of an account is fixed' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger keep_account_mail before update of email on auth.users
  for each row execute function private.keep_account_mail();

-- Profiles -----------------------------------------------------------------------------------------------------------
create table public.profiles (
  id uuid primary key references auth.users on delete cascade,
  phone text not null unique check (phone ~ '^\+[0-9]{6,15}$'),
  name text not null default '' check (char_length(name) <= 100),
  username text check (username ~ '^[a-z][a-z0-9_.]{3,29}$'),
  avatar_path text check (avatar_path like 'u/' || id || '/%'),
  about text not null default '' check (char_length(about) <= 140),
  privacy_last_seen text not null default 'everyone' check (privacy_last_seen in ('everyone', 'chats', 'nobody')),
  privacy_photo text not null default 'everyone' check (privacy_photo in ('everyone', 'chats', 'nobody')),
  privacy_about text not null default 'everyone' check (privacy_about in ('everyone', 'chats', 'nobody')),
  privacy_groups text not null default 'everyone' check (privacy_groups in ('everyone', 'chats', 'nobody')),
  hide_online boolean not null default false,
  read_receipts boolean not null default true,
  notif_sound text not null default 'default' check (notif_sound in ('default', 'chime', 'drum', 'pop', 'bell')),
  default_disappear_secs integer not null default 0 check (default_disappear_secs in (0, 86400, 604800, 7776000)),
  block_unknown boolean not null default false,
  silence_unknown boolean not null default false,
  lang text not null default 'en' check (lang ~ '^[a-z]{2}$'),
  business jsonb check (jsonb_typeof(business) = 'object' and pg_column_size(business) <= 10000),
  created_at timestamptz not null default now()
);
comment on table public.profiles is
  'One user: name, photo and privacy settings. Others see a profile only through procedures that apply these settings.';
comment on column public.profiles.lang is 'The app''s language at the last sign-in, used for notifications.';
create unique index profiles_username on public.profiles (username);

alter table public.profiles enable row level security;
revoke all on public.profiles from public, anon, authenticated;
grant select (id, phone, name), insert (id, phone, name),
  update (name, avatar_path, about, privacy_last_seen, privacy_photo, privacy_about, privacy_groups, hide_online,
    read_receipts, notif_sound, default_disappear_secs, block_unknown, business)
  on public.profiles to authenticated;
-- The app takes an empty result to mean that no name is set yet, so an ended session must raise an error instead.
create policy "read own" on public.profiles for select to authenticated using (id = (select private.me()));
create policy "make own" on public.profiles for insert to authenticated
  with check (id = (select private.me()) and phone = private.account_phone(id));
create policy "change own" on public.profiles for update to authenticated using (id = (select private.me_active()));

create function public.my_settings() returns table (
  avatar_path text, about text, privacy_last_seen text, privacy_photo text, privacy_about text, privacy_groups text,
  hide_online boolean, read_receipts boolean, notif_sound text
) language sql stable security definer set search_path = '' as $$
  select p.avatar_path, p.about, p.privacy_last_seen, p.privacy_photo, p.privacy_about, p.privacy_groups,
    p.hide_online, p.read_receipts, p.notif_sound
  from public.profiles p where p.id = private.me()
$$;

create function public.my_privacy_extra() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('defaultDisappearSecs', p.default_disappear_secs, 'blockUnknown', p.block_unknown)
  from public.profiles p where p.id = private.me()
$$;

create function public.set_silence_unknown_calls(on_ boolean) returns void
language sql volatile security definer set search_path = '' as $$
  update public.profiles p set silence_unknown = on_ where p.id = private.me()
$$;

create function public.my_username() returns text
language sql stable security definer set search_path = '' as $$
  select p.username from public.profiles p where p.id = private.me()
$$;

create function public.set_username(u text) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  wanted text := nullif(lower(ltrim(trim(u), '@')), '');
begin
  if wanted is not null and wanted !~ '^[a-z][a-z0-9_.]{3,29}$' then
    raise exception 'username_invalid';
  end if;
  -- These names could be mistaken for the service itself.
  if wanted ~ '(ruzu|^(admin|administrator|support|help|official|security|moderator|staff|team|root|system)$)'
    and not private.is_staff(me) then
    raise exception 'username_reserved';
  end if;
  update public.profiles p set username = wanted where p.id = me;
  return wanted;
exception when unique_violation then
  raise exception 'username_taken';
end $$;

-- Names have the same rule, but fewer words are refused: a group may be called "Team", and some surnames contain "ruzu".
create function private.refuse_official_name() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  fields jsonb := to_jsonb(new);
  name text;
begin
  foreach name in array array[fields ->> tg_argv[0], fields #>> '{business,name}'] loop
    -- Accents, spaces, and letters of other alphabets that look the same don't make it another name. Neither does another
    -- last letter, because "l", "1" and others look like an "i".
    name := translate(lower(regexp_replace(normalize(name, nfkd), '[\u0300-\u036f]', '', 'g')), 'аіїıνυ', 'aiiivu');
    if (name ~ '\mruzu\M' or regexp_replace(name, '[^[:alnum:]]', '', 'g') ~ 'ruzuvav'
        or tg_table_name in ('profiles', 'conversation_members')
        and trim(name) ~ '^(admin|administrator|support|help|official|moderator|staff|team|system)$')
      and auth.uid() is not null and not private.is_staff(auth.uid()) then
      raise exception 'reserved_name';
    end if;
  end loop;
  return new;
end $$;
comment on function private.refuse_official_name() is
  'Raises "reserved_name" for a name that could be mistaken for the service itself. The argument is the column.';
create trigger refuse_official_name before insert or update of name, business on public.profiles
  for each row execute function private.refuse_official_name('name');

create table private.legal_acceptances (
  user_id uuid not null references auth.users on delete cascade,
  version text not null check (char_length(version) <= 20),
  accepted_at timestamptz not null default now(),
  primary key (user_id, version)
);
comment on table private.legal_acceptances is
  'Which version of the legal documents each user accepted, and when they first did.';

create function public.accept_legal(ver text) returns void
language sql volatile security definer set search_path = '' as $$
  insert into private.legal_acceptances (user_id, version) values (private.me(), ver) on conflict do nothing
$$;

create function public.app_min_version() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('min', private.setting('app_min'), 'latest', private.setting('app_latest'),
    'url', private.setting('app_url'))
$$;

-- Blocks, contacts and privacy: rules that all areas use -------------------------------------------------------------
create table private.blocks (
  blocker uuid not null references auth.users on delete cascade,
  blocked uuid not null references auth.users on delete cascade,
  created_at timestamptz not null default now(),
  primary key (blocker, blocked)
);
comment on table private.blocks is 'Who blocked whom. Blocked users are not told.';
create index blocks_blocked on private.blocks (blocked);

create function private.blocked(a uuid, b uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.blocks x where x.blocker = a and x.blocked = b)
      or exists (select from private.blocks x where x.blocker = b and x.blocked = a)
$$;
comment on function private.blocked(uuid, uuid) is 'Whether either of the two blocked the other.';

create table private.known_contacts (
  user_id uuid not null references auth.users on delete cascade,
  contact uuid not null references auth.users on delete cascade,
  primary key (user_id, contact)
);
comment on table private.known_contacts is 'The address book contacts of users who block new chats from strangers.';
create index known_contacts_contact on private.known_contacts (contact);

create function private.takes_chat_from(person uuid, writer uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return private.shares_chat(writer, person) or private.code_of_customer(writer, person) is null and (
    not exists (select from public.profiles p where p.id = person and p.block_unknown)
    or exists (select from private.known_contacts k where k.user_id = person and k.contact = writer));
end $$;
comment on function private.takes_chat_from(uuid, uuid) is
  'Whether `person` accepts a new chat from `writer`. Users who block strangers may refuse, and a seller would learn the name '
  'of a customer whom they know only by a code. Raise "unknown_blocked" in that case.';

create function private.may_see(viewer uuid, owner uuid, what text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  theirs text;
  mine text := 'everyone';
begin
  if viewer = owner then
    return true;
  end if;
  select case what
      when 'photo' then p.privacy_photo
      when 'about' then p.privacy_about
      when 'last_seen' then p.privacy_last_seen
      when 'groups' then p.privacy_groups
    end into theirs
    from public.profiles p where p.id = owner;
  -- A user who hides their last-seen time cannot see that of others either.
  if what = 'last_seen' then
    select p.privacy_last_seen into mine from public.profiles p where p.id = viewer;
  end if;
  if theirs is null or mine is null or 'nobody' in (theirs, mine)
    or exists (select from private.blocks b where b.blocker = owner and b.blocked = viewer) then
    return false;
  end if;
  return (theirs = 'everyone' or private.shares_chat(viewer, owner)) and (mine = 'everyone' or private.shares_chat(owner, viewer));
end $$;
comment on function private.may_see(uuid, uuid, text) is
  'Whether `owner` lets `viewer` see their photo, about or last_seen, or for groups: whether `viewer` may add them to one.';

create function private.may_add(adder uuid, person uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not private.blocked(adder, person) and private.may_see(adder, person, 'groups')
    and private.code_of_customer(adder, person) is null;
end $$;
comment on function private.may_add(uuid, uuid) is 'Whether `adder` may put `person` into a group.';

create function private.has_ordered(buyer uuid, seller uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.orders o where o.buyer = has_ordered.buyer and o.seller = has_ordered.seller);
end $$;

-- A user's phone number stays hidden until they write in a common chat, except for people who met through People nearby.
-- Chats with a shop are different: the seller gets the customer's number with the first order.
create function private.knows_phone(viewer uuid, owner uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return viewer = owner or exists (
    select from public.conversation_members o
    join public.conversation_members v on v.conversation_id = o.conversation_id
    join public.conversations c on c.id = o.conversation_id
    where o.user_id = knows_phone.owner and o.spoke and v.user_id = viewer and c.kind <> 'business' and not c.hides_numbers
  ) or exists (
    select from public.conversations c
    where c.pair = array[knows_phone.owner, viewer] and c.kind = 'business' and private.has_ordered(knows_phone.owner, viewer)
  );
end $$;

-- SMS codes, only for the edge function that sends them --------------------------------------------------------------
create table private.sms_codes (
  id bigint generated always as identity primary key,
  phone text not null,
  ticket text not null,
  digest text,
  address text,
  sent_at timestamptz not null default now(),
  tries integer not null default 0
);
comment on table private.sms_codes is 'The sign-in codes of the last hour, as keyed hashes.';
comment on column private.sms_codes.ticket is
  'A random text of the app that asked for the code. Only this app can use it, so the wrong attempts of strangers don''t lock '
  'the owner of a number out.';
create index sms_codes_phone on private.sms_codes (phone, sent_at);
create index sms_codes_address on private.sms_codes (address, sent_at);
create index sms_codes_sent on private.sms_codes (sent_at);

insert into private.settings values ('sms_a_day', '10000');

-- Cameroon and its neighbours. An SMS to other countries can cost many times more.
create function private.is_near(phone text) returns boolean
language sql immutable set search_path = '' as $$ select phone ~ '^\+2(3[4-7]|4[0-2])' $$;

create function public.sms_code_begin(phone text, ticket text, digest text, address text) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  near boolean := private.is_near(phone);
  -- A mobile network puts thousands of phones behind one address.
  most_here integer := case when near then 1000 else 20 end;
  most integer := private.setting('sms_a_day')::integer;
  sent record;
begin
  -- An IPv6 customer has a whole network of addresses.
  if address like '%:%' then
    address := network(set_masklen(address::inet, 64))::text;
  end if;
  -- Otherwise concurrent requests could exceed the limits.
  perform pg_advisory_xact_lock(hashtextextended('sms codes', 0));
  select count(*) as total, count(*) filter (where c.address is not distinct from sms_code_begin.address) as from_here,
      bool_or(c.ticket = sms_code_begin.ticket and c.sent_at > now() - interval '1 minute') as just_now,
      bool_or(c.ticket = sms_code_begin.ticket and c.sent_at > now() - interval '15 minutes' and c.tries >= 5) as locked
    into sent from private.sms_codes c where c.phone = sms_code_begin.phone and c.sent_at > now() - interval '1 hour';
  -- Five codes an hour for each address, and fewer the more the number gets. So a stranger who wants to use up the owner's
  -- codes needs two dozen addresses.
  if sent.locked or sent.total >= 10 * (5 - sent.from_here) then
    return 'many';
  end if;
  if sent.just_now then
    return 'wait';
  end if;
  if most_here <= (
    select count(*) from private.sms_codes c
    where c.address = sms_code_begin.address and c.sent_at > now() - interval '1 hour' and private.is_near(c.phone) = near
  ) then
    return 'busy';
  end if;
  -- Codes for far countries can't use up those of everybody else.
  if not near and not private.allow('sms far', most / 10, 86400) or not private.allow('sms', most, 86400) then
    return 'full';
  end if;
  insert into private.sms_codes (phone, ticket, digest, address)
  values (sms_code_begin.phone, sms_code_begin.ticket, sms_code_begin.digest, sms_code_begin.address);
  return 'send';
end $$;
comment on function public.sms_code_begin(text, text, text, text) is
  'Stores a new code for a number. Returns send, wait (the app''s last code is less than a minute old), many (too many codes '
  'for this number), busy (too many from this address) or full (the limit of the day is reached).';

-- Returns the state of a code. The code stays valid until sms_code_forget is called, so it is not lost when creating the
-- session fails.
create function public.sms_code_check(phone text, ticket text, digest text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  last private.sms_codes;
begin
  select c.* into last from private.sms_codes c
    where c.phone = sms_code_check.phone and c.ticket = sms_code_check.ticket and c.sent_at > now() - interval '15 minutes'
    order by c.id desc limit 1 for update;
  if last.tries >= 5 then
    return '{"state": "locked"}';
  end if;
  if last.digest is null or last.sent_at < now() - interval '10 minutes' then
    return '{"state": "wrong"}';
  end if;
  if last.digest <> digest then
    -- Somebody may guess with ever new tickets. After 20 wrong attempts in a day, each code of the number has only one.
    update private.sms_codes c
      set tries = c.tries + case when private.allow('wrong codes ' || c.phone, 20, 86400) then 1 else 5 end
      where c.id = last.id returning c.* into last;
    return jsonb_build_object('state', case when last.tries >= 5 then 'locked' else 'wrong' end);
  end if;
  if exists (select from private.suspensions s where s.phone = sms_code_check.phone) then
    return '{"state": "banned"}';
  end if;
  return jsonb_build_object('state', 'right', 'email', private.account_mail(phone),
    'known', exists (select from auth.users u where lower(u.email) = private.account_mail(sms_code_check.phone)));
end $$;

create function public.sms_code_unsent(phone text, ticket text, digest text) returns void
language sql volatile security definer set search_path = '' as $$
  delete from private.sms_codes c
    where c.phone = sms_code_unsent.phone and c.ticket = sms_code_unsent.ticket and c.digest = sms_code_unsent.digest;
  update private.hits h set count = h.count - 1
    where h.what = 'sms' or h.what = 'sms far' and not private.is_near(phone)
$$;

create table private.sms_sign_ins (
  day date primary key,
  count integer not null
);
comment on table private.sms_sign_ins is 'The number of sign-ins by SMS code per day, in Cameroon''s time zone.';

create function public.sms_code_forget(phone text, ticket text) returns void
language sql volatile security definer set search_path = '' as $$
  update private.sms_codes c set digest = null where c.phone = sms_code_forget.phone and c.ticket = sms_code_forget.ticket;
  insert into private.sms_sign_ins as s (day, count) values (now() at time zone 'Africa/Douala', 1)
    on conflict (day) do update set count = s.count + 1
$$;
comment on function public.sms_code_forget(text, text) is 'Called after the code has led to a successful sign-in.';

-- Passkeys -----------------------------------------------------------------------------------------------------------
create table public.passkeys (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  pub text not null,
  device text not null default '' check (char_length(device) <= 80),
  created_at timestamptz not null default now(),
  last_used_at timestamptz
);
comment on table public.passkeys is 'Public keys with which a phone signs in without a code.';
create index passkeys_user on public.passkeys (user_id);

alter table public.passkeys enable row level security;
revoke all on public.passkeys from public, anon, authenticated;
grant select (id, user_id, device, created_at, last_used_at), delete on public.passkeys to authenticated;
create policy "read own" on public.passkeys for select to authenticated using (user_id = (select private.me()));
create policy "remove own" on public.passkeys for delete to authenticated using (user_id = (select private.me()));

-- Base64 of an uncompressed elliptic curve point: 65 bytes that begin with 0x04.
create function private.is_public_key(pub text) returns boolean
language sql immutable set search_path = '' as $$ select pub ~ '^B[A-P][A-Za-z0-9+/]{85}=$' $$;

create function public.passkey_register(pub text, device text) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  made uuid;
begin
  if not private.is_public_key(pub) then
    raise exception 'bad key';
  end if;
  perform from public.profiles p where p.id = me for update;
  if (select count(*) from public.passkeys k where k.user_id = me) >= 5 then
    raise exception 'passkey_limit';
  end if;
  insert into public.passkeys (user_id, pub, device) values (me, passkey_register.pub, left(coalesce(passkey_register.device, ''), 80))
  returning id into made;
  return made;
end $$;

create table private.passkey_nonces (
  nonce text primary key,
  phone text not null,
  created_at timestamptz not null default now()
);
comment on table private.passkey_nonces is
  'Challenges that passkeys have to sign. Each is valid once, for its phone number and for five minutes.';
create index passkey_nonces_created on private.passkey_nonces (created_at);

create function public.passkey_begin(phone text, nonce text, address text) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  if address is not null and not private.allow('passkey from ' || address, 1000, 600) then
    return false;
  end if;
  -- Numbers without a passkey get a nonce too, so that nobody can find out who has one. It is just not stored.
  insert into private.passkey_nonces (nonce, phone)
  select passkey_begin.nonce, p.phone from public.profiles p
  where p.phone = passkey_begin.phone and exists (select from public.passkeys k where k.user_id = p.id);
  return true;
end $$;

create function public.passkey_claim(phone text, pub_id uuid, nonce text)
returns table (pub text, email text, banned boolean)
language plpgsql volatile security definer set search_path = '' as $$
begin
  delete from private.passkey_nonces n
    where n.nonce = passkey_claim.nonce and n.phone = passkey_claim.phone and n.created_at > now() - interval '5 minutes';
  if found then
    return query select k.pub, private.account_mail(p.phone), private.suspended(p.id)
      from public.profiles p join public.passkeys k on k.user_id = p.id
      where p.phone = passkey_claim.phone and k.id = pub_id;
  end if;
end $$;

create function public.passkey_used(pub_id uuid) returns void
language sql volatile security definer set search_path = '' as $$
  update public.passkeys k set last_used_at = now() where k.id = pub_id
$$;

-- The sign-in log ----------------------------------------------------------------------------------------------------
create table public.sign_ins (
  id bigint generated always as identity primary key,
  user_id uuid not null references auth.users on delete cascade,
  device text not null default '' check (char_length(device) <= 80),
  how text not null check (how in ('sign_in', 'transfer', 'computer')),
  created_at timestamptz not null default now()
);
comment on table public.sign_ins is 'The latest sign-ins of each account, so that its owner can notice unknown ones.';
create index sign_ins_user on public.sign_ins (user_id, created_at desc);

alter table public.sign_ins enable row level security;
revoke all on public.sign_ins from public, anon, authenticated;
grant select on public.sign_ins to authenticated;
create policy "read own" on public.sign_ins for select to authenticated using (user_id = (select private.me()));

create function public.note_sign_in(device text, how text, my_token text, lang text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
begin
  insert into public.sign_ins (user_id, device, how) values (me, left(coalesce(note_sign_in.device, ''), 80), note_sign_in.how);
  delete from public.sign_ins s where s.user_id = me and s.id <= (
    select old.id from public.sign_ins old where old.user_id = me order by old.created_at desc, old.id desc offset 50 limit 1
  );
  if note_sign_in.lang ~ '^[a-z]{2}$' then
    update public.profiles p set lang = note_sign_in.lang where p.id = me and p.lang <> note_sign_in.lang;
  end if;
  perform private.push_sign_in(me, left(note_sign_in.device, 80), my_token);
end $$;

-- Linked computers ---------------------------------------------------------------------------------------------------
create table public.linked_devices (
  id uuid primary key,
  user_id uuid not null references auth.users on delete cascade,
  name text not null default '' check (char_length(name) <= 80),
  created_at timestamptz not null default now(),
  last_seen timestamptz not null default now(),
  session_id uuid unique references auth.sessions on delete cascade
);
comment on table public.linked_devices is
  'Computers that were signed in by a phone. Deleting a row ends the computer''s session.';
create index linked_devices_user on public.linked_devices (user_id);

alter table public.linked_devices enable row level security;
revoke all on public.linked_devices from public, anon, authenticated;
grant select (id, user_id, name, created_at, last_seen), delete on public.linked_devices to authenticated;
create policy "read own" on public.linked_devices for select to authenticated using (user_id = (select private.me()));
create policy "log out own" on public.linked_devices for delete to authenticated using (user_id = (select private.me()));

create table private.link_requests (
  code text primary key,
  pub text not null,
  device_name text not null,
  created_at timestamptz not null default now(),
  approver uuid references auth.users on delete cascade,
  sealed text,
  dev uuid references public.linked_devices on delete cascade,
  collected boolean not null default false
);
comment on table private.link_requests is
  'Computers that wait for approval by a phone. The phone''s response is encrypted for the computer''s key, and deleted '
  'with the row once the computer has bound its session.';
create index link_requests_created on private.link_requests (created_at);
create index link_requests_dev on private.link_requests (dev);
create index link_requests_approver on private.link_requests (approver);

create function private.end_linked_session() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from auth.sessions s where s.id = old.session_id;
  return null;
end $$;
create trigger end_linked_session after delete on public.linked_devices
  for each row when (old.session_id is not null) execute function private.end_linked_session();

create function public.link_start(code text, pub text, device_name text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  address text := private.caller_address();
begin
  if code !~ '^[A-Za-z0-9]{24,64}$' or not private.is_public_key(pub) then
    raise exception 'bad link request';
  end if;
  -- Callers are not signed in. The second limit applies when the IP address is unknown or an attack comes from many addresses.
  if (address is not null and not private.allow('link from ' || address, 300, 600)) or not private.allow('links', 2000, 600) then
    raise exception 'too many link requests' using errcode = 'PT429';
  end if;
  insert into private.link_requests (code, pub, device_name)
  values (link_start.code, link_start.pub, left(coalesce(link_start.device_name, ''), 80));
end $$;

-- The code is shown for four and a half minutes. The response stays available twice as long, so that the computer can retry
-- after a lost one.
create function public.link_collect(code text) returns text
language sql volatile security definer set search_path = '' as $$
  update private.link_requests r set collected = true
  where r.code = link_collect.code and r.sealed is not null and r.created_at > now() - interval '10 minutes'
  returning r.sealed
$$;

create function private.link_is_fresh(r private.link_requests, uid uuid) returns boolean
language sql stable set search_path = '' as $$
  select r.created_at > now() - interval '5 minutes' and not r.collected and (r.approver is null or r.approver = uid)
    and not private.suspended(uid)
$$;

create function public.link_info(code text) returns table (pub text, device_name text, fresh boolean)
language sql stable security definer set search_path = '' as $$
  select r.pub, r.device_name, private.link_is_fresh(r, private.me()) from private.link_requests r where r.code = link_info.code
$$;

create function public.link_approve(code text, sealed text, dev uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  request private.link_requests;
begin
  select r.* into request from private.link_requests r where r.code = link_approve.code for update;
  if request.code is null or not private.link_is_fresh(request, me) then
    raise exception 'link expired';
  end if;
  if sealed is null or length(sealed) not between 1 and 200000 then
    raise exception 'bad link answer';
  end if;
  if request.dev is distinct from link_approve.dev then
    insert into public.linked_devices (id, user_id, name) values (link_approve.dev, me, request.device_name);
  end if;
  update private.link_requests r set approver = me, sealed = link_approve.sealed, dev = link_approve.dev where r.code = request.code;
  delete from public.linked_devices d where d.id = request.dev and d.id <> link_approve.dev;
end $$;

create function private.session_id() returns uuid
language sql stable set search_path = '' as $$ select (auth.jwt() ->> 'session_id')::uuid $$;

create function public.linked_bind(dev uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  update public.linked_devices d set session_id = private.session_id(), last_seen = now()
  where d.id = linked_bind.dev and d.user_id = private.me()
    and (d.session_id is null or d.session_id = private.session_id());
  if not found then
    raise exception 'not linked';
  end if;
  delete from private.link_requests r where r.dev = linked_bind.dev;
end $$;

create function public.linked_unbound() returns integer
language sql stable security definer set search_path = '' as $$
  select count(*)::integer from auth.sessions s
  where s.user_id = private.me() and s.id is distinct from private.session_id()
    and not exists (select from public.linked_devices d where d.session_id = s.id)
$$;

create function public.linked_alive(dev uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  update public.linked_devices d set last_seen = now()
  where d.id = linked_alive.dev and d.user_id = private.me() and d.session_id = private.session_id();
  return found;
end $$;

-- The two-step PIN ---------------------------------------------------------------------------------------------------
create table private.pins (
  user_id uuid primary key references auth.users on delete cascade,
  hash text not null,
  tries integer not null default 0,
  locked_until timestamptz
);
comment on table private.pins is
  'The six-digit PIN of an account as a salted hash. Five failed attempts lock it for an hour.';

create function public.has_pin() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.pins p where p.user_id = private.me())
$$;

create function public.check_pin(pin text) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  mine private.pins;
begin
  perform private.must_last();
  -- The row lock makes concurrent attempts count one after the other.
  select p.* into mine from private.pins p where p.user_id = private.me() for update;
  if mine.user_id is null then
    return 'none';
  end if;
  if mine.locked_until > now() then
    return 'locked';
  end if;
  if extensions.crypt(pin, mine.hash) = mine.hash then
    update private.pins p set tries = 0, locked_until = null where p.user_id = mine.user_id;
    return 'ok';
  end if;
  update private.pins p set
    tries = case when mine.tries >= 4 then 0 else mine.tries + 1 end,
    locked_until = case when mine.tries >= 4 then now() + interval '1 hour' end
  where p.user_id = mine.user_id;
  return case when mine.tries >= 4 then 'locked' else 'wrong' end;
end $$;

create function public.set_pin(pin text, old_pin text default null) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  proof text := public.check_pin(coalesce(old_pin, ''));
begin
  if proof not in ('ok', 'none') then
    return private.refuse(403, 'P0001', case proof when 'locked' then 'pin_locked' else 'pin_wrong' end);
  end if;
  if pin is null then
    delete from private.pins p where p.user_id = me;
  elsif pin !~ '^[0-9]{6}$' then
    raise exception 'pin_invalid';
  else
    -- Cost 6 takes 5 ms. A higher cost would slow down everybody on a small server, and could not protect six digits either.
    insert into private.pins (user_id, hash) values (me, extensions.crypt(set_pin.pin, extensions.gen_salt('bf', 6)))
    on conflict (user_id) do update set hash = excluded.hash;
  end if;
  return 'null';
end $$;

-- Grants -------------------------------------------------------------------------------------------------------------
grant execute on function
  public.my_settings(), public.my_privacy_extra(), public.set_silence_unknown_calls(boolean), public.my_username(),
  public.set_username(text), public.accept_legal(text), public.passkey_register(text, text),
  public.note_sign_in(text, text, text, text), public.link_info(text), public.link_approve(text, text, uuid),
  public.linked_bind(uuid), public.linked_unbound(), public.linked_alive(uuid), public.has_pin(), public.check_pin(text),
  public.set_pin(text, text)
  to authenticated;
grant execute on function public.app_min_version(), public.link_start(text, text, text), public.link_collect(text)
  to anon, authenticated;
grant execute on function
  public.sms_code_begin(text, text, text, text), public.sms_code_check(text, text, text),
  public.sms_code_unsent(text, text, text), public.sms_code_forget(text, text),
  public.passkey_begin(text, text, text), public.passkey_claim(text, uuid, text), public.passkey_used(uuid)
  to service_role;

select cron.schedule('sweep-sign-in', '*/10 * * * *', $$
  delete from private.sms_codes where sent_at < now() - interval '1 hour';
  delete from private.passkey_nonces where created_at < now() - interval '5 minutes';
  delete from private.link_requests where created_at < now() - interval '10 minutes'
$$);
