-- Tontines: savings groups whose members pay each other in turn. In each round all members but one pay, and that one
-- receives everything.
--
-- private.tontine_step applies everything that time and payments trigger: start, rounds, fines, payouts and the end. The
-- status of a due is not stored: its payment provides it. A due is contribution × the payer's hands × the payer's multiplier ×
-- the receiver's multiplier, so that over all rounds everybody gets back exactly what they paid. Fines go to the receiver too.

create table private.tontines (
  id uuid primary key default gen_random_uuid(),
  code text not null unique default private.random_code(8),
  owner uuid references auth.users on delete set null,
  conversation_id uuid references public.conversations on delete set null,
  name text not null check (char_length(name) between 2 and 60),
  emoji text not null check (char_length(emoji) between 1 and 16),
  note text not null check (char_length(note) <= 300),
  amount integer not null check (amount between 500 and 500000),
  freq text not null check (freq in ('weekly', 'biweekly', 'monthly')),
  max_members integer not null check (max_members between 3 and 30),
  turns text not null check (turns in ('random', 'join')),
  max_hands integer not null check (max_hands between 1 and 3),
  max_mult integer not null check (max_mult between 1 and 5),
  fine_mode text not null check (fine_mode in ('none', 'fixed', 'percent')),
  fine_value integer not null,
  grace_hours integer not null check (grace_hours between 0 and 168),
  fine_absent integer not null check (fine_absent between 0 and 100000),
  fine_late integer not null check (fine_late between 0 and 100000),
  test boolean not null default (not private.payments_are_live()),
  status text not null default 'forming' check (status in ('forming', 'active', 'done', 'cancelled')),
  start_at timestamptz not null,
  next_at timestamptz,
  created_at timestamptz not null default now(),
  constraint tontines_fine check (case fine_mode when 'none' then fine_value = 0 when 'fixed' then fine_value between 0 and amount
    else fine_value between 1 and 50 end)
);
comment on table private.tontines is
  'Rotating savings groups and their rules. Locking the row serializes all changes to a tontine.';
comment on column private.tontines.start_at is
  'When it starts automatically, or when it started. The dates of later rounds are computed from it.';
comment on column private.tontines.next_at is 'When private.tontine_step has to run next, even if no payment triggers it.';
create index tontines_owner on private.tontines (owner);
create index tontines_chat on private.tontines (conversation_id);
create index tontines_next on private.tontines (next_at);

create table private.tontine_old_rules (
  id bigint generated always as identity primary key,
  tontine_id uuid not null references private.tontines on delete cascade,
  until timestamptz not null default now(),
  fine_mode text not null,
  fine_value integer not null,
  grace_hours integer not null,
  fine_absent integer not null,
  fine_late integer not null
);
comment on table private.tontine_old_rules is
  'Rules that the creator has replaced, for the rounds that open within 24 hours: the members need time to see stricter ones.';
create index tontine_old_rules_tontine on private.tontine_old_rules (tontine_id);

create table private.tontine_members (
  tontine_id uuid not null references private.tontines on delete cascade,
  user_id uuid not null references auth.users on delete cascade,
  hands integer not null default 1,
  mult integer not null default 1,
  position integer,
  joined_at timestamptz not null default clock_timestamp(),
  new_phone_at timestamptz default case when private.phone_is_new() then now() end,
  primary key (tontine_id, user_id)
);
comment on column private.tontine_members.hands is 'The number of rounds in which this member receives the money.';
comment on column private.tontine_members.mult is 'Multiplies everything that this member pays and receives.';
comment on column private.tontine_members.new_phone_at is
  'When this member joined or changed their share, if that was on a new phone. The limit for new phones then also holds for '
  'the automatic requests, which no phone starts.';
create index tontine_members_user on private.tontine_members (user_id);
create trigger tell_own_devices after insert or delete on private.tontine_members
  for each row execute function private.tell_own_devices('tontines', 'user_id');

create table private.tontine_rounds (
  tontine_id uuid not null references private.tontines on delete cascade,
  n integer not null,
  recipient uuid references auth.users on delete set null,
  expected integer not null,
  due_at timestamptz not null,
  status text not null default 'pending' check (status in ('pending', 'open', 'closed')),
  told integer not null default 0,
  fine_absent integer not null default 0,
  fine_late integer not null default 0,
  primary key (tontine_id, n)
);
comment on column private.tontine_rounds.told is 'The amount that the members were already notified of as received.';
comment on column private.tontine_rounds.fine_absent is
  'The meeting fines are fixed when the round opens: the creator may be the one who receives them, and could raise them later.';
create index tontine_rounds_recipient on private.tontine_rounds (recipient);
create unique index tontine_rounds_open on private.tontine_rounds (tontine_id) where status = 'open';

create table private.tontine_dues (
  id uuid primary key default gen_random_uuid(),
  tontine_id uuid not null,
  round integer not null,
  user_id uuid not null references auth.users on delete cascade,
  kind text not null default 'contribution' check (kind in ('contribution', 'fine_absent', 'fine_late')),
  amount integer not null check (amount > 0),
  fine integer not null default 0,
  late_fine integer not null default 0,
  late_at timestamptz,
  late_since timestamptz,
  missed boolean not null default false,
  ask_at timestamptz,
  refusal text,
  paid_at timestamptz,
  sponsor_code text unique,
  foreign key (tontine_id, round) references private.tontine_rounds on delete cascade
);
comment on table private.tontine_dues is 'What one member owes to the receiver of a round.';
comment on column private.tontine_dues.late_fine is 'The fine that is added at late_at. It is fixed when the round opens.';
comment on column private.tontine_dues.ask_at is 'When the member''s phone gets the next payment request.';
comment on column private.tontine_dues.refusal is
  'Why the member''s own wallet refused the last payment request, for example because it is frozen.';
comment on column private.tontine_dues.sponsor_code is 'Anybody who has this code may pay the due.';
create unique index tontine_dues_one on private.tontine_dues (tontine_id, round, user_id, (kind = 'contribution'));
create index tontine_dues_user on private.tontine_dues (user_id);
create index tontine_dues_ask on private.tontine_dues (ask_at) where ask_at is not null;

create table private.tontine_marks (
  tontine_id uuid not null,
  round integer not null,
  user_id uuid not null references auth.users on delete cascade,
  status text not null check (status in ('present', 'late', 'absent')),
  primary key (tontine_id, round, user_id),
  foreign key (tontine_id, round) references private.tontine_rounds on delete cascade
);
comment on table private.tontine_marks is 'Who attended the meeting of a round, as marked by the creator.';
create index tontine_marks_user on private.tontine_marks (user_id);

create table private.tontine_events (
  id bigint generated always as identity primary key,
  tontine_id uuid not null references private.tontines on delete cascade,
  at timestamptz not null,
  kind text not null,
  user_id uuid references auth.users on delete set null,
  round integer,
  amount integer
);
comment on table private.tontine_events is 'A log of everything that happened in a tontine, for all members to read.';
create index tontine_events_tontine on private.tontine_events (tontine_id, id);
create index tontine_events_user on private.tontine_events (user_id);

-- Dues and their payments --------------------------------------------------------------------------------------------
-- Several payments may be created for one due. Only the one that holds its claim counts.
create index payment_terms_subject on private.payment_terms (subject) where subject is not null;

create view private.tontine_dues_now as
  select d.*, r.recipient, r.status as round_status, p.id as payment_id, p.status as payment_status, p.payer,
    case when p.status in ('held', 'paying_out', 'completed') then 'paid' when p.id is not null then 'paying'
      else 'pending' end as status
  from private.tontine_dues d
  join private.tontine_rounds r on r.tontine_id = d.tontine_id and r.n = d.round
  left join private.payment_terms t on t.claim = 'due ' || d.id
  left join public.payments p on p.id = t.payment_id;

create function private.due_of(pid uuid) returns private.tontine_dues
language sql stable security definer set search_path = '' as $$
  select d.* from public.payments p join private.payment_terms t on t.payment_id = p.id
  join private.tontine_dues d on d.id = case when p.kind = 'tontine' then substr(t.subject, 5)::uuid end
  where p.id = pid
$$;

create function private.lock_tontine_of(pid uuid) returns void
language sql volatile security definer set search_path = '' as $$
  select from private.tontines t where t.id = (private.due_of(pid)).tontine_id for no key update
$$;
comment on function private.lock_tontine_of(uuid) is
  'A tontine is locked before its payments, because one step releases many of them at once.';

-- Cancels payments of a due that were created but not started, after its amount has changed or another payment was faster.
create function private.tontine_drop_begun(did uuid) returns void
language sql volatile security definer set search_path = '' as $$
  update public.payments p set status = 'cancelled' from private.payment_terms t
  where t.payment_id = p.id and t.subject = 'due ' || did and p.status = 'created'
    and p.created_at > now() - interval '20 minutes'
$$;

create function private.due_is_from_new_phone(pid uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from private.due_of(pid) d join private.tontine_members m on m.tontine_id = d.tontine_id and m.user_id = d.user_id
    where m.new_phone_at > now() - interval '24 hours')
$$;

create function private.tontine_can_pay(payee uuid) returns boolean
language sql stable security definer set search_path = '' as $$ select payee is not null and not private.suspended(payee) $$;
comment on function private.tontine_can_pay(uuid) is
  'Nobody has to pay a due whose receiver is suspended or has deleted their account.';

-- Notifying the members ----------------------------------------------------------------------------------------------
create function private.tontine_event(
  tid uuid, kind text, person uuid default null, round integer default null, amount integer default null
) returns void
language sql volatile security definer set search_path = '' as $$
  insert into private.tontine_events (tontine_id, at, kind, user_id, round, amount)
    values (tid, now(), tontine_event.kind, person, tontine_event.round, tontine_event.amount)
$$;

create function private.tontine_says(t private.tontines, what text, a text, b text default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  -- Most of these messages come from a cron job, but every message needs a sender.
  sender uuid := coalesce(t.owner, (select m.user_id from private.tontine_members m where m.tontine_id = t.id limit 1));
begin
  if t.conversation_id is not null and sender is not null then
    perform private.say(t.conversation_id, what, a, b, sender);
  end if;
end $$;

-- Rules that time and payments trigger -------------------------------------------------------------------------------
create function private.tontine_date(t private.tontines, periods integer) returns timestamptz
language sql immutable set search_path = '' as $$
  -- Uses the time zone of Cameroon, so that the hour and the day of the month stay the same.
  select (t.start_at at time zone 'Africa/Douala' + periods * case t.freq when 'weekly' then interval '7 days'
    when 'biweekly' then interval '14 days' else interval '1 month' end) at time zone 'Africa/Douala'
$$;

create function private.tontine_grace(t private.tontines) returns interval
language sql immutable set search_path = '' as $$ select make_interval(hours => greatest(t.grace_hours, 1)) $$;
comment on function private.tontine_grace(private.tontines) is
  'Nobody can pay before the due date, so without a grace period everybody would be late at once.';

create function private.tontine_starts(t private.tontines) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  update private.tontine_members m set position = drawn.place
  from (
    select x.user_id, row_number() over (
      order by case when t.turns = 'random' then extensions.gen_random_bytes(8) end, x.joined_at, x.user_id) as place
    from private.tontine_members x where x.tontine_id = t.id
  ) drawn where m.tontine_id = t.id and m.user_id = drawn.user_id;

  -- Everybody receives once before anybody receives for the second time.
  insert into private.tontine_rounds (tontine_id, n, recipient, expected, due_at)
    select t.id, turn.n, turn.user_id,
      t.amount * turn.mult * (select sum(o.hands * o.mult) from private.tontine_members o
        where o.tontine_id = t.id and o.user_id <> turn.user_id),
      private.tontine_date(t, turn.n::integer - 1)
    from (
      select m.user_id, m.mult, row_number() over (order by hand, m.position) as n
      from private.tontine_members m cross join generate_series(1, m.hands) hand where m.tontine_id = t.id
    ) turn;
  update private.tontines x set status = 'active', start_at = t.start_at where x.id = t.id;
  perform private.tontine_event(t.id, 'started');
  perform private.tontine_says(t, 'tstart', t.name, (
    select count(*)::text from private.tontine_members m where m.tontine_id = t.id));
end $$;

create function private.tontine_late_fine(mode text, value integer, amount bigint) returns integer
language sql immutable set search_path = '' as $$
  select case mode when 'fixed' then value when 'percent' then round(amount * value / 100.0) else 0 end::integer
$$;

create function private.tontine_opens(t private.tontines, r private.tontine_rounds) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  old record;
begin
  select min(o.fine_absent) as fine_absent, min(o.fine_late) as fine_late, max(o.grace_hours) as grace_hours into old
    from private.tontine_old_rules o where o.tontine_id = t.id and o.until > r.due_at - interval '24 hours';
  t.grace_hours := greatest(t.grace_hours, old.grace_hours);
  update private.tontine_rounds x set status = 'open', due_at = r.due_at,
    fine_absent = least(t.fine_absent, old.fine_absent), fine_late = least(t.fine_late, old.fine_late)
    where x.tontine_id = t.id and x.n = r.n;
  insert into private.tontine_dues (tontine_id, round, user_id, amount, late_fine, late_at, ask_at)
    select t.id, r.n, m.user_id, worth.amount,
      least(private.tontine_late_fine(t.fine_mode, t.fine_value, worth.amount), (
        select min(private.tontine_late_fine(o.fine_mode, o.fine_value, worth.amount)) from private.tontine_old_rules o
        where o.tontine_id = t.id and o.until > r.due_at - interval '24 hours')),
      r.due_at + private.tontine_grace(t), case when not t.test then r.due_at end
    from private.tontine_members m
    join private.tontine_members receiver on receiver.tontine_id = t.id and receiver.user_id = r.recipient
    cross join lateral (select t.amount * m.hands * m.mult * receiver.mult as amount) worth
    where m.tontine_id = t.id and m.user_id <> r.recipient;
  perform private.tontine_event(t.id, 'round_open', r.recipient, r.n);
  perform private.tontine_says(t, 'tround', private.name_in(t.conversation_id, r.recipient), r.n::text);
end $$;

create function private.tontine_cancels(t private.tontines) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  update private.tontines x set status = 'cancelled', next_at = null where x.id = t.id;
  perform private.pay_refund(d.payment_id) from private.tontine_dues_now d
    where d.tontine_id = t.id and d.payment_status = 'held';
  perform private.tontine_event(t.id, 'cancelled');
  perform private.tontine_says(t, 'tcancel', t.name);
end $$;

create function private.tontine_step(tid uuid, at timestamptz default now()) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  t private.tontines;
  r private.tontine_rounds;
  d record;
  forfeited integer[];
begin
  select x.* into t from private.tontines x where x.id = tid for no key update;
  if t.id is null or t.status = 'cancelled' then
    return;
  elsif t.test = private.payments_are_live() then
    -- The deployment has switched between test and live mode. A test tontine is cancelled, because its simulated payouts
    -- must not be paid back in real money. A live one pauses until live mode is back.
    if t.test and t.status <> 'done' then
      perform private.tontine_cancels(t);
    end if;
    return;
  end if;

  if t.status = 'forming' and t.start_at <= at then
    if (select count(*) >= 3 from private.tontine_members m where m.tontine_id = tid) then
      perform private.tontine_starts(t);
      t.status := 'active';
    else
      -- With too few members, the start moves by a whole period. Starting as soon as a third one joins would surprise the
      -- members who were given a date.
      while t.start_at <= at loop
        t.start_at := private.tontine_date(t, 1);
      end loop;
      update private.tontines x set start_at = t.start_at where x.id = tid;
    end if;
  end if;

  -- While a due cannot be paid, its deadline moves along. Once the receiver is back, everybody has a day to pay.
  update private.tontine_dues x set late_at = greatest(x.late_at, at + interval '1 day'),
    late_since = case when x.late_since is not null then at end
    from private.tontine_dues_now n
    where n.id = x.id and n.tontine_id = tid and n.kind = 'contribution' and n.status = 'pending' and not n.missed
      and not private.tontine_can_pay(n.recipient);
  for d in select x.* from private.tontine_dues_now x where x.tontine_id = tid and x.status = 'pending' and x.late_at <= at
    and x.late_since is null order by x.round, x.user_id
  loop
    update private.tontine_dues x set late_since = at, fine = d.late_fine where x.id = d.id;
    if d.late_fine > 0 then
      perform private.tontine_drop_begun(d.id);
      perform private.tontine_event(tid, 'fined', d.user_id, d.round, d.late_fine);
      perform private.tontine_says(t, 'tfine', private.name_in(t.conversation_id, d.user_id), d.late_fine::text);
    end if;
  end loop;
  update private.tontine_dues x set missed = true, ask_at = null from private.tontine_dues_now n
    where n.id = x.id and n.tontine_id = tid and n.status = 'pending' and not n.missed
      and n.late_since <= at - interval '48 hours';

  select x.* into r from private.tontine_rounds x where x.tontine_id = tid and x.status = 'open';
  if r.n is not null and not exists (
    select from private.tontine_dues_now x where x.tontine_id = tid and x.round = r.n and x.kind = 'contribution'
      and x.status <> 'paid' and not x.missed
      and (private.tontine_can_pay(r.recipient) or r.due_at + private.tontine_grace(t) > at - interval '48 hours')
  ) then
    update private.tontine_rounds x set status = 'closed' where x.tontine_id = tid and x.n = r.n;
    perform private.tontine_event(tid, 'round_closed', null, r.n);
    r := null;
  end if;

  -- Pays out closed rounds, including payments that arrived after the close. A receiver with unpaid dues has to wait.
  for d in select x.payment_id from private.tontine_dues_now x
    where x.tontine_id = tid and x.round_status = 'closed' and x.payment_status = 'held'
      and private.tontine_can_pay(x.recipient) and not exists (
        select from private.tontine_dues_now own where own.tontine_id = tid and own.user_id = x.recipient
          and own.kind = 'contribution' and own.status <> 'paid' and private.tontine_can_pay(own.recipient))
    order by x.payment_id
  loop
    perform private.pay_release(d.payment_id);
  end loop;

  -- A receiver who has not paid their own dues two weeks after the last date gets nothing more. The others get back what they
  -- paid for that turn, and nobody owes anything for it any longer. Whoever never received anything owes nothing either.
  if t.status = 'done'
    and (select max(x.due_at) from private.tontine_rounds x where x.tontine_id = tid) <= at - interval '14 days'
  then
    forfeited := array(select distinct x.round from private.tontine_dues_now x where x.tontine_id = tid
      and x.round_status = 'closed' and x.payment_status = 'held' and exists (
        select from private.tontine_dues_now own where own.tontine_id = tid and own.user_id = x.recipient
          and own.status = 'pending' and own.missed and private.tontine_can_pay(own.recipient)));
    for d in select x.* from private.tontine_dues_now x where x.tontine_id = tid and case
      when x.round = any (forfeited) then x.payment_status = 'held' or x.status = 'pending'
      else x.status = 'pending' and x.missed
        and (select bool_or(turn.n = any (forfeited)) and max(turn.told) = 0 from private.tontine_rounds turn
          where turn.tontine_id = tid and turn.recipient = x.user_id) end
      order by x.payment_id
    loop
      if d.payment_id is not null then
        perform private.pay_refund(d.payment_id);
        perform private.tontine_event(tid, 'returned', d.user_id, d.round);
      end if;
      perform private.tontine_drop_begun(d.id);
      delete from private.tontine_dues x where x.id = d.id;
    end loop;
  end if;

  for d in
    select x.n, x.recipient, x.told, sum(p.amount)::integer as got
    from private.tontine_rounds x join private.tontine_dues_now due on due.tontine_id = tid and due.round = x.n
    join public.payments p on p.id = due.payment_id and p.status in ('paying_out', 'completed')
    where x.tontine_id = tid group by x.n, x.recipient, x.told
    having sum(p.amount) > x.told and bool_and(p.status = 'completed') order by x.n
  loop
    update private.tontine_rounds x set told = d.got where x.tontine_id = tid and x.n = d.n;
    perform private.tontine_event(tid, 'paid_out', d.recipient, d.n, d.got - d.told);
    perform private.tontine_says(t, 'tdone', private.name_in(t.conversation_id, d.recipient), (d.got - d.told)::text);
  end loop;

  if t.status = 'active' and r.n is null then
    select x.* into r from private.tontine_rounds x where x.tontine_id = tid and x.status = 'pending' order by x.n limit 1;
    if r.due_at <= at then
      -- A round that opens late, after a slow round or an outage, still gives everybody the full grace period.
      r.due_at := case when r.due_at < at - interval '1 hour' then at else r.due_at end;
      perform private.tontine_opens(t, r);
    elsif r.n is null and not exists (
      select from private.tontine_dues_now x where x.tontine_id = tid and x.payment_status = 'paying_out'
    ) then
      update private.tontines x set status = 'done' where x.id = tid;
      perform private.tontine_event(tid, 'finished');
      perform private.tontine_says(t, 'tend', t.name);
    end if;
  end if;

  update private.tontines x set next_at = case x.status when 'forming' then x.start_at else least(
    (select min(coalesce(due.late_since + interval '48 hours', due.late_at)) from private.tontine_dues_now due
      where due.tontine_id = tid and due.kind = 'contribution' and due.status <> 'paid' and not due.missed
        and private.tontine_can_pay(due.recipient)),
    -- Checks again every hour, because nothing triggers a step when the team lifts a suspension.
    (select at + interval '1 hour' from private.tontine_dues_now due where due.tontine_id = tid
      and case when due.status = 'paid' then due.payment_status = 'held' and due.round_status = 'closed'
        else due.kind = 'contribution' and not due.missed and not private.tontine_can_pay(due.recipient) end limit 1),
    (select min(next.due_at) from private.tontine_rounds next where next.tontine_id = tid and next.status = 'pending'
      and not exists (select from private.tontine_rounds o where o.tontine_id = tid and o.status = 'open'))) end
  where x.id = tid;
end $$;
comment on function private.tontine_step(uuid, timestamptz) is
  'Does everything that is due in a tontine at this time. A repeated call changes nothing.';

create function private.tontine_paid(payment_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  p public.payments;
  d private.tontine_dues := private.due_of(payment_id);
  t private.tontines;
begin
  select x.* into p from public.payments x where x.id = tontine_paid.payment_id;
  select x.* into t from private.tontines x where x.id = d.tontine_id;
  if p.status = 'held' and (t.id is null or t.status = 'cancelled') then
    -- A member's dues are deleted with their account, even while somebody else is paying one.
    perform private.pay_refund(p.id);
    return;
  elsif t.id is null then
    return;
  elsif p.status = 'held' then
    update private.tontine_dues x set paid_at = now(), ask_at = null where x.id = d.id;
    perform private.tontine_drop_begun(d.id);
    perform private.tontine_event(t.id, 'paid', d.user_id, d.round);
    if p.payer <> d.user_id then
      perform private.tontine_says(t, 'tsponsor', private.name_in(t.conversation_id, p.payer),
        private.name_in(t.conversation_id, d.user_id));
    end if;
  elsif p.status = 'failed' and p.payer = d.user_id then
    perform private.tontine_event(t.id, 'attempt_failed', d.user_id, d.round);
  elsif p.status = 'refunded' and t.status <> 'cancelled' then
    -- The refund is never the member's own doing, so the grace period starts again.
    update private.tontine_dues x set paid_at = null,
      ask_at = case when not t.test and x.kind = 'contribution' and not x.missed then now() + interval '1 day' end,
      late_at = case when x.kind = 'contribution' then greatest(x.late_at, now() + private.tontine_grace(t)) end,
      late_since = case when x.late_since is not null then now() end where x.id = d.id;
    -- While the receiver is suspended, nobody is asked to pay again.
    perform private.tontine_event(t.id, case when private.tontine_can_pay(p.payee) then 'refunded' else 'returned' end,
      d.user_id, d.round);
  end if;
  perform private.tontine_step(t.id);
end $$;
comment on function private.tontine_paid(uuid) is
  'Called when the payment of a due was collected, paid out, failed or refunded.';

create function private.move_tontines() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  tid uuid;
begin
  for tid in select t.id from private.tontines t where t.next_at <= now() order by t.id limit 500 loop
    begin
      perform private.tontine_step(tid);
    exception when others then
      raise warning 'tontine %: %', tid, sqlerrm;
    end;
  end loop;
end $$;

-- Sends members one payment request a day, at the hour of the due date. Those who cannot get one can still pay in the app.
create function private.ask_for_dues() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  asked uuid[] := array(select d.id from private.tontine_dues d where d.ask_at <= now() order by d.ask_at limit 100);
  person uuid;
  d record;
  why text;
begin
  -- Locks all wallets before all tontines, in the same order as every other start of a payment.
  for person in select distinct x.user_id from private.tontine_dues x where x.id = any (asked) order by x.user_id loop
    perform private.lock_wallet(person);
  end loop;
  perform from private.tontines t where t.id in (select x.tontine_id from private.tontine_dues x where x.id = any (asked))
    order by t.id for no key update;
  for d in select x.* from private.tontine_dues x where x.id = any (asked) and x.ask_at <= now() loop
    why := null;
    begin
      perform private.pay_start(private.tontine_pay(d.id, d.user_id));
    exception when raise_exception or insufficient_privilege then
      why := substring(sqlerrm from '^.*(?:frozen|limit|mobile money).*$');
    end;
    if why is not null then
      -- Without a word, the member would learn of it from the fine.
      perform private.tontine_event(d.tontine_id, 'attempt_failed', d.user_id, d.round);
      perform private.push(d.user_id, jsonb_build_object('title', t.name, 'text', 'due',
        'data', jsonb_build_object('conversationId', t.conversation_id))) from private.tontines t where t.id = d.tontine_id;
    end if;
    update private.tontine_dues x set refusal = why, ask_at = d.ask_at
        + ceil(extract(epoch from now() - d.ask_at + interval '1 second') / 86400) * interval '1 day'
      where x.id = d.id;
  end loop;
end $$;

-- These are two jobs because each runs in one transaction, and they take their locks in a different order.
select cron.schedule('move-tontines', '* * * * *', 'select private.move_tontines()');
select cron.schedule('ask-for-dues', '* * * * *', 'select private.ask_for_dues()');

-- Procedures called by the app ---------------------------------------------------------------------------------------
-- The app recognises these errors by their exact words, including case.
create function private.need_wallet(person uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not private.can_receive(person) then
    raise exception 'no wallet';
  end if;
end $$;

create function private.tontine_to_change(tid uuid, by_owner boolean, variadic states text[]) returns private.tontines
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  t private.tontines;
begin
  select x.* into t from private.tontines x where x.id = tid for no key update;
  if not exists (select from private.tontine_members m where m.tontine_id = tid and m.user_id = me)
    or (by_owner and t.owner is distinct from me)
  then
    raise exception 'not allowed' using errcode = '42501';
  elsif t.status <> all (states) then
    raise exception '%', case when states = '{forming}' then 'already started' else 'not running' end;
  end if;
  return t;
end $$;
comment on function private.tontine_to_change(uuid, boolean, text[]) is
  'Locks and returns a tontine. Raises an error unless the caller may change it and it is in one of these states.';

create function public.tontine_create(
  p_name text, p_emoji text, p_amount integer, p_freq text, p_start timestamptz, p_max integer, p_order text, p_fine_mode text,
  p_fine_value integer, p_grace_hours integer, p_note text, p_max_hands integer, p_max_mult integer, p_fine_absent integer,
  p_fine_late_meeting integer, p_id uuid default null
) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  -- Phone clocks are sometimes wrong, and nobody could join a tontine that starts at once.
  start_at timestamptz := greatest(p_start, now() + interval '30 minutes');
  made uuid;
begin
  -- A retry after a lost response returns the existing tontine, also while the first request still runs.
  perform pg_advisory_xact_lock(hashtextextended('tontine ' || me, 0));
  if exists (select from private.tontines t where t.id = p_id and t.owner = me) then return p_id; end if;
  perform private.need_wallet(me);
  if p_amount::bigint * p_max_hands * p_max_mult * p_max_mult > 650000 then
    raise exception 'too large';
  elsif p_start > now() + interval '1 year' then
    raise exception 'starts too late';
  end if;
  insert into private.tontines as t (id, owner, name, emoji, note, amount, freq, max_members, turns, max_hands, max_mult,
      fine_mode, fine_value, grace_hours, fine_absent, fine_late, start_at, next_at)
    values (coalesce(p_id, gen_random_uuid()), me, trim(p_name), p_emoji, trim(coalesce(p_note, '')), p_amount, p_freq, p_max,
      p_order, p_max_hands, p_max_mult, p_fine_mode, p_fine_value, p_grace_hours, p_fine_absent, p_fine_late_meeting, start_at, start_at)
    returning t.id into made;
  insert into private.tontine_members (tontine_id, user_id) values (made, me);
  perform private.tontine_event(made, 'created', me);
  update private.tontines t set conversation_id = public.create_group(t.name) where t.id = made;
  return made;
end $$;

create function public.tontine_preview(p_code text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('id', t.id, 'emoji', t.emoji, 'name', t.name, 'amount', t.amount, 'freq', t.freq,
    'members', (select count(*) from private.tontine_members m where m.tontine_id = t.id), 'max', t.max_members,
    'startAt', t.start_at, 'note', t.note, 'fineMode', t.fine_mode, 'fineValue', t.fine_value, 'graceHours', t.grace_hours,
    'fineAbsent', t.fine_absent, 'fineLate', t.fine_late, 'maxHands', t.max_hands, 'maxMult', t.max_mult, 'test', t.test,
    'joined', exists (select from private.tontine_members m where m.tontine_id = t.id and m.user_id = private.me()),
    'status', t.status)
  from private.tontines t where t.code = upper(trim(p_code)) and private.me() is not null
$$;

create function private.check_share(t private.tontines, hands integer, mult integer, person uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if (hands between 1 and t.max_hands and mult between 1 and t.max_mult) is not true then
    raise exception 'bad share';
  elsif hands + (select coalesce(sum(m.hands), 0) from private.tontine_members m
    where m.tontine_id = t.id and m.user_id <> person) > 60
  then
    raise exception 'too many hands';
  end if;
end $$;

create function public.tontine_join(p_code text, p_hands integer default 1, p_mult integer default 1) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  t private.tontines;
begin
  select x.* into t from private.tontines x where x.code = upper(trim(p_code)) for no key update;
  if t.id is null then
    raise exception 'not found';
  elsif exists (select from private.tontine_members m where m.tontine_id = t.id and m.user_id = me) then
    return t.id;
  elsif exists (select from private.group_bans b where b.conversation_id = t.conversation_id and b.user_id = me) then
    raise exception 'not allowed' using errcode = '42501';
  elsif t.status <> 'forming' then
    raise exception 'already started';
  elsif (select count(*) from private.tontine_members m where m.tontine_id = t.id) >= t.max_members then
    raise exception 'full';
  end if;
  perform private.need_wallet(me);
  perform private.check_share(t, p_hands, p_mult, me);
  insert into private.tontine_members (tontine_id, user_id, hands, mult) values (t.id, me, p_hands, p_mult);
  perform private.tontine_event(t.id, 'joined', me);
  if t.conversation_id is not null
    and cardinality(private.let_in(t.conversation_id, array[me], by_choice => true)) > 0
  then
    perform private.say(t.conversation_id, 'joined', private.name_in(t.conversation_id, me));
  end if;
  return t.id;
end $$;

create function public.tontine_set_share(tid uuid, p_hands integer, p_mult integer) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  t private.tontines := private.tontine_to_change(tid, false, 'forming');
begin
  perform private.check_share(t, p_hands, p_mult, private.me());
  update private.tontine_members m set hands = p_hands, mult = p_mult, new_phone_at = default
    where m.tontine_id = tid and m.user_id = private.me() and (m.hands, m.mult) <> (p_hands, p_mult);
  if found then
    perform private.tontine_event(tid, 'share', private.me());
  end if;
end $$;

create function private.tontine_loses(t private.tontines, person uuid, how text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
begin
  delete from private.tontine_members m where m.tontine_id = t.id and m.user_id = person;
  if not found then
    return;
  end if;
  perform private.tontine_event(t.id, how, person);
  if private.is_member(t.conversation_id, person) then
    perform private.say(t.conversation_id, how, private.name_in(t.conversation_id, me),
      case when how = 'removed' then private.name_in(t.conversation_id, person) end);
    delete from public.conversation_members m where m.conversation_id = t.conversation_id and m.user_id = person;
  end if;
end $$;

create function public.tontine_leave(tid uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  t private.tontines := private.tontine_to_change(tid, false, 'forming');
begin
  if t.owner = private.me() then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  perform private.tontine_loses(t, private.me(), 'left');
end $$;

create function public.tontine_remove(tid uuid, who uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  t private.tontines := private.tontine_to_change(tid, true, 'forming');
begin
  if who = t.owner then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  perform private.tontine_loses(t, who, 'removed');
end $$;

create function public.tontine_cancel(tid uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.tontine_cancels(private.tontine_to_change(tid, true, 'forming'));
end $$;

create function public.tontine_start_now(tid uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  t private.tontines := private.tontine_to_change(tid, true, 'forming');
begin
  if (select count(*) < 3 from private.tontine_members m where m.tontine_id = tid) then
    raise exception 'too few members';
  end if;
  update private.tontines x set start_at = now() where x.id = tid;
  perform private.tontine_step(tid);
end $$;

-- Rules that are left out stay as they are.
create function public.tontine_update_rules(
  tid uuid, p_fine_mode text default null, p_fine_value integer default null, p_grace_hours integer default null,
  p_fine_absent integer default null, p_fine_late_meeting integer default null
) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  t private.tontines := private.tontine_to_change(tid, true, 'forming', 'active');
  changed private.tontines;
begin
  update private.tontines x set fine_mode = coalesce(p_fine_mode, t.fine_mode),
    fine_value = coalesce(p_fine_value, t.fine_value), grace_hours = coalesce(p_grace_hours, t.grace_hours),
    fine_absent = coalesce(p_fine_absent, t.fine_absent), fine_late = coalesce(p_fine_late_meeting, t.fine_late)
    where x.id = tid returning x.* into changed;
  if changed is distinct from t then
    insert into private.tontine_old_rules (tontine_id, fine_mode, fine_value, grace_hours, fine_absent, fine_late)
      values (tid, t.fine_mode, t.fine_value, t.grace_hours, t.fine_absent, t.fine_late);
    perform private.tontine_event(tid, 'rules', t.owner);
    perform private.tontine_says(t, 'trules', private.name_in(t.conversation_id, t.owner));
  end if;
end $$;

create function public.tontine_mark(tid uuid, p_round integer, who uuid, p_status text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  t private.tontines := private.tontine_to_change(tid, true, 'active', 'done');
  r private.tontine_rounds;
  d record;
  worth integer;
begin
  select x.* into r from private.tontine_rounds x where x.tontine_id = tid and x.n = p_round and x.status <> 'pending'
    -- Only the current and the previous meeting can still be fined.
    and x.n >= (select max(o.n) - 1 from private.tontine_rounds o where o.tontine_id = tid and o.status <> 'pending');
  if r.n is null or not exists (select from private.tontine_members m where m.tontine_id = tid and m.user_id = who) then
    raise exception 'not allowed' using errcode = '42501';
  elsif exists (select from private.tontine_marks m
    where m.tontine_id = tid and m.round = p_round and m.user_id = who and m.status = p_status)
  then
    return;
  end if;
  select x.* into d from private.tontine_dues_now x
    where x.tontine_id = tid and x.round = p_round and x.user_id = who and x.kind <> 'contribution';
  if d.status <> 'pending' then
    raise exception 'already paid';
  end if;
  insert into private.tontine_marks as m (tontine_id, round, user_id, status) values (tid, p_round, who, p_status)
    on conflict (tontine_id, round, user_id) do update set status = excluded.status;
  if d.id is not null then
    perform private.tontine_drop_begun(d.id);
    delete from private.tontine_dues x where x.id = d.id;
  end if;
  worth := case p_status when 'absent' then r.fine_absent when 'late' then r.fine_late else 0 end;
  -- The receiver would pay the fine to themselves.
  if worth > 0 and who <> r.recipient then
    insert into private.tontine_dues (tontine_id, round, user_id, kind, amount)
      values (tid, p_round, who, 'fine_' || p_status, worth);
    perform private.tontine_event(tid, 'meeting_fine', who, p_round, worth);
    perform private.tontine_says(t, 'tmeet', private.name_in(t.conversation_id, who), p_status || ':' || worth);
  end if;
end $$;

-- Paying -------------------------------------------------------------------------------------------------------------
create function private.tontine_pay(did uuid, payer uuid) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  t private.tontines;
  d record;
begin
  select x.* into t from private.tontines x join private.tontine_dues y on y.tontine_id = x.id where y.id = did
    for no key update of x;
  select x.* into d from private.tontine_dues_now x where x.id = did;
  if d.id is null then
    raise exception 'not found';
  elsif d.status = 'paid' then
    raise exception 'already paid';
  elsif d.recipient = payer then
    raise exception 'not allowed' using errcode = '42501';
  elsif t.status not in ('active', 'done') or t.test = private.payments_are_live() or not private.tontine_can_pay(d.recipient) then
    raise exception 'cannot pay now';
  end if;
  return private.pay_make('tontine', d.amount + d.fine, payer, d.recipient, jsonb_build_object('what', t.name),
    subject => 'due ' || did, hold => true);
end $$;

create function public.tontine_pay_now(did uuid) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
begin
  if not exists (select from private.tontine_dues d where d.id = did and d.user_id = me) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  return private.tontine_pay(did, me);
end $$;

create function public.tontine_sponsor_code(did uuid) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  code text;
begin
  update private.tontine_dues d set sponsor_code = coalesce(d.sponsor_code, private.random_code(10))
    where d.id = did and d.user_id = private.me_active() and d.paid_at is null returning d.sponsor_code into code;
  if code is null then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  return code;
end $$;

create function public.tontine_sponsor_preview(p_code text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('emoji', t.emoji, 'name', t.name, 'member', m.name, 'round', d.round, 'kind', d.kind,
    'amount', d.amount + d.fine, 'test', t.test, 'status', d.status, 'tstatus', t.status)
  from private.tontine_dues_now d join private.tontines t on t.id = d.tontine_id left join public.profiles m on m.id = d.user_id
  where d.sponsor_code = upper(trim(p_code)) and private.me() is not null
$$;

create function public.tontine_sponsor_pay(p_code text) returns uuid
language sql volatile security definer set search_path = '' as $$
  select private.tontine_pay(
    (select d.id from private.tontine_dues d where d.sponsor_code = upper(trim(p_code))), private.me_active())
$$;

-- Reading ------------------------------------------------------------------------------------------------------------
create function public.my_tontines() returns table (
  id uuid, emoji text, name text, amount integer, freq text, members integer, max_members integer, status text,
  start_at timestamptz, owed_count integer, owed_total integer, receive_at timestamptz
) language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  tid uuid;
begin
  for tid in select t.id from private.tontines t join private.tontine_members m on m.tontine_id = t.id and m.user_id = me
    where t.next_at <= now() order by t.id
  loop
    perform private.tontine_step(tid);
  end loop;
  return query select t.id, t.emoji, t.name, t.amount, t.freq,
    (select count(*)::integer from private.tontine_members x where x.tontine_id = t.id), t.max_members, t.status, t.start_at,
    owed.count, owed.total,
    (select min(r.due_at) from private.tontine_rounds r
      where r.tontine_id = t.id and r.recipient = me and r.status <> 'closed')
  from private.tontine_members m join private.tontines t on t.id = m.tontine_id
  cross join lateral (
    select count(*)::integer as count, coalesce(sum(d.amount + d.fine), 0)::integer as total
    from private.tontine_dues_now d where d.tontine_id = t.id and d.user_id = me and d.status <> 'paid'
      and private.tontine_can_pay(d.recipient)
  ) owed
  where m.user_id = me
  order by array_position('{active,forming,done,cancelled}', t.status), owed.count = 0, t.created_at desc;
end $$;

create function private.tontine_log(tid uuid, before bigint) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('id', e.id, 'at', e.at, 'kind', e.kind, 'userName', p.name, 'round', e.round,
    'info', case when e.amount is not null then jsonb_build_object('amount', e.amount) end) order by e.id desc), '[]')
  from (
    select x.* from private.tontine_events x where x.tontine_id = tid and (before is null or x.id < before)
    order by x.id desc limit 300
  ) e left join public.profiles p on p.id = e.user_id
$$;

create function public.tontine_older_events(tid uuid, before bigint) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  if not exists (select from private.tontine_members m where m.tontine_id = tid and m.user_id = private.me()) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  return private.tontine_log(tid, before);
end $$;
comment on function public.tontine_older_events(uuid, bigint) is
  'Up to 300 lines of the log before this one, the newest first. tontine_view has the last 300.';

create function public.tontine_view(tid uuid) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  t private.tontines;
begin
  if not exists (select from private.tontine_members m where m.tontine_id = tid and m.user_id = me) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  -- No payment provider reports on simulated payments. Without this call they would wait for the next cron run.
  perform private.pay_advance(d.payment_id) from private.tontine_dues_now d join private.tontines x on x.id = d.tontine_id and x.test
    where d.tontine_id = tid and d.payment_status in ('paying_out', 'refunding');
  perform private.tontine_step(tid) from private.tontines x where x.id = tid and x.next_at <= now();
  select x.* into t from private.tontines x where x.id = tid;
  return jsonb_build_object(
    'tontine', jsonb_build_object('id', t.id, 'name', t.name, 'emoji', t.emoji, 'amount', t.amount, 'freq', t.freq,
      'status', t.status, 'max', t.max_members, 'note', t.note, 'startAt', t.start_at, 'code', t.code, 'owner', t.owner,
      'conversationId', case when private.is_member(t.conversation_id, me) then t.conversation_id end,
      'roundsTotal', (select nullif(count(*), 0) from private.tontine_rounds r where r.tontine_id = tid),
      'currentRound', (select coalesce(max(r.n), 0) from private.tontine_rounds r
        where r.tontine_id = tid and r.status <> 'pending'),
      'maxHands', t.max_hands, 'maxMult', t.max_mult, 'fineMode', t.fine_mode, 'fineValue', t.fine_value,
      'graceHours', t.grace_hours, 'fineAbsent', t.fine_absent, 'fineLate', t.fine_late, 'test', t.test),
    'me', jsonb_build_object('id', me, 'isOwner', t.owner is not distinct from me),
    'members', (
      select jsonb_agg(jsonb_build_object('id', m.user_id, 'name', p.name, 'position', m.position, 'hands', m.hands,
        'mult', m.mult,
        'strikes', (select count(*) from private.tontine_dues d where d.tontine_id = tid and d.user_id = m.user_id and d.missed),
        'received', exists (select from private.tontine_rounds r
          where r.tontine_id = tid and r.recipient = m.user_id and r.told > 0)) order by m.position, m.joined_at)
      from private.tontine_members m join public.profiles p on p.id = m.user_id where m.tontine_id = tid),
    'rounds', (
      select coalesce(jsonb_agg(jsonb_build_object('n', r.n, 'status', r.status, 'recipient', r.recipient,
        'recipientName', p.name, 'expected', r.expected, 'paid', dues.paid, 'total', dues.total, 'dueAt', r.due_at,
        'pot', dues.pot) order by r.n), '[]')
      from private.tontine_rounds r left join public.profiles p on p.id = r.recipient
      cross join lateral (
        select count(*) filter (where d.kind = 'contribution') as total,
          count(*) filter (where d.kind = 'contribution' and d.status = 'paid') as paid,
          coalesce(sum(d.amount + d.fine) filter (where d.payment_status in ('paying_out', 'completed')), 0) as pot
        from private.tontine_dues_now d where d.tontine_id = tid and d.round = r.n
      ) dues where r.tontine_id = tid),
    'mine', (
      select coalesce(jsonb_agg(jsonb_build_object('id', d.id, 'round', d.round, 'kind', d.kind, 'status', d.status,
        'paymentStatus', d.payment_status, 'paymentId', case when d.payer = me then d.payment_id end, 'amount', d.amount,
        'fine', d.fine, 'defaulted', d.missed, 'payeeName', p.name,
        'refusal', case when d.refusal <> 'wallet frozen' or (private.rules_of(me)).frozen then d.refusal end,
        'deadlineAt', case when d.kind = 'contribution' then r.due_at end, 'paidByName', sponsor.name, 'paidAt', d.paid_at)
        order by d.round, d.kind), '[]')
      from private.tontine_dues_now d join private.tontine_rounds r on r.tontine_id = tid and r.n = d.round
      left join public.profiles p on p.id = d.recipient
      left join public.profiles sponsor on sponsor.id = d.payer and sponsor.id <> me and d.status = 'paid'
      where d.tontine_id = tid and d.user_id = me and (d.status <> 'pending' or private.tontine_can_pay(d.recipient))),
    'current', (
      select coalesce(jsonb_agg(jsonb_build_object('userId', d.user_id, 'name', p.name, 'status', d.status,
        'defaulted', d.missed, 'fine', d.fine, 'paidByName', sponsor.name) order by m.position), '[]')
      from private.tontine_dues_now d join public.profiles p on p.id = d.user_id
      join private.tontine_members m on m.tontine_id = tid and m.user_id = d.user_id
      left join public.profiles sponsor on sponsor.id = d.payer and sponsor.id <> d.user_id and d.status = 'paid'
      where d.tontine_id = tid and d.round_status = 'open' and d.kind = 'contribution'),
    'attendance', (
      select coalesce(jsonb_agg(jsonb_build_object('round', m.round, 'userId', m.user_id, 'status', m.status)), '[]')
      from private.tontine_marks m where m.tontine_id = tid),
    'events', private.tontine_log(tid, null));
end $$;

create function private.undecided_dues() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select p.id from private.suspensions s join public.profiles x on x.phone = s.phone
  join public.payments p on p.payee = x.id and p.kind = 'tontine' and p.status = 'held'
  cross join private.due_of(p.id) d join private.tontine_rounds r on r.tontine_id = d.tontine_id and r.n = d.round
  where r.status = 'closed'
$$;
comment on function private.undecided_dues() is
  'Held payments that only wait for a receiver who is suspended. The team can give them to the receiver, or refund them.';

create function private.tontine_obstacle(person uuid) returns text
language sql stable security definer set search_path = '' as $$
  select 'money_in_flight' where exists (
    select from private.tontine_members m join private.tontines t on t.id = m.tontine_id
    where m.user_id = person and t.status = 'active')
  -- Somebody else may have paid this person's due, and the money is still held.
  or exists (select from private.tontine_dues_now d where d.user_id = person and d.payment_status <> 'completed')
$$;

grant execute on function
  public.tontine_create(text, text, integer, text, timestamptz, integer, text, text, integer, integer, text, integer, integer,
    integer, integer, uuid),
  public.tontine_preview(text), public.tontine_join(text, integer, integer), public.tontine_set_share(uuid, integer, integer),
  public.tontine_leave(uuid), public.tontine_remove(uuid, uuid), public.tontine_cancel(uuid), public.tontine_start_now(uuid),
  public.tontine_update_rules(uuid, text, integer, integer, integer, integer), public.tontine_mark(uuid, integer, uuid, text),
  public.tontine_pay_now(uuid), public.tontine_sponsor_code(uuid), public.tontine_sponsor_preview(text),
  public.tontine_sponsor_pay(text), public.my_tontines(), public.tontine_view(uuid),
  public.tontine_older_events(uuid, bigint)
  to authenticated;
