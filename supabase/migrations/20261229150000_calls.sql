-- Calls know which device leaves them, for whom they still ring, and who ended them.

alter table private.call_people add column visit uuid;
comment on column private.call_people.visit is
  'Chosen by the device on which this person answered last. A request to leave from an earlier visit, or from another of '
  'their devices, changes nothing.';
alter table public.calls add column ended_by text check (ended_by in ('host', 'time'));
comment on column public.calls.ended_by is 'Set if a host or the time limit ended the call.';

drop function public.answer_call(uuid);
create function public.answer_call(cid uuid, visit uuid default null, moves boolean default false) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  call public.calls := private.call_to_change(cid);
  mine private.call_people;
begin
  select p.* into mine from private.call_people p where p.call_id = cid and p.user_id = me;
  if mine.user_id is null or mine.state = 'removed' then
    raise exception 'not allowed' using errcode = '42501';
  elsif call.ended_at is not null then
    raise exception 'the call is over';
  -- Phones repeat this request on a slow network, and one of the two may arrive after they have left.
  elsif mine.state <> 'in' and answer_call.visit = mine.visit then
    return true;
  -- The same device asks again when a bad network lost the first response.
  elsif mine.state = 'in' and mine.alive_at > now() - interval '25 seconds' and not moves
    and mine.session_id is distinct from private.session_id() then
    return false;
  elsif call.locked and mine.joined_at is null then
    raise exception 'the call is locked';
  elsif private.is_full(cid, me) then
    raise exception 'call_full';
  end if;
  update private.call_people p set state = 'in', left_at = null, alive_at = now(),
      joined_at = coalesce(p.joined_at, clock_timestamp()),
      session_id = case when p.user_id = me then private.session_id() end,
      visit = case when p.user_id = me then answer_call.visit end
    where p.call_id = cid and (p.user_id = me or (call.status = 'ringing' and p.user_id = call.caller));
  update public.calls c set status = 'accepted', answered_at = clock_timestamp() where c.id = cid and c.status = 'ringing';
  perform private.stop_ringing(cid, array[me], 'accepted');
  return true;
end $$;
comment on function public.answer_call(uuid, uuid, boolean) is
  'Returns false if the caller is already in the call on another device, unless they move it here.';

drop function public.call_alive(uuid);
create function public.call_alive(cid uuid, visit uuid default null) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  update private.call_people p set alive_at = now()
    where p.call_id = cid and p.user_id = private.me() and p.state = 'in' and (call_alive.visit <> p.visit) is not true;
  return found or not exists (
    select from private.call_people p where p.call_id = cid and p.user_id = private.me() and p.state = 'in');
end $$;
comment on function public.call_alive(uuid, uuid) is 'Returns false if the caller takes part in the call on another device.';

create function public.call_rings_me(cid uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.call_people p
    where p.call_id = cid and p.user_id = private.me()
      -- Somebody whose phone fell silent without leaving can be invited again.
      and (p.state = 'ringing' or p.state = 'in' and p.alive_at < p.rung_at))
$$;
comment on function public.call_rings_me(uuid) is
  'False once the caller has answered or declined the call, on any device. For devices that may miss the notification of it.';

-- A phone that leaves ends the call for the others only if nobody remains, or can still answer, for them to talk to.
drop function public.finish_call(uuid, text);
create function public.finish_call(cid uuid, how text, visit uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me();
  call public.calls := private.call_to_change(cid);
  mine private.call_people;
begin
  select p.* into mine from private.call_people p where p.call_id = cid and p.user_id = me;
  if mine.user_id is null or how is null or how not in ('ended', 'declined', 'missed') then
    raise exception 'not allowed' using errcode = '42501';
  elsif call.ended_at is not null then
    return;
  elsif mine.state = 'in' and not (how <> 'ended' and call.status = 'accepted' and mine.alive_at < mine.rung_at) then
    if call.status = 'ringing' then
      perform private.end_call(cid, case how when 'missed' then 'missed' else 'cancelled' end);
    elsif finish_call.visit <> mine.visit or (how <> 'ended' and me <> call.caller) then
      -- This comes from another device of the same user, or from before they came back.
      return;
    elsif private.others_in(cid, me) <= (case when private.is_ringing(cid) then 0 else 1 end) then
      perform private.end_call(cid, 'ended');
    else
      update private.call_people p set state = 'left', left_at = clock_timestamp() where p.call_id = cid and p.user_id = me;
    end if;
  elsif mine.state in ('ringing', 'in') then
    -- "in": their phone fell silent without leaving, and they decline to come back.
    if finish_call.visit = mine.visit then
      -- They have left, and somebody invites them again.
      return;
    elsif how = 'ended' then
      how := 'declined';
    end if;
    update private.call_people p set state = how, left_at = clock_timestamp() where p.call_id = cid and p.user_id = me;
    perform private.stop_ringing(cid, array[me], how);
    if call.status = 'ringing' and not exists (
      select from private.call_people p where p.call_id = cid and p.state = 'ringing'
    ) then
      perform private.end_call(cid, case (select count(*) from private.call_people p where p.call_id = cid)
        when 2 then how else 'missed' end);
    elsif call.status = 'accepted' and not private.is_ringing(cid)
      and (select count(*) from private.call_people p where p.call_id = cid and p.state = 'in') < 2 then
      perform private.end_call(cid, 'ended');
    end if;
  end if;
  -- Their phone has been in the media room since it rang, and could go on listening.
  if exists (select from public.calls c where c.id = cid and c.ended_at is null) then
    perform private.call_function('ruzu-hang-up');
  end if;
end $$;

-- Records a host's action in a room, or returns why it is refused. The edge function ruzu-call-host calls this before it
-- changes the media room.
create or replace function public.call_host(person uuid, room text, action text, target uuid) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  cid uuid := case when room like 'call-%' then substr(room, 6)::uuid end;
  s record;
begin
  perform private.call_to_change(cid);
  perform from public.call_links l where l.room = call_host.room for update;
  select x.* into s from private.room_standing(room, person) x;
  if s.owner is null or private.suspended(person) or (case
    -- Each phone counts down by itself from the arrival of its access token, so a report may come up to 5 seconds early.
    when action = 'time_up' then s.joined and private.is_time_up(s.since - interval '5 seconds')
    when action = 'demote' then s.is_host and person = s.owner
    when action = 'remove' then s.is_host and target not in (s.owner, person)
      and (person = s.owner or target <> all (s.hosts))
    else s.is_host
  end) is not true then
    return '{"refused": "not_allowed"}';
  elsif s.ended then
    return '{"refused": "ended"}';
  end if;
  if action in ('promote', 'demote') then
    update private.call_people p set is_host = action = 'promote'
      where p.call_id = cid and p.user_id = target and p.state <> 'removed';
    update public.call_admissions a set is_host = action = 'promote'
      where a.room = call_host.room and a.user_id = target and a.state = 'admitted';
  elsif action = 'remove' then
    update private.call_people p set state = 'removed', is_host = false, left_at = clock_timestamp()
      where p.call_id = cid and p.user_id = target;
    update public.call_admissions a set state = 'removed', is_host = false where a.room = call_host.room and a.user_id = target;
  elsif action in ('lock', 'unlock') then
    update public.calls c set locked = action = 'lock' where c.id = cid;
    update public.call_links l set locked = action = 'lock' where l.room = call_host.room;
  elsif action in ('end', 'time_up') then
    -- Phones learn the reason with the end itself.
    update public.calls c set ended_by = case action when 'end' then 'host' else 'time' end where c.id = cid;
    perform private.end_call(cid, case c.status when 'ringing' then 'cancelled' else 'ended' end)
      from public.calls c where c.id = cid;
    -- After the time limit, the next person who joins starts a new call.
    update public.call_links l set started_at = null, ended_at = case action when 'end' then clock_timestamp() end
      where l.room = call_host.room;
  end if;
  return '{}';
end $$;

grant execute on function
  public.answer_call(uuid, uuid, boolean), public.call_alive(uuid, uuid), public.call_rings_me(uuid),
  public.finish_call(uuid, text, uuid)
  to authenticated;
