-- People nearby, who see each other for an hour, and rewards for inviting others.

-- People nearby ------------------------------------------------------------------------------------------------------
create table private.nearby (
  user_id uuid primary key references auth.users on delete cascade,
  visible_until timestamptz,
  place point
);
comment on table private.nearby is 'Users who turned on People nearby, with their position while they are visible.';
comment on column private.nearby.place is
  'Longitude and latitude of the centre of an area of about a kilometre. The phone only sends the area, not its exact '
  'position.';
create index nearby_place on private.nearby using gist (place);

create table private.nearby_hidden (
  hider uuid not null references auth.users on delete cascade,
  hidden uuid not null references auth.users on delete cascade,
  primary key (hider, hidden)
);
comment on table private.nearby_hidden is 'Pairs of users who do not see each other nearby, because one of them chose so.';
create index nearby_hidden_hidden on private.nearby_hidden (hidden);

create table private.nearby_bands (
  -- References auth.users and not private.nearby: turning the feature off and on again must not delete the distances that a
  -- viewer has seen.
  viewer uuid not null references auth.users on delete cascade,
  person uuid not null references private.nearby on delete cascade,
  km integer,
  primary key (viewer, person)
);
comment on table private.nearby_bands is
  'The first distance that a viewer saw for somebody, kept until that person is no longer visible. A viewer who moves and '
  'asks again learns nothing new, so nobody can be located this way. Null for somebody just out of reach.';
create index nearby_bands_person on private.nearby_bands (person);

create table private.nearby_seen (
  viewer uuid not null references auth.users on delete cascade,
  person uuid not null references auth.users on delete cascade,
  primary key (viewer, person)
);
comment on table private.nearby_seen is
  'Who was shown to whom. A chat that a viewer opens with somebody later on shows no phone numbers.';
create index nearby_seen_person on private.nearby_seen (person);

create function private.met_nearby(viewer uuid, person uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.nearby_seen s where s.viewer = met_nearby.viewer and s.person = met_nearby.person)
$$;

create function private.area_middle(cell text) returns point
language plpgsql immutable set search_path = '' as $$
declare
  bits integer := 0;
  x integer := 0;
  y integer := 0;
begin
  if cell !~ '^[0-9b-hjkmnp-z]{6}$' then
    raise exception 'no such area';
  end if;
  for place in 1..6 loop
    bits := bits * 32 + strpos('0123456789bcdefghjkmnpqrstuvwxyz', substr(cell, place, 1)) - 1;
  end loop;
  -- A geohash halves the longitude and the latitude in turn, fifteen times each.
  for step in 0..14 loop
    x := x * 2 + (bits >> (29 - 2 * step) & 1);
    y := y * 2 + (bits >> (28 - 2 * step) & 1);
  end loop;
  return point((x + 0.5) * 360 / 32768 - 180, (y + 0.5) * 180 / 32768 - 90);
end $$;

create function private.km_between(a point, b point) returns double precision
language sql immutable set search_path = '' as $$
  select 111.2 * sqrt((a[1] - b[1]) ^ 2 + ((a[0] - b[0]) * cos(radians((a[1] + b[1]) / 2))) ^ 2)
$$;

create function public.nearby_status() returns table (enabled boolean, visible_until timestamptz)
language sql stable security definer set search_path = '' as $$
  select true, n.visible_until from private.nearby n where n.user_id = private.me()
$$;

create function public.nearby_enable(adult boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
begin
  if adult is not true then
    raise exception 'nearby_adult_required';
  elsif not exists (select from public.profiles p where p.id = me and p.created_at < now() - interval '1 day') then
    raise exception 'nearby_new_account';
  end if;
  insert into private.nearby (user_id) values (me) on conflict do nothing;
end $$;

create function public.nearby_disable() returns void
language sql volatile security definer set search_path = '' as $$
  delete from private.nearby n where n.user_id = private.me()
$$;

create function public.nearby_off() returns void
language sql volatile security definer set search_path = '' as $$
  update private.nearby n set visible_until = null, place = null where n.user_id = private.me();
  delete from private.nearby_bands b where b.person = private.me()
$$;

-- Returns the caller's row, or raises an error if they may neither search nor move.
create function private.visible_me() returns private.nearby
language plpgsql stable security definer set search_path = '' as $$
declare
  mine private.nearby;
begin
  select n.* into mine from private.nearby n where n.user_id = private.me_active();
  if mine.user_id is null then
    raise exception 'nearby_disabled';
  elsif mine.visible_until > now() then
    return mine;
  end if;
  raise exception 'nearby_not_visible';
end $$;

create function private.limit_nearby(what text, most integer) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not private.allow('nearby ' || what || ' ' || private.me(), most, 3600) then
    raise exception 'nearby_rate_limited';
  end if;
end $$;

create function public.nearby_set(cell text) returns timestamptz
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  until timestamptz := now() + interval '1 hour';
begin
  perform private.limit_nearby('place', 20);
  update private.nearby n set visible_until = until, place = private.area_middle(cell) where n.user_id = me;
  if not found then
    raise exception 'nearby_disabled';
  end if;
  delete from private.nearby_bands b where b.person = me;
  return until;
end $$;

create function public.nearby_move(cell text) returns timestamptz
language plpgsql volatile security definer set search_path = '' as $$
declare
  mine private.nearby := private.visible_me();
begin
  perform private.limit_nearby('place', 20);
  update private.nearby n set place = private.area_middle(cell) where n.user_id = mine.user_id and n.place is not null;
  return mine.visible_until;
end $$;

create function public.nearby_hide(target uuid) returns void
language sql volatile security definer set search_path = '' as $$
  insert into private.nearby_hidden (hider, hidden) select private.me(), p.id from public.profiles p where p.id = target
    on conflict do nothing
$$;

create function public.nearby_list() returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  mine private.nearby := private.visible_me();
  -- Twice the distance at which people are shown: somebody who comes closer step by step must not find out where that limit is.
  reach point := point(0.1 / greatest(cos(radians(mine.place[1])), 0.1), 0.1);
begin
  perform private.limit_nearby('list', 60);
  insert into private.nearby_bands (viewer, person, km)
    select mine.user_id, n.user_id, case when far.km < 1 then 1 when far.km < 2 then 2 when far.km < 5 then 5 end
    from private.nearby n cross join lateral (select private.km_between(mine.place, n.place) as km) far
    where n.place <@ box(mine.place - reach, mine.place + reach) and n.visible_until > now() and n.user_id <> mine.user_id
    on conflict do nothing;
  insert into private.nearby_seen (viewer, person)
    select b.viewer, b.person from private.nearby_bands b where b.viewer = mine.user_id and b.km is not null
    on conflict do nothing;
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', p.id, 'name', split_part(trim(p.name), ' ', 1),
      'avatar_path', case when private.may_see(mine.user_id, p.id, 'photo') then p.avatar_path end,
      'band', case b.km when 1 then '< 1 km' when 2 then '1-2 km' else '2-5 km' end) order by b.km, p.id), '[]')
    from private.nearby_bands b
    join private.nearby n on n.user_id = b.person and n.visible_until > now()
    join public.profiles p on p.id = b.person
    where b.viewer = mine.user_id and b.km is not null
      and not private.blocked(mine.user_id, p.id) and not private.suspended(p.id)
      and not exists (select from private.nearby_hidden h
        where (h.hider, h.hidden) in ((mine.user_id, p.id), (p.id, mine.user_id)))
  );
end $$;

-- Referrals ----------------------------------------------------------------------------------------------------------
-- One order can count for two inviters. The reward must stay below half of the lowest fee, or fake orders would pay off.
insert into private.settings values
  ('referral_threshold', '200000'),
  ('referral_reward', '1000'),
  ('referral_month_cap', '20000'),
  ('referral_days', '7');

create table private.referral_codes (
  user_id uuid primary key references auth.users on delete cascade,
  code text not null unique default private.random_code(8)
);

create table private.referrals (
  invitee uuid primary key references auth.users on delete cascade,
  inviter uuid references auth.users on delete set null,
  created_at timestamptz not null default now()
);
comment on table private.referrals is 'Who used whose invite code.';
create index referrals_inviter on private.referrals (inviter);

create table private.referral_orders (
  order_id uuid not null references public.orders on delete cascade,
  inviter uuid not null references auth.users on delete cascade,
  amount integer not null,
  test boolean not null,
  primary key (order_id, inviter)
);
comment on table private.referral_orders is 'Orders of invited users that were counted for their inviter, each only once.';
create index referral_orders_inviter on private.referral_orders (inviter, test);

create table private.referral_rewards (
  id uuid primary key default gen_random_uuid(),
  inviter uuid references auth.users on delete set null,
  amount integer not null,
  threshold integer not null,
  test boolean not null,
  status text not null default 'payable' check (status in ('payable', 'paid', 'void')),
  note text not null default '',
  created_at timestamptz not null default clock_timestamp(),
  paid_at timestamptz
);
comment on table private.referral_rewards is 'Rewards that inviters earned. The team sends the money by hand.';
comment on column private.referral_rewards.threshold is 'The value of orders that this reward used up.';
create index referral_rewards_inviter on private.referral_rewards (inviter, test);
create index referral_rewards_status on private.referral_rewards (status, created_at);

create function private.referral_value(person uuid, is_test boolean) returns bigint
language sql stable security definer set search_path = '' as $$
  select coalesce((select sum(o.amount) from private.referral_orders o where o.inviter = person and o.test = is_test), 0)
    - coalesce((select sum(r.threshold) from private.referral_rewards r where r.inviter = person and r.test = is_test), 0)
$$;
comment on function private.referral_value(uuid, boolean) is
  'The value of orders that were counted for an inviter and have not led to a reward yet.';

create function private.settle_referrals(person uuid default null) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  threshold integer := private.setting('referral_threshold');
  reward integer := private.setting('referral_reward');
  month_cap integer := private.setting('referral_month_cap');
  who uuid;
  is_test boolean;
  added integer;
  made integer := 0;
begin
  -- Setting either value to 0 switches referrals off.
  if least(threshold, reward) < 1 then
    return 0;
  end if;
  for who in select c.user_id from private.referral_codes c
    where exists (select from private.referrals r where r.inviter = c.user_id) and c.user_id = coalesce(person, c.user_id)
    -- The lock serializes concurrent runs, so that the same orders are rewarded only once.
    order by c.user_id for update
  loop
    insert into private.referral_orders (order_id, inviter, amount, test)
      select distinct o.id, who, p.amount, p.test
      from private.referrals r
      join public.orders o on (o.buyer = r.invitee or o.seller = r.invitee) and o.created_at > r.created_at
      join public.payments p on p.order_id = o.id and p.status = 'completed'
      left join public.escrows e on e.payment_id = p.id
      where r.inviter = who and o.status = 'delivered' and e.dispute_by is null
      on conflict do nothing;
    foreach is_test in array array[false, true] loop
      insert into private.referral_rewards (inviter, amount, threshold, test)
        select who, reward, threshold, is_test from generate_series(1, least(
          private.referral_value(who, is_test) / threshold,
          (month_cap - (select coalesce(sum(r.amount), 0) from private.referral_rewards r
            where r.inviter = who and r.test = is_test and r.status <> 'void'
              and r.created_at >= date_trunc('month', now(), 'Africa/Douala'))) / reward));
      get diagnostics added = row_count;
      made := made + added;
    end loop;
  end loop;
  return made;
end $$;
comment on function private.settle_referrals(uuid) is
  'Counts the delivered orders of people invited by `person`, or by anybody if it is null. Returns the number of new rewards.';

create function private.may_enter_referral(person uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.profiles p
    where p.id = person and p.created_at > now() - make_interval(days => private.setting('referral_days')::integer))
$$;

create function public.referral_my() returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  is_test boolean := not private.payments_are_live();
  threshold integer := private.setting('referral_threshold');
begin
  insert into private.referral_codes (user_id) values (me) on conflict (user_id) do nothing;
  perform private.settle_referrals(me);
  return (
    select jsonb_build_object(
      'code', c.code, 'threshold', threshold, 'reward', private.setting('referral_reward')::integer,
      -- A value above the threshold has reached the monthly cap and waits for the next month.
      'counted', least(private.referral_value(me, is_test), threshold), 'cap', private.setting('referral_month_cap')::integer,
      'invited', (select count(*) from private.referrals r where r.inviter = me),
      'pending', coalesce(sums.pending, 0), 'paid', coalesce(sums.paid, 0), 'test', is_test,
      'referred', mine.invitee is not null, 'referred_by', coalesce(p.name, ''),
      'can_enter', mine.invitee is null and private.may_enter_referral(me))
    from private.referral_codes c
    left join private.referrals mine on mine.invitee = me
    left join public.profiles p on p.id = mine.inviter
    cross join lateral (
      select sum(r.amount) filter (where r.status = 'payable') as pending, sum(r.amount) filter (where r.status = 'paid') as paid
      from private.referral_rewards r where r.inviter = me and r.test = is_test
    ) sums
    where c.user_id = me);
end $$;

create function public.referral_use(p_code text) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  inviter uuid;
begin
  if exists (select from private.referrals r where r.invitee = me) then
    return 'already';
  elsif not private.may_enter_referral(me) then
    return 'late';
  elsif not private.allow('referral code ' || me, 10, 86400) then
    return 'locked';
  end if;
  select c.user_id into inviter from private.referral_codes c where c.code = upper(trim(p_code));
  if inviter is null or private.suspended(inviter) then
    return 'bad';
  elsif inviter = me then
    return 'self';
  end if;
  insert into private.referrals (invitee, inviter) values (me, inviter) on conflict do nothing;
  return case when found then 'ok' else 'already' end;
end $$;

grant execute on function
  public.nearby_status(), public.nearby_enable(boolean), public.nearby_disable(), public.nearby_off(), public.nearby_set(text),
  public.nearby_move(text), public.nearby_hide(uuid), public.nearby_list(), public.referral_my(), public.referral_use(text)
  to authenticated;

select cron.schedule('end-nearby', '*/5 * * * *', $$
  delete from private.nearby_bands b using private.nearby n where n.user_id = b.person and n.visible_until < now();
  update private.nearby set place = null where visible_until < now() and place is not null
$$);
