-- Also names the keys that somebody had on earlier phones. A new device learns them with the current one: otherwise, it would take
-- all that friends wrote before for doubtful.
create or replace function private.current_keys(users uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
    'user_id', u.id, 'kid', coalesce(k.kid, ''), 'pub', coalesce(k.pub, ''), 'earlier', k.earlier))), '[]')
  from (select distinct id from unnest(users) id) u
  left join lateral (
    select (array_agg(e.kid))[1] kid, (array_agg(e.pub))[1] pub, to_jsonb(nullif((array_agg(e.kid))[2:], '{}')) earlier
    from (select x.kid, x.pub from private.e2e_keys x where x.user_id = u.id order by x.published_at desc limit 20) e
  ) k on true
$$;
