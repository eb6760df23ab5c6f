-- The app still learns from the keys of deleted rows who left a chat and which reaction or vote was taken back, though everybody
-- hears them, and reads `cleared_at` back from its own row, which opens that column to the other members. It is to follow
-- public.chat_signals and to ask chat_details instead; then this file goes.
alter table public.conversation_members drop constraint conversation_members_pkey, add primary key (conversation_id, user_id);
alter table public.message_reactions drop constraint message_reactions_pkey, add primary key (message_id, user_id);
alter table public.poll_votes drop constraint poll_votes_pkey, add primary key (message_id, user_id);
grant select (cleared_at) on public.conversation_members to authenticated;
