-- The team's console, part two: badges, manual payouts and rewards, chats under dispute, usage and costs. Here too, every
-- procedure begins with private.need_staff, and what changes something ends with private.log_admin.

-- Badges -------------------------------------------------------------------------------------------------------------
insert into private.settings values
  ('badge_earned', '{"enabled": true, "min_age_days": 60, "min_orders": 20, "min_reviews": 5, "min_rating": 4.3,
    "max_reports_90d": 1}'),
  ('badge_paid', '{"enabled": false, "price": 5000, "days": 30, "min_age_days": 30, "min_orders": 10, "min_rating": 4,
    "max_reports_90d": 1}');

create function private.badge_checks(person uuid, rules jsonb) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_agg(jsonb_build_object('k', c.k, 'have', c.have, 'need', c.need,
    'ok', case c.k when 'reports' then c.have <= c.need else c.have >= c.need end) order by c.place)
  from public.profiles p left join private.shops s on s.owner = p.id
  cross join lateral (values
    (1, 'shop', private.shop_is_on(p.id)::integer::numeric, 1::numeric),
    (2, 'age_days', extract(day from now() - p.created_at), (rules ->> 'min_age_days')::numeric),
    (3, 'orders', (select count(*) from public.orders o where o.seller = p.id and o.status = 'delivered'),
      (rules ->> 'min_orders')::numeric),
    -- Rounded in the same way as the rating that customers see.
    (4, 'rating', coalesce(round(s.stars::numeric / nullif(s.reviews, 0), 1), 0), (rules ->> 'min_rating')::numeric),
    (5, 'reviews', coalesce(s.reviews, 0), (rules ->> 'min_reviews')::numeric),
    -- Several reports by one person count once. Reports that the team dismissed don't count.
    (6, 'reports', (
      select count(distinct coalesce(r.reporter, r.id)) from private.reports r
      where r.target = p.id and r.status <> 'dismissed' and r.created_at > now() - interval '90 days'),
      (rules ->> 'max_reports_90d')::numeric)
  ) c (place, k, have, need)
  where p.id = person and c.need is not null
$$;
comment on function private.badge_checks(uuid, jsonb) is
  'The conditions of a seller''s badge, each with the seller''s current value and whether it is met.';

-- Grants or removes the badge that sellers earn by the rules. Returns 1, -1, or 0 when nothing changed.
create function private.weigh_badge(person uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  rules jsonb := private.setting('badge_earned');
  earns boolean := rules -> 'enabled' = 'true' and not private.badge_checks(person, rules) @> '[{"ok": false}]';
begin
  if earns then
    insert into private.badges as b (user_id, kind, source) values (person, 'earned', 'auto')
    on conflict (user_id) do update set kind = 'earned', source = 'auto', since = now(), expires_at = null
      where b.expires_at <= now() - case b.source when 'taken' then interval '90 days' else interval '0' end;
    return found::integer;
  end if;
  delete from private.badges b where b.user_id = person and b.source = 'auto';
  return -found::integer;
end $$;

create function private.weigh_badges() returns jsonb
language sql volatile security definer set search_path = '' as $$
  select jsonb_build_object('granted', count(*) filter (where x.change = 1), 'removed', count(*) filter (where x.change = -1))
  from (select private.weigh_badge(s.owner) as change from (select owner from private.shops order by owner) s) x
$$;
select cron.schedule('weigh-badges', '41 2 * * *', 'select private.weigh_badges()');

create function public.badge_my_status() returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  earned jsonb := private.setting('badge_earned');
  paid jsonb := private.setting('badge_paid');
  checks jsonb := private.badge_checks(me, earned);
begin
  -- Updates the badge first, because the screen tells every seller who qualifies that their badge is active.
  perform private.weigh_badge(me);
  return (
    select jsonb_build_object('badge', b.kind, 'since', b.since, 'expires_at', b.expires_at,
      'earned', jsonb_build_object('enabled', earned -> 'enabled', 'checks', checks,
        'eligible', b.kind is not null and not checks @> '[{"ok": false}]'),
      'paid', jsonb_build_object('enabled', paid -> 'enabled', 'price', paid -> 'price', 'days', paid -> 'days',
        'checks', private.badge_checks(me, paid)))
    from (select) one left join private.badges b on b.user_id = me and (b.expires_at is null or b.expires_at > now()));
end $$;

create function public.admin_badge_rules_get() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return jsonb_build_object('earned', private.setting('badge_earned')::jsonb, 'paid', private.setting('badge_paid')::jsonb);
end $$;

create function public.admin_badge_rules_set(rules jsonb) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  part text;
begin
  foreach part in array array['earned', 'paid'] loop
    if jsonb_typeof(rules -> part -> 'enabled') is distinct from 'boolean' or pg_column_size(rules -> part) > 2000
      or (rules -> part) - 'enabled' @? '$.* ? (@.type() != "number" || @ < 0)'
    then
      raise exception 'rules are numbers';
    end if;
    update private.settings s set value = rules ->> part where s.name = 'badge_' || part;
  end loop;
  perform private.log_admin('badge_rules', null, null, null);
  return public.admin_badge_rules_get();
end $$;

create function public.admin_badge_find(q text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  found_ones jsonb;
begin
  select coalesce(jsonb_agg(jsonb_build_object('user_id', p.id, 'name', p.name, 'phone', p.phone, 'badge', b.kind,
    'shop', private.shop_is_on(p.id)) order by f.place), '[]') into found_ones
  from private.find_people(q, 20) f join public.profiles p on p.id = f.id
  left join private.badges b on b.user_id = p.id and (b.expires_at is null or b.expires_at > now());
  perform private.log_admin('user_search', null, null, null, jsonb_build_object('q', left(trim(q), 100)));
  return found_ones;
end $$;

create function public.admin_badge_list(p_kind text default null, lim integer default 100) returns table (
  user_id uuid, name text, phone text, kind text, source text, granted_at timestamptz, expires_at timestamptz
) language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return query select p.id, p.name, p.phone, b.kind, b.source, b.since, b.expires_at
    from private.badges b join public.profiles p on p.id = b.user_id
    where b.kind = coalesce(p_kind, b.kind) and (b.expires_at is null or b.expires_at > now())
    order by b.since desc limit least(lim, 500);
end $$;

create function public.admin_badge_grant(p_user uuid, p_kind text, p_days integer default null, p_note text default '')
returns void language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  person public.profiles := private.person_to_judge(p_user);
begin
  if p_kind is null or p_kind not in ('business', 'paid') or p_days not between 1 and 9999 then
    raise exception 'no such badge';
  elsif p_kind = 'business' and not private.shop_is_on(p_user) then
    raise exception 'this person has no shop';
  end if;
  insert into private.badges as b (user_id, kind, source, expires_at)
    values (p_user, p_kind, 'team', now() + make_interval(days => p_days))
    on conflict (user_id) do update
      set kind = excluded.kind, source = 'team', since = excluded.since, expires_at = excluded.expires_at;
  perform private.log_admin('badge_grant', 'user', p_user, person.name,
    jsonb_build_object('note', coalesce(p_note, ''), 'title', p_kind));
end $$;

create function public.admin_badge_revoke(p_user uuid, p_note text default '') returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  person public.profiles := private.person_to_judge(p_user);
  was text;
begin
  -- The next check of the rules would bring an earned badge back, so `taken` blocks it for 90 days. A badge from the team
  -- can be followed by an earned one at once.
  update private.badges b set source = case b.source when 'auto' then 'taken' else b.source end, expires_at = now()
    where b.user_id = p_user and (b.expires_at is null or b.expires_at > now()) returning b.kind into was;
  if found then
    perform private.log_admin('badge_revoke', 'user', p_user, person.name,
      jsonb_build_object('note', coalesce(p_note, ''), 'title', was));
  end if;
end $$;

-- Hosted projects apply the timeout set here.
create function public.admin_badge_evaluate_all() returns jsonb
language plpgsql volatile security definer set search_path = '' set statement_timeout = '60s' as $$
declare
  me uuid := private.need_staff();
  changes jsonb := private.weigh_badges();
begin
  perform private.log_admin('badge_check', null, null, null);
  return changes;
end $$;

-- Payments -----------------------------------------------------------------------------------------------------------
create index payments_created on public.payments (created_at);

create function public.admin_payments(want_status text, before timestamptz default null, lim integer default 30)
returns table (
  id uuid, status text, amount integer, fee integer, test boolean, escrow boolean, escrow_state text, kind text, note text,
  payer_name text, payer_phone text, payee_name text, payee_phone text, provider_ref text, payout_ref text, error text,
  created_at timestamptz, needs_hand boolean, due integer, taken_by uuid, taken_name text, undecided boolean
) language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return query select p.id, p.status, p.amount, b.fee, p.test, p.escrow, e.state, p.kind,
    -- A team member who pays a bill or airtime by hand needs everything that the payer chose.
    (select string_agg(d.value, ' · ' order by d.key) from jsonb_each_text(p.details) d
      where d.key not in ('phone', 'name', 'pc', 'biller')),
    x.name, b.payer_phone, coalesce(y.name, p.details ->> 'name'), b.payee_phone, b.provider_ref, b.payout_ref, b.error,
    p.created_at, b.needs_hand is true, b.due, b.taken_by, z.name,
    p.id in (select private.undecided_dues())
  from public.payments p join private.payment_books b on b.payment_id = p.id
  left join public.escrows e on e.payment_id = p.id
  left join public.profiles x on x.id = p.payer left join public.profiles y on y.id = p.payee
  left join public.profiles z on z.id = b.taken_by
  where p.created_at < coalesce(before, 'infinity') and case want_status
    when 'all' then true
    when 'manual' then p.id in (select t.payment_id from private.transfers t where t.state = 'by_hand')
    when 'undecided' then p.id in (select private.undecided_dues())
    else p.status = want_status end
  order by p.created_at desc fetch first (least(lim, 100)) rows with ties;
end $$;

-- Referral rewards ---------------------------------------------------------------------------------------------------
create function public.admin_referral_rewards(want text default 'payable', lim integer default 100) returns table (
  id uuid, amount integer, test boolean, status text, inviter_name text, inviter_phone text, created_at timestamptz,
  paid_at timestamptz
) language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return query select r.id, r.amount, r.test, r.status, p.name, coalesce(w.momo_phone, p.phone), r.created_at, r.paid_at
    from private.referral_rewards r
    left join public.profiles p on p.id = r.inviter left join public.wallet_profiles w on w.user_id = r.inviter
    where want = 'all' or r.status = want
    -- Payable rewards come first, those in real money before test ones, and the oldest on top.
    order by r.status = 'payable' desc, case when r.status = 'payable' then r.test end,
      case when r.status = 'payable' then r.created_at end, r.paid_at desc
    limit least(lim, 500);
end $$;

create function private.settle_reward(rid uuid, how text, why text default '') returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  r private.referral_rewards;
begin
  select x.* into r from private.referral_rewards x where x.id = rid for update;
  if r.id is null then
    raise exception 'no such reward';
  elsif r.status <> 'payable' then
    raise exception 'already settled';
  elsif r.test and how = 'paid' then
    raise exception 'a test reward is not paid';
  elsif r.inviter = me then
    raise exception 'your own reward: somebody else must settle it' using errcode = '42501';
  end if;
  update private.referral_rewards x set status = how, note = left(trim(coalesce(why, '')), 1000), paid_at = now()
    where x.id = rid;
  perform private.log_admin('referral_' || how, 'user', r.inviter, (select p.name from public.profiles p where p.id = r.inviter),
    jsonb_build_object('reason', trim(coalesce(why, '')), 'amount', r.amount, 'test', r.test));
end $$;

create function public.admin_referral_pay(rid uuid) returns void
language sql volatile security definer set search_path = '' as $$ select private.settle_reward(rid, 'paid') $$;
create function public.admin_referral_void(rid uuid, why text default '') returns void
language sql volatile security definer set search_path = '' as $$ select private.settle_reward(rid, 'void', why) $$;

create function public.admin_referral_settle() returns integer
language plpgsql volatile security definer set search_path = '' set statement_timeout = '60s' as $$
declare
  me uuid := private.need_staff();
  made integer := private.settle_referrals();
begin
  if made > 0 then
    perform private.log_admin('referral_count', null, null, null, jsonb_build_object('note', made::text));
  end if;
  return made;
end $$;

-- Chats under dispute ------------------------------------------------------------------------------------------------
create function public.admin_set_support_key(kid text, pub text, replace_existing boolean default false) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  current text;
begin
  perform private.check_key(kid, pub);
  lock table private.market_support_keys in share row exclusive mode;
  select k.kid into current from private.market_support_keys k order by k.since desc limit 1;
  if current = admin_set_support_key.kid then
    return;
  elsif current is not null and replace_existing is not true then
    raise exception 'there is a key already';
  end if;
  -- Whoever holds the private key can read the chats of all shops.
  perform private.need_staff(true);
  insert into private.market_support_keys as k (kid, pub, since) values (admin_set_support_key.kid, admin_set_support_key.pub,
    clock_timestamp()) on conflict on constraint market_support_keys_pkey do update set since = excluded.since;
  perform private.log_admin('support_key', null, null, null, jsonb_build_object('title', admin_set_support_key.kid));
end $$;

create function public.admin_business_conversation(conv uuid, why text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  reason text := private.given_reason(why);
  shop public.profiles;
  buyer public.profiles;
  transcript jsonb;
begin
  if not exists (
    select from public.conversations c join public.payments p on p.conversation_id = c.id
    join public.escrows e on e.payment_id = p.id
    where c.id = conv and c.kind = 'business' and e.dispute_reason is not null
  ) then
    raise exception 'no dispute was reported for this chat';
  end if;
  select p.* into buyer from public.conversations c join public.profiles p on p.id = c.pair[1] where c.id = conv;
  select p.* into shop from public.conversations c join public.profiles p on p.id = c.pair[2] where c.id = conv;
  transcript := jsonb_build_object(
    'shop', (select c.pair[2] from public.conversations c where c.id = conv), 'shopName', private.shop_name(shop),
    'buyerName', buyer.name, 'buyerPhone', buyer.phone,
    'orders', (
      select coalesce(jsonb_agg(jsonb_build_object('id', o.id, 'status', o.status, 'total', o.total) order by o.created_at), '[]')
      from public.orders o where o.conversation_id = conv),
    'messages', (
      select coalesce(jsonb_agg(jsonb_build_object('id', m.id, 'sender', m.sender_id, 'at', m.created_at, 'kind', m.kind,
        'body', m.body, 'auto', m.meta -> 'auto', 'editedAt', m.edited_at, 'before', v.before) order by m.created_at), '[]')
      from public.messages m left join lateral (
        select jsonb_agg(jsonb_build_object('body', x.body) order by x.id) as before
        from private.message_versions x where x.message_id = m.id
      ) v on true
      where m.conversation_id = conv and (m.expires_at is null or m.expires_at > now())));
  perform private.log_admin('market_chat', 'chat', conv, concat_ws(' ⇄ ', transcript ->> 'shopName', buyer.name),
    jsonb_build_object('reason', reason));
  return transcript;
end $$;

-- Usage --------------------------------------------------------------------------------------------------------------
create table public.cost_rates (
  name text primary key,
  value numeric not null check (value >= 0)
);
comment on table public.cost_rates is
  'Prices in US dollars and assumptions from which the console estimates the running costs. Replace them with the prices '
  'of your contracts.';
alter table public.cost_rates enable row level security;
revoke all on public.cost_rates from public, anon, authenticated;
insert into public.cost_rates values
  ('ai_request', 0.01),
  ('call_gb', 0.12),
  ('call_participant_minute', 0.0005),
  ('call_video_mb_per_minute', 6),
  ('call_voice_mb_per_minute', 0.4),
  ('download_gb', 0.09),
  ('downloads_per_upload', 3),
  ('sms_code', 0.05),
  ('storage_gb_month', 0.021);

create table private.usage_days (
  day date primary key,
  active integer not null,
  messages bigint not null,
  calls integer not null,
  voice_min numeric not null,
  video_min numeric not null,
  people_min numeric not null,
  video_people_min numeric not null,
  uploads integer not null,
  upload_mb numeric not null,
  ai integer not null,
  sms integer not null
);
comment on table private.usage_days is
  'Usage totals of each day in Cameroon''s time zone. They are stored when the day is over, because messages and files '
  'may be deleted later.';
comment on column private.usage_days.people_min is 'Call minutes multiplied by the number of participants.';

create table private.people_days (
  user_id uuid not null references auth.users on delete cascade,
  day date not null,
  wrote boolean not null,
  called boolean not null,
  posted boolean not null,
  ordered boolean not null,
  paid boolean not null,
  primary key (user_id, day)
);
comment on table private.people_days is
  'What each user did on recent days, so that everybody is counted only once per week or month.';
create index people_days_day on private.people_days (day);

create index calls_created on public.calls (created_at);

create function private.day_start(day date) returns timestamptz
language sql immutable set search_path = '' as $$ select day::timestamp at time zone 'Africa/Douala' $$;

create function private.doings(day date) returns table (
  user_id uuid, messages bigint, called boolean, posted boolean, ordered boolean, paid boolean
) language sql stable security definer set search_path = '' as $$
  with span as materialized (select private.day_start(day) as since, private.day_start(day + 1) as until)
  select x.person, sum(x.messages)::bigint, bool_or(x.what = 'call'), bool_or(x.what = 'status'), bool_or(x.what = 'order'),
    bool_or(x.what = 'payment')
  from (
    -- Messages have no index on time alone, so the query starts from the chats with messages since that day.
    select m.sender_id as person, count(*) as messages, 'message' as what
    from span s join private.chat_heads h on h.last_at >= s.since
    join public.messages m on m.conversation_id = h.conversation_id and m.created_at >= s.since and m.created_at < s.until
    where m.kind not in ('system', 'call', 'official') group by m.sender_id
    union all
    select c.caller, 0, 'call' from span s join public.calls c on c.created_at >= s.since and c.created_at < s.until
    union all
    select t.user_id, 0, 'status' from span s join public.statuses t on t.created_at >= s.since and t.created_at < s.until
    union all
    select side, 0, 'order' from span s join public.orders o on o.created_at >= s.since and o.created_at < s.until
    cross join unnest(array[o.buyer, o.seller]) side
    union all
    select p.payer, 0, 'payment' from span s join public.payments p on p.created_at >= s.since and p.created_at < s.until
    where p.status in ('held', 'paying_out', 'completed')
  ) x
  where x.person is not null group by x.person
$$;
comment on function private.doings(date) is 'The users who were active on a day, and what they did.';

create view private.stored_files as
  select case o.bucket_id when 'chat-media' then 'chat' when 'status-media' then 'status' when 'channel-media' then 'channels'
      when 'avatars' then 'photos' when 'backups' then 'backups' when 'stickers' then 'stickers' else 'other' end as part,
    o.created_at, coalesce((o.metadata ->> 'size')::numeric, 0) / 1048576 as mb, o.name !~ '\.(p[0-9]+|thumb)$' as whole
  from storage.objects o;
comment on column private.stored_files.whole is 'False for thumbnails and for the further parts of a large file.';

create function private.count_day(day date) returns private.usage_days
language sql stable security definer set search_path = '' as $$
  select count_day.day, people.active, people.messages, calls.count, calls.voice, calls.video, calls.people, calls.video_people,
    files.count, files.mb,
    (select coalesce(sum(u.count), 0) from private.ai_uses u where u.day = count_day.day),
    (select coalesce(sum(s.count), 0) from private.sms_sign_ins s where s.day = count_day.day)
  from (
    select count(*) filter (where d.messages > 0 or d.called) as active, coalesce(sum(d.messages), 0) as messages
    from private.doings(count_day.day) d
  ) people cross join (
    select count(*), coalesce(sum(c.minutes) filter (where not c.video), 0) as voice,
      coalesce(sum(c.minutes) filter (where c.video), 0) as video, coalesce(sum(c.minutes * c.people), 0) as people,
      coalesce(sum(c.minutes * c.people) filter (where c.video), 0) as video_people
    from (
      select c.video, extract(epoch from c.ended_at - c.answered_at) / 60 as minutes,
        (select count(*) from private.call_people p where p.call_id = c.id and p.joined_at is not null) as people
      from public.calls c
      -- A call counts on the day on which it ended, because its length is unknown before.
      where c.created_at >= private.day_start(count_day.day - 1) and c.answered_at is not null
        and c.ended_at >= private.day_start(count_day.day) and c.ended_at < private.day_start(count_day.day + 1)
    ) c
  ) calls cross join (
    select count(*) filter (where f.whole), coalesce(sum(f.mb), 0) as mb from private.stored_files f
    where f.created_at >= private.day_start(count_day.day) and f.created_at < private.day_start(count_day.day + 1)
  ) files
$$;

-- Stores the totals of finished days that are still missing: usually yesterday, more after an outage.
create function private.close_days() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  today date := now() at time zone 'Africa/Douala';
  past date;
begin
  for past in
    select d::date from generate_series(greatest(today - 30, (
      select min(p.created_at) at time zone 'Africa/Douala' from public.profiles p)::date), today - 1, interval '1 day') d
    where d::date not in (select u.day from private.usage_days u) order by d
  loop
    insert into private.usage_days select * from private.count_day(past) on conflict do nothing;
    if found then
      insert into private.people_days
        select d.user_id, past, d.messages > 0, d.called, d.posted, d.ordered, d.paid
        from private.doings(past) d join auth.users u on u.id = d.user_id;
    end if;
  end loop;
end $$;

-- Runs right after midnight in Cameroon, because statuses and disappearing messages may last only a day.
select cron.schedule('close-usage-day', '1 23 * * *', $$
  select private.close_days();
  delete from private.people_days where day < current_date - 40
$$);

create function private.usage_json(u private.usage_days) returns jsonb
language sql immutable set search_path = '' as $$
  select jsonb_build_object('day', u.day, 'active', u.active, 'messages', u.messages, 'calls', u.calls,
    'voiceMin', round(u.voice_min, 1), 'videoMin', round(u.video_min, 1), 'participantMin', round(u.people_min, 1),
    'uploads', u.uploads, 'uploadMb', round(u.upload_mb, 2), 'ai', u.ai, 'sms', u.sms)
$$;

-- Hosted projects apply the timeout set here.
create function public.admin_usage() returns jsonb
language plpgsql volatile security definer set search_path = '' set statement_timeout = '60s' as $$
declare
  me uuid := private.need_staff();
  today date := now() at time zone 'Africa/Douala';
  month_start date := date_trunc('month', today);
  day private.usage_days;
  month private.usage_days;
  rates jsonb := (select jsonb_object_agg(r.name, r.value) from public.cost_rates r);
  files jsonb;
  cost jsonb;
begin
  perform private.close_days();
  day := private.count_day(today);
  select month_start, 0, sum(u.messages), sum(u.calls), sum(u.voice_min), sum(u.video_min), sum(u.people_min),
    sum(u.video_people_min), sum(u.uploads), sum(u.upload_mb), sum(u.ai), sum(u.sms)
  into month from (select * from private.usage_days where usage_days.day >= month_start union all select day.*) u;
  select count(distinct x.user_id) into month.active from (
    select p.user_id from private.people_days p where p.day >= month_start and (p.wrote or p.called)
    union all select d.user_id from private.doings(today) d where d.messages > 0 or d.called
  ) x;
  select jsonb_build_object('available', true, 'mb', coalesce(sum(f.mb), 0), 'files', coalesce(sum(f.files), 0),
    'groups', coalesce(jsonb_agg(jsonb_build_object('group', f.part, 'mb', f.mb, 'files', f.files, 'monthFiles', f.month_files,
      'monthMb', f.month_mb) order by f.mb desc), '[]'))
  into files from (
    select f.part, round(sum(f.mb), 2) as mb, count(*) filter (where f.whole) as files,
      count(*) filter (where f.whole and f.created_at >= private.day_start(month_start)) as month_files,
      coalesce(round(sum(f.mb) filter (where f.created_at >= private.day_start(month_start)), 2), 0) as month_mb
    from private.stored_files f group by f.part
  ) f;
  select jsonb_object_agg(c.name, round(c.usd, 4)) || jsonb_build_object('total', round(sum(c.usd), 4)) into cost from (values
    ('callMinutes', month.people_min * (rates ->> 'call_participant_minute')::numeric),
    ('callData', ((month.people_min - month.video_people_min) * (rates ->> 'call_voice_mb_per_minute')::numeric
      + month.video_people_min * (rates ->> 'call_video_mb_per_minute')::numeric) / 1024 * (rates ->> 'call_gb')::numeric),
    ('storage', (files ->> 'mb')::numeric / 1024 * (rates ->> 'storage_gb_month')::numeric),
    ('downloads', month.upload_mb / 1024 * (rates ->> 'downloads_per_upload')::numeric * (rates ->> 'download_gb')::numeric),
    ('ai', month.ai * (rates ->> 'ai_request')::numeric),
    ('sms', month.sms * (rates ->> 'sms_code')::numeric)
  ) c (name, usd);
  return jsonb_build_object(
    'todayRow', private.usage_json(day) || jsonb_build_object('activeNow', (
      select count(*) from private.presence s where s.seen_at >= private.day_start(today))),
    'month', private.usage_json(month),
    'days', (
      select jsonb_agg(case when u.day is not null then private.usage_json(u)
        else private.usage_json(row(d::date, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0)) end order by d)
      from generate_series(today - 29, today, interval '1 day') d
      left join (select * from private.usage_days union all select day.*) u on u.day = d::date),
    'alerts', (
      select coalesce(jsonb_agg(jsonb_build_object('key', a.key, 'today', a.today, 'avg7', round(a.usual, 1)) order by a.place), '[]')
      from (
        select coalesce(sum(u.people_min), 0) / 7 as calls, coalesce(sum(u.upload_mb), 0) / 7 as uploads,
          coalesce(sum(u.ai), 0)::numeric / 7 as ai
        from private.usage_days u where u.day >= today - 7
      ) week cross join lateral (values
        -- The last number is a minimum, so that small values that double raise no alert.
        (1, 'calls', round(day.people_min, 1), week.calls, 60),
        (2, 'uploads', round(day.upload_mb, 1), week.uploads, 100),
        (3, 'ai', day.ai, week.ai, 20)
      ) a (place, key, today, usual, least)
      where a.today > 2 * a.usual and a.today >= a.least),
    'cost', cost, 'rates', rates, 'storage', files);
end $$;

create function public.admin_engagement() returns jsonb
language plpgsql volatile security definer set search_path = '' set statement_timeout = '60s' as $$
declare
  me uuid := private.need_staff();
  today date := now() at time zone 'Africa/Douala';
begin
  perform private.close_days();
  return (
    with people as (
      select bool_or(x.wrote) as wrote, bool_or(x.called) as called, bool_or(x.posted) as posted, bool_or(x.ordered) as ordered,
        bool_or(x.paid) as paid, x.day > today - 7 as recent
      from (
        select p.* from private.people_days p where p.day > today - 14
        union all
        select d.user_id, today, d.messages > 0, d.called, d.posted, d.ordered, d.paid from private.doings(today) d
      ) x group by x.user_id, x.day > today - 7
    )
    select jsonb_build_object(
      'week', jsonb_build_object(
        'active', count(*) filter (where p.recent and (p.wrote or p.called)),
        'messagers', count(*) filter (where p.recent and p.wrote),
        'engaged', count(*) filter (where p.recent and p.wrote and (p.called or p.posted or p.ordered or p.paid)),
        'calls', count(*) filter (where p.recent and p.wrote and p.called),
        'statuses', count(*) filter (where p.recent and p.wrote and p.posted),
        'orders', count(*) filter (where p.recent and p.wrote and p.ordered)),
      'before', jsonb_build_object('active', count(*) filter (where not p.recent and (p.wrote or p.called))))
    from people p);
end $$;

create function public.admin_revenue() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_staff();
  return (
    select jsonb_build_object('feesMonth', coalesce(sum(t.fee) filter (
        where e.updated_at >= date_trunc('month', now(), 'Africa/Douala')), 0), 'feesAll', coalesce(sum(t.fee), 0))
    from public.payments p join private.payment_terms t on t.payment_id = p.id join public.escrows e on e.payment_id = p.id
    where p.status = 'completed' and p.test = not private.payments_are_live()
  ) || (
    select jsonb_build_object('pro', count(*) filter (where now_on = 'pro'),
      'enterprise', count(*) filter (where now_on = 'enterprise'))
    from private.shops s cross join private.plan_of(s.owner) now_on where s.plan is not null);
end $$;

-- Grants -------------------------------------------------------------------------------------------------------------
grant execute on function
  public.badge_my_status(), public.admin_badge_rules_get(), public.admin_badge_rules_set(jsonb), public.admin_badge_find(text),
  public.admin_badge_list(text, integer), public.admin_badge_grant(uuid, text, integer, text),
  public.admin_badge_revoke(uuid, text), public.admin_badge_evaluate_all(),
  public.admin_payments(text, timestamptz, integer), public.admin_referral_rewards(text, integer),
  public.admin_referral_pay(uuid), public.admin_referral_void(uuid, text), public.admin_referral_settle(),
  public.admin_set_support_key(text, text, boolean), public.admin_business_conversation(uuid, text), public.admin_usage(),
  public.admin_engagement(), public.admin_revenue()
  to authenticated;
