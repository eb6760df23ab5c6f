-- A seller's other devices learn of changed quick replies at once. Otherwise they would go on offering the old number to pay to.
alter table public.chat_signals drop constraint chat_signals_what_check;
alter table public.chat_signals add constraint chat_signals_what_check check (what in (
  'left', 'member', 'choices', 'reaction', 'vote', 'pin', 'paid', 'hidden', 'star', 'unstar', 'planned', 'blocks', 'profile',
  'tontines', 'audience', 'replies'));
create trigger tell_own_devices after insert or update or delete on public.quick_replies
  for each row execute function private.tell_own_devices('replies', 'owner');
