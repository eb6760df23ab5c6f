-- Deleting an account. Foreign keys delete its rows; the edge function ruzu-delete-account asks here about everything else.
-- This is the last migration, so that every area can add its line.

-- An area that can prevent a deletion adds private.<area>_obstacle(person), which returns a word for the app or null. The
-- first word counts. Money comes last, because it also stops new payments.
create function public.account_obstacle(person uuid) returns text
language sql volatile security definer set search_path = '' as $$
  select coalesce(
    (select 'super_admin_transfer_first' from private.staff s where s.user_id = person and s.super),
    private.tontine_obstacle(person),
    private.money_obstacle(person)
  )
$$;
comment on function public.account_obstacle(uuid) is
  'Why an account cannot be deleted yet, as a word for the app. Null when it can.';

-- Only the storage service can delete files. An area whose files are in folders named after the user adds a line to the
-- list. Others add "union all select bucket, path from private.<area>_files(person)". Leave out what others still need, such
-- as media in chats. List only files that exist: the function repeats the call until the result is empty.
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
