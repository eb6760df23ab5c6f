/** SQL that moves all dates of a tontine and its payments into the past and then runs the due steps. */
export const ageTontineSql = (tid: string, time: string): string => `
  update private.tontines set start_at = start_at - interval '${time}', next_at = next_at - interval '${time}' where id = '${tid}';
  update private.tontine_old_rules set until = until - interval '${time}' where tontine_id = '${tid}';
  update private.tontine_rounds set due_at = due_at - interval '${time}' where tontine_id = '${tid}';
  update private.tontine_dues set late_at = late_at - interval '${time}', late_since = late_since - interval '${time}',
    ask_at = ask_at - interval '${time}' where tontine_id = '${tid}';
  update public.payments set created_at = created_at - interval '${time}' where kind = 'tontine';
  select private.move_tontines()`;
