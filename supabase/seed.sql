-- Settings that each deployment chooses. This file runs once after the migrations; later, change the rows of
-- private.settings instead.
update private.settings s set value = chosen.value
from (values
  -- Must be the same domain as in the app's settings. It cannot change once there are accounts.
  ('account_mail_domain', 'phone.ruzuvavi.app'),
  -- https://<project>.supabase.co/functions/v1, so that the database can call edge functions. The embedded backend needs none.
  ('functions_url', '')
) chosen (name, value)
where s.name = chosen.name;
