-- Push notifications: who can be reached where, and what waits to be sent.

create table private.push_tokens (
  token text primary key check (char_length(token) <= 500),
  user_id uuid not null references auth.users on delete cascade,
  session_id uuid references auth.sessions on delete cascade,
  caps text[] not null default '{}',
  updated_at timestamptz not null default now()
);
comment on table private.push_tokens is
  'Installations that can be notified. A token belongs to whoever registered it last, and goes with their session.';
create index push_tokens_user on private.push_tokens (user_id);
create index push_tokens_session on private.push_tokens (session_id);

create function public.register_push_token(push_token text, caps text[] default '{}') returns void
language sql volatile security definer set search_path = '' as $$
  insert into private.push_tokens (token, user_id, session_id, caps)
  values (push_token, private.me(), private.session_id(), coalesce(private.at_most(50, register_push_token.caps), '{}'))
  on conflict (token) do update set
    user_id = excluded.user_id, session_id = excluded.session_id, caps = excluded.caps, updated_at = excluded.updated_at;
  -- One person with thousands of them would hold up everybody's notifications.
  delete from private.push_tokens t where t.user_id = private.me() and t.token in (
    select old.token from private.push_tokens old where old.user_id = private.me()
    order by old.token = push_token desc, old.updated_at desc offset 10)
$$;

create function public.unregister_push_token(push_token text) returns void
language sql volatile security definer set search_path = '' as $$
  delete from private.push_tokens t where t.token = push_token and t.user_id = private.me()
$$;

-- What waits: a message for all who should hear of it, or a note for one person.
create table private.push_queue (
  id bigint generated always as identity primary key,
  message_id uuid,
  user_id uuid references auth.users on delete cascade,
  note jsonb,
  except_token text,
  created_at timestamptz not null default now(),
  check ((message_id is null) <> (user_id is null))
);
comment on table private.push_queue is 'Emptied by the function ruzu-push, which is called whenever something was added.';
comment on column private.push_queue.note is
  'text (a name in the function''s table of texts) or title and body, data for the app, channel, category.';

create index push_queue_user on private.push_queue (user_id);

create function private.start_push() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.call_function('ruzu-push');
  return null;
end $$;
create trigger start_push after insert on private.push_queue for each statement execute function private.start_push();

create function private.push(person uuid, note jsonb, except_token text default null) returns void
language sql volatile security definer set search_path = '' as $$
  insert into private.push_queue (user_id, note, except_token)
  select person, push.note, push.except_token
  where exists (select from private.push_tokens t where t.user_id = person and t.token is distinct from push.except_token)
$$;
comment on function private.push(uuid, jsonb, text) is 'Notifies one person on all their installations but one.';

create function private.push_sign_in(person uuid, device text, own_token text) returns void
language sql volatile security definer set search_path = '' as $$
  select private.push(person, jsonb_build_object('text', 'signIn', 'body', device, 'data', '{"type": "signin"}'::jsonb), own_token)
$$;

create function private.push_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from private.push_tokens) then
    insert into private.push_queue (message_id) values (new.id);
  end if;
  return null;
end $$;
-- Who writes official ones to everybody queues them together: each row here may call the function over the network.
create trigger push_message after insert on public.messages
  for each row when (new.kind not in ('system', 'call', 'official')) execute function private.push_message();

-- Hands out what waits, ready to be sent, and forgets it: a notification that comes late is worse than none.
create function public.push_take() returns jsonb
language sql volatile security definer set search_path = '' as $$
  with taken as (
    delete from private.push_queue q
    where q.id in (select w.id from private.push_queue w order by w.id limit 50 for update skip locked)
    returning q.*
  ), messages as (
    select t.token, p.lang, jsonb_build_object(
      'title', case c.kind when 'group' then c.title when 'official' then 'Ruzuvavi' else private.name_in(c.id, m.sender_id) end,
      'from', case when c.kind = 'group' then private.name_in(c.id, m.sender_id) end,
      'text', 'message',
      'data', jsonb_build_object('conversationId', c.id),
      'channel', coalesce('msg_' || coalesce(nullif(r.notif_sound, ''), nullif(p.notif_sound, 'default')), 'messages'),
      'silent', coalesce(m.meta ->> 'silent' = 'true', false)) as note
    from taken q
    join public.messages m on m.id = q.message_id and m.kind <> 'deleted'
    join public.conversations c on c.id = m.conversation_id
    join public.conversation_members r on r.conversation_id = c.id and r.user_id is distinct from m.sender_id
    join private.push_tokens t on t.user_id = r.user_id
    join public.profiles p on p.id = r.user_id
    where (r.muted_until is null or r.muted_until <= now()
        or (m.meta ->> 'urgent' = 'true' and c.kind in ('direct', 'business')))
      -- A phone decides itself whether a notification sounds, so a quiet shop gets none.
      and not (c.kind = 'business' and c.pair[2] = r.user_id and coalesce(p.business -> 'quiet' = 'true', false))
  ), notes as (
    select t.token, coalesce(p.lang, 'en'), q.note
    from taken q
    join private.push_tokens t on t.user_id = q.user_id and t.token is distinct from q.except_token
    left join public.profiles p on p.id = q.user_id
  )
  select case when exists (select from taken) then (
    select coalesce(jsonb_agg(jsonb_build_object('token', a.token, 'lang', a.lang, 'note', a.note)), '[]')
    from (select * from messages union all select * from notes) a
  ) end
$$;
comment on function public.push_take() is 'Null when nothing waits; an empty list when what waited concerned nobody.';

create function public.push_gone(tokens text[]) returns void
language sql volatile security definer set search_path = '' as $$
  delete from private.push_tokens t where t.token = any (tokens)
$$;

grant execute on function public.register_push_token(text, text[]), public.unregister_push_token(text) to authenticated;
grant execute on function public.push_take(), public.push_gone(text[]) to service_role;

select cron.schedule('sweep-push', '*/10 * * * *',
  $$delete from private.push_queue where created_at < now() - interval '10 minutes'$$);
