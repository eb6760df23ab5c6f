-- What a deployment chooses for itself, run once after the migrations. Change it before that, or the rows of
-- private.settings later.
update private.settings s set value = chosen.value
from (values
  -- The same domain as in the app's settings. It cannot change once there are accounts.
  ('account_mail_domain', 'phone.ruzuvavi.app'),
  -- https://<project>.supabase.co/functions/v1, so that the database can start functions. The embedded backend needs none.
  ('functions_url', '')
) chosen (name, value)
where s.name = chosen.name;
