-- An admin whose answer to a join request comes after another one must not believe that it counted.

create or replace function public.answer_join_request(conv uuid, person uuid, accept boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.chat_to_change(conv, 'admin');
  delete from private.join_requests r where r.conversation_id = conv and r.user_id = person;
  if not found then
    -- This is a retry after a lost response, or another admin has answered the request already.
    if accept is distinct from private.is_member(conv, person) then
      raise exception 'already answered';
    end if;
  elsif accept and cardinality(private.let_in(conv, array[person], by_choice => true)) > 0 then
    perform private.say(conv, 'joined', private.name_in(conv, person));
  end if;
end $$;
