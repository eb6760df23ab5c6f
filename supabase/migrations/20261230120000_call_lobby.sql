-- Hosts see who still waits for them, and whose phones only ring.

create table private.call_waits (
  admission_id uuid primary key references public.call_admissions on delete cascade,
  seen_at timestamptz not null default now()
);
comment on table private.call_waits is
  'When the app of somebody who waits for the host of a call last asked about it. Apart from call_admissions, because the '
  'live feed sends each change of that one.';

-- Waiting apps ask every 5 seconds, but only once a minute while a browser hides them.
create function private.still_waits(admission uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.call_waits w where w.admission_id = admission and w.seen_at > now() - interval '90 seconds')
$$;

create function private.see_waiting(room text, person uuid) returns void
language sql volatile security definer set search_path = '' as $$
  insert into private.call_waits as w (admission_id)
    select a.id from public.call_admissions a
    where a.room = see_waiting.room and a.user_id = person and a.state = 'waiting'
    on conflict (admission_id) do update set seen_at = now() where w.seen_at < now() - interval '15 seconds'
$$;

create or replace function public.call_room_access(room text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  s record;
begin
  select x.* into s from private.room_standing(room, private.me()) x;
  if s.owner is null then
    raise exception 'not allowed' using errcode = '42501';
  elsif s.state = 'waiting' then
    perform private.see_waiting(room, private.me());
  end if;
  return jsonb_build_object('host', s.is_host, 'owner', s.owner, 'hosts', s.hosts, 'locked', s.locked,
    'banned', s.state is not distinct from 'removed', 'admission', nullif(s.state, 'removed'), 'ended', s.ended,
    'joined', s.joined, 'ringing', array(select p.user_id from private.call_people p
      where s.is_host and p.state = 'ringing' and p.call_id = substring(room from '^call-(.*)')::uuid));
end $$;

drop function public.request_call_admission(text);
create function public.request_call_admission(room text, waits boolean default true) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  s record;
  answer text;
begin
  if not waits then
    -- The live feed tells the hosts about this change.
    update public.call_admissions a set asked_at = now()
      where a.room = request_call_admission.room and a.user_id = me and a.state = 'waiting';
    delete from private.call_waits w using public.call_admissions a
      where a.id = w.admission_id and a.room = request_call_admission.room and a.user_id = me;
    return 'cancelled';
  end if;
  perform from public.call_links l where l.room = request_call_admission.room for update;
  select x.* into s from private.room_standing(room, me) x;
  if s.owner is null then
    raise exception 'no such call';
  elsif s.owner = me and room like 'link-%' then
    update public.call_links l set ended_at = null, started_at = null
      where l.room = request_call_admission.room and l.ended_at is not null;
    return 'admitted';
  end if;
  answer := case
    when s.state = 'removed' then 'removed'
    when private.blocked(me, s.owner) then 'denied'
    when s.ended then 'ended'
    when s.locked and not s.joined then 'locked'
    when s.state = 'admitted' then 'admitted'
  end;
  if answer is not null then
    return answer;
  end if;
  -- People who share a chat with the creator of the link need no approval, so an event can begin before its host arrives.
  answer := case when private.shares_chat(me, s.owner) then 'admitted' else 'waiting' end;
  insert into public.call_admissions as a (room, user_id, state) values (request_call_admission.room, me, answer)
    on conflict on constraint call_admissions_person do update set state = excluded.state, asked_at = now()
    where a.state <> excluded.state or not private.still_waits(a.id);
  perform private.see_waiting(room, me);
  return answer;
end $$;
comment on function public.request_call_admission(text, boolean) is
  'Returns "admitted", or why the caller has to wait or can''t join. `waits`: false if they no longer want to.';
grant execute on function public.request_call_admission(text, boolean) to authenticated;

create or replace function public.call_lobby(room text) returns table (user_id uuid, name text)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.need_host(room);
  return query select a.user_id, p.name from public.call_admissions a join public.profiles p on p.id = a.user_id
    where a.room = call_lobby.room and a.state = 'waiting' and private.still_waits(a.id) order by a.asked_at;
end $$;

create or replace function public.admit_all_call(room text) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  admitted integer;
begin
  perform private.need_host(room);
  update public.call_admissions a set state = 'admitted', joined_at = clock_timestamp()
    where a.room = admit_all_call.room and a.state = 'waiting' and private.still_waits(a.id);
  get diagnostics admitted = row_count;
  return admitted;
end $$;
