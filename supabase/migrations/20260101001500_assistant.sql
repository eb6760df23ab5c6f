-- Mini apps, and the daily limit for requests to the AI.

create table public.mini_apps (
  id uuid primary key default gen_random_uuid(),
  slug text not null unique check (slug ~ '^[a-z0-9][a-z0-9-]{1,39}$'),
  name text not null check (char_length(name) between 1 and 60),
  description text not null default '' check (char_length(description) <= 300),
  category text not null default '' check (char_length(category) <= 40),
  url text not null check (url ~ '^(builtin:[a-z]+|https://[^\s/]+(/\S*)?)$' and char_length(url) <= 500),
  icon text not null default '' check (char_length(icon) <= 16),
  color text not null default '#1F4A3C' check (color ~ '^#[0-9A-Fa-f]{6}$'),
  owner uuid references auth.users on delete set null,
  approved boolean not null default false
);
comment on table public.mini_apps is 'Web pages that run inside the app and can request payments there.';
comment on column public.mini_apps.owner is 'The partner whose page it is, who can try it before the team approves it.';
create index mini_apps_owner on public.mini_apps (owner);

alter table public.mini_apps enable row level security;
revoke all on public.mini_apps from public, anon, authenticated;
grant select, insert, update, delete on public.mini_apps to authenticated;
create policy "approved or own" on public.mini_apps for select to authenticated
  using ((select private.me()) is not null and (approved or owner = (select private.me())));
create policy "team" on public.mini_apps to authenticated using ((select private.is_staff(private.caller())));

insert into public.mini_apps (slug, name, description, category, url, icon, color) values
  ('taxi', 'Ruzu Taxi', 'Share where you want to go, and pay the driver', 'transport', 'builtin:taxi', '🚕', '#E9B44C'),
  ('food', 'Ruzu Food', 'Order a meal and pay for it', 'food', 'builtin:food', '🍲', '#B2432A'),
  ('events', 'Events', 'Tickets for concerts and matches', 'events', 'builtin:events', '🎟️', '#1F4A3C'),
  ('tontine', 'Tontine', 'Save together, in turns', 'money', 'builtin:tontine', '🤝', '#1F4A3C');

-- The pages built into the app sell samples, so they are hidden while payments move real money. Only "tontine" stays,
-- because it opens the app's own savings groups.
create function private.approve_samples() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.mini_apps a set approved = not private.payments_are_live() where a.url like 'builtin:%' and a.slug <> 'tontine';
  return null;
end $$;
create trigger approve_samples after insert or update or delete on public.app_config
  for each statement execute function private.approve_samples();
update public.mini_apps a set approved = a.slug = 'tontine' or not private.payments_are_live() where a.url like 'builtin:%';

-- Daily limit for the AI ----------------------------------------------------------------------------------------------
insert into private.settings values ('ai_daily', '40');

create table private.ai_uses (
  user_id uuid not null references auth.users on delete cascade,
  day date not null,
  count integer not null,
  primary key (user_id, day)
);
comment on table private.ai_uses is
  'The number of AI requests per user and day, in Cameroon''s time zone. The questions are not stored.';
create index ai_uses_day on private.ai_uses (day);

create function public.ai_take(person uuid) returns date
language plpgsql volatile security definer set search_path = '' as $$
declare
  most integer := private.setting('ai_daily');
  today date := now() at time zone 'Africa/Douala';
begin
  if private.suspended(person) or most < 1 then
    return null;
  end if;
  insert into private.ai_uses as u (user_id, day, count) values (person, today, 1)
  on conflict (user_id, day) do update set count = u.count + 1 where u.count < most;
  return case when found then today end;
end $$;
comment on function public.ai_take(uuid) is
  'Counts a request before it is sent. Returns the day that it counts for, or null when the daily limit is reached.';

create function public.ai_give_back(person uuid, day date) returns void
language sql volatile security definer set search_path = '' as $$
  update private.ai_uses u set count = u.count - 1 where u.user_id = person and u.day = ai_give_back.day and u.count > 0
$$;

grant execute on function public.ai_take(uuid), public.ai_give_back(uuid, date) to service_role;

select cron.schedule('sweep-ai', '23 3 * * *', $$delete from private.ai_uses where day < current_date - 40$$);
