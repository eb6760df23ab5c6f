-- What an account that is being deleted leaves to do. Rows go with it by their foreign keys; the function ruzu-delete-account
-- asks here for the rest. It is the last file, so that every area can add its line.

-- An area with a reason to refuse adds private.<area>_obstacle(person), which gives a word for the app or null. The first counts.
create function public.account_obstacle(person uuid) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (select 'super_admin_transfer_first' from private.staff s where s.user_id = person and s.super),
    private.money_obstacle(person),
    private.tontine_obstacle(person)
  )
$$;
comment on function public.account_obstacle(uuid) is 'Why an account cannot be deleted yet, as a word for the app; null when it can.';

-- Files go only through the storage service. An area whose files lie in folders named by the person adds a line to the list.
-- Others add "union all select bucket, path from private.<area>_files(person)". Leave out what belongs to others too, such as
-- media in chats: messages stay. List only files that exist: the function asks again until the answer is empty.
create function public.account_files(person uuid) returns table (bucket text, paths text[])
language sql stable security definer set search_path = '' as $$
  select f.bucket, array_agg(f.path) from (
    select o.bucket_id as bucket, o.name as path from storage.objects o join (values
      ('avatars', 'u/' || person || '/'),
      ('avatars', 'b/' || person || '/'),
      ('backups', person || '/'),
      ('stickers', person || '/'),
      ('status-media', person || '/')
    ) folder (bucket, path) on o.bucket_id = folder.bucket and starts_with(o.name, folder.path)
    limit 500
  ) f group by f.bucket
$$;

grant execute on function public.account_obstacle(uuid), public.account_files(uuid) to service_role;
