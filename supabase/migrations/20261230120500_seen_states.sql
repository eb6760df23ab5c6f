-- Whoever replaces, decides or agrees to something says what their screen showed, and is refused if it has changed since.

create function private.check_seen(seen anyelement, present anyelement) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if seen <> present then
    raise exception 'changed meanwhile';
  end if;
end $$;
comment on function private.check_seen(anyelement, anyelement) is
  'Refuses a change by somebody whose screen showed another state than the present one. Null, which older apps send, passes.';

drop function public.rename_group(uuid, text);
create function public.rename_group(conv uuid, new_title text, seen text default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'info');
begin
  if chat.title <> trim(new_title) then
    perform private.check_seen(seen, chat.title);
    update public.conversations c set title = trim(new_title) where c.id = conv;
    perform private.say(conv, 'renamed', private.name_in(conv, private.me()), trim(new_title));
  end if;
end $$;

drop function public.set_group_description(uuid, text);
create function public.set_group_description(conv uuid, txt text, seen text default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'info');
begin
  if chat.description <> trim(txt) then
    perform private.check_seen(seen, chat.description);
    update public.conversations c set description = trim(txt) where c.id = conv;
    perform private.say(conv, 'description', private.name_in(conv, private.me()));
  end if;
end $$;

drop function public.set_group_notice(uuid, text);
create function public.set_group_notice(conv uuid, txt text, seen text default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  chat public.conversations := private.chat_to_change(conv, 'admin');
begin
  if chat.notice <> trim(txt) then
    perform private.check_seen(seen, chat.notice);
    update public.conversations c set notice = trim(txt) where c.id = conv;
    if trim(txt) <> '' then
      perform private.say(conv, 'notice', private.name_in(conv, private.me()), trim(txt));
    end if;
  end if;
end $$;

drop function public.pay_act(text, uuid);
create function public.pay_act(action text, pid uuid, seen timestamptz default null) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  p public.payments;
  e public.escrows;
  judges boolean;
  decides boolean := false;
  waits boolean;
begin
  select x.* into p from public.payments x where x.id = pid;
  select x.* into e from public.escrows x where x.payment_id = pid;
  -- Team members cannot decide about their own payments.
  judges := p.id is not null and me is distinct from p.payer and me is distinct from p.payee and private.is_staff(me);
  if (judges or me = p.payer or me = p.payee) is not true then
    raise exception 'no such payment' using errcode = 'PT404';
  elsif action <> 'status' then
    perform private.me_active();
  end if;
  if judges and action in ('release', 'refund') then
    -- When two team members decide at the same time, only the first decision counts.
    decides := (private.lock_payment(pid)).status = 'held';
    if decides then
      -- The other side may have answered since the team member read the dispute.
      perform private.check_seen(seen, (select x.updated_at from public.escrows x where x.payment_id = pid));
    end if;
  end if;
  if action = 'start' and me = p.payer then
    perform private.pay_start(pid);
  elsif action = 'cancel' and me = p.payer then
    update public.payments x set status = 'cancelled' where x.id = pid and x.status = 'created';
  elsif action = 'release' and (judges or me = e.buyer) then
    perform private.pay_release(pid, me);
  elsif action = 'refund' and (judges or me = e.seller) then
    perform private.pay_refund(pid, me);
  elsif action <> 'status' then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  waits := (private.pay_advance(pid)).id is not null;
  select x.* into p from public.payments x where x.id = pid;
  if decides then
    perform private.log_admin('dispute_' || action, 'payment', pid, private.reference(pid),
      jsonb_build_object('amount', p.amount, 'test', p.test));
  end if;
  return jsonb_build_object(
    'waits', waits,
    'payment', jsonb_build_object('id', p.id, 'status', p.status, 'test', p.test, 'amount', p.amount, 'error', p.error,
      'payer', p.payer, 'payee', p.payee,
      'details', p.details || coalesce((
        select jsonb_build_object('receipt', coalesce(t.receipt, private.reference(p.id)))
        from private.transfers t where t.id = p.id and t.state = 'done' and me = p.payer), '{}')));
end $$;
comment on function public.pay_act(text, uuid, timestamptz) is
  'Runs start, cancel, status, release or refund for the edge function ruzu-pay, on behalf of its caller. Only a payment that '
  'never started can be cancelled. `seen` is the `updated_at` of the dispute that the team decides. `waits` means that the '
  'payment provider must be asked now.';

drop function public.tontine_join(text, integer, integer);
-- `seen` has the fines as in tontine_preview: the creator can change them until the start and after it.
create function public.tontine_join(
  p_code text, p_hands integer default 1, p_mult integer default 1, seen jsonb default null
) returns uuid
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
  perform private.check_seen(seen, jsonb_build_object('fineMode', t.fine_mode, 'fineValue', t.fine_value,
    'graceHours', t.grace_hours, 'fineAbsent', t.fine_absent, 'fineLate', t.fine_late));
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

-- A limit that is left out stays as it is: another device may have lowered it.
create or replace function public.wallet_set_limits(p_per integer, p_daily integer, p_pin text default null) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  old private.wallet_rules := private.lock_wallet(me);
  proof text;
  starts timestamptz;
begin
  p_per := coalesce(p_per, old.per_limit);
  p_daily := coalesce(p_daily, old.daily_limit);
  if p_per < 50 or p_per > p_daily or p_daily > 1000000 then
    raise exception 'bad limits';
  end if;
  if p_per > old.per_limit or p_daily > old.daily_limit then
    if public.has_pin() then
      proof := case when p_pin is null then 'wrong' else public.check_pin(p_pin) end;
      if proof <> 'ok' then
        return proof;
      end if;
    end if;
    -- Repeating or lowering a pending request does not restart the waiting time.
    starts := case when p_per <= old.next_per and p_daily <= old.next_daily then old.next_at end;
    starts := coalesce(starts, now() + interval '24 hours');
  end if;
  update private.wallet_rules w set per_limit = least(p_per, old.per_limit), daily_limit = least(p_daily, old.daily_limit),
    next_per = p_per, next_daily = p_daily, next_at = starts where w.user_id = me;
  return case when starts is null then 'saved' else 'pending' end;
end $$;

-- A code that another device has replaced stays: it may already be printed.
drop function public.pay_code_rotate();
create function public.pay_code_rotate(seen text default null) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
begin
  update private.pay_codes c set code = default, created_at = now()
    where c.owner = me and c.amount is null and c.code = coalesce(seen, c.code);
  return public.pay_code_mine();
end $$;

-- Rules that are left out stay as they are: somebody else on the team may have changed them.
create or replace function public.admin_badge_rules_set(rules jsonb) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  part text;
begin
  foreach part in array array['earned', 'paid'] loop
    if jsonb_typeof(rules -> part) <> 'object' or jsonb_typeof(rules -> part -> 'enabled') <> 'boolean'
      or pg_column_size(rules -> part) > 2000
      or (rules -> part) - 'enabled' @? '$.* ? (@.type() != "number" || @ < 0)'
    then
      raise exception 'rules are numbers';
    end if;
    update private.settings s set value = s.value::jsonb || coalesce(rules -> part, '{}') where s.name = 'badge_' || part;
  end loop;
  perform private.log_admin('badge_rules', null, null, null);
  return public.admin_badge_rules_get();
end $$;

grant execute on function
  public.rename_group(uuid, text, text), public.set_group_description(uuid, text, text),
  public.set_group_notice(uuid, text, text), public.pay_act(text, uuid, timestamptz),
  public.tontine_join(text, integer, integer, jsonb), public.pay_code_rotate(text)
  to authenticated;
