-- Orders of sizes that the shop no longer offers are refused, and held money says when the team decides about it.

create function private.are_offered(choices jsonb, options jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select jsonb_array_length(choices) = jsonb_array_length(options) and not exists (
    select from jsonb_array_elements(options) with ordinality list (option_group, place)
    where (option_group -> 'values' ? (choices ->> (place::integer - 1))) is not true)
$$;
comment on function private.are_offered(jsonb, jsonb) is
  'Whether a customer chose one value of each option group of a product, such as ["M", "Red"].';

create or replace function public.order_place(
  seller_id uuid, lines jsonb, note text default '', address text default '', oid uuid default gen_random_uuid()
) returns uuid
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.me_active();
  o public.orders;
begin
  -- A retry after a lost response returns the existing order, even if the shop or its products have changed since.
  perform pg_advisory_xact_lock(hashtextextended('order ' || me, 0));
  if exists (select from public.orders x where x.id = oid and x.buyer = me) then
    return oid;
  end if;
  if jsonb_typeof(lines) is distinct from 'array' or jsonb_array_length(lines) not between 1 and 100 then
    raise exception 'nothing to order';
  elsif seller_id = me or not private.shop_is_on(seller_id) then
    raise exception 'no such shop';
  end if;
  o.conversation_id := private.business_chat(me, seller_id);
  perform private.need(o.conversation_id, me, 'send');
  -- Texts to a seller who blocked the customer are only hidden, but an order must not wait for nobody.
  if private.blocked(me, seller_id) then
    raise exception 'not allowed' using errcode = '42501';
  end if;

  -- Names and prices come from the shop's products, never from the client.
  select jsonb_agg(jsonb_build_object('product', p.id, 'name', p.name, 'qty', line.qty, 'price', p.price) order by line.place),
    sum(p.price::bigint * line.qty)
  into o.items, o.total
  from (
    select place, (x ->> 'product')::uuid as product, (x ->> 'qty')::numeric::integer as qty, x -> 'shown_price' as shown_price,
      x -> 'choices' as choices
    from jsonb_array_elements(lines) with ordinality list (x, place)
  ) line
  join public.products p on p.id = line.product and p.owner = seller_id and not p.hidden and not p.sold_out
    and p.price is not null and line.qty between 1 and 1000
    -- The customer must not pay more than the app showed.
    and coalesce(line.shown_price, 'null') in ('null', to_jsonb(p.price))
    -- Older apps send no choices.
    and (line.choices is null or private.are_offered(line.choices, p.options));
  if jsonb_array_length(o.items) is distinct from jsonb_array_length(lines) then
    raise exception 'not for sale';
  end if;

  insert into public.orders (id, buyer, seller, conversation_id, items, total, note, address)
    values (oid, me, seller_id, o.conversation_id, o.items, o.total, coalesce(trim(order_place.note), ''),
      coalesce(trim(order_place.address), ''));
  perform private.order_notice(oid);
  return oid;
end $$;

-- The team decides about held money when one side is suspended, see private.pay_advance. Until then, both sides must not read
-- that the money is released automatically.
create function private.suspension_between(seller uuid, buyer uuid) returns text
language sql stable security definer set search_path = '' as $$
  select case when private.suspended(seller) then 'The seller was suspended.'
    when private.suspended(buyer) then 'The buyer was suspended.' end
$$;
comment on column public.escrows.dispute_reason is
  'While the money is held without a dispute: why the team decides about it at release_after. Null: it is released then.';

create function private.note_suspension() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.escrows e set dispute_reason = private.suspension_between(e.seller, e.buyer), updated_at = now()
    from public.profiles p
    where p.phone = coalesce(new.phone, old.phone) and p.id in (e.seller, e.buyer) and e.state = 'held';
  return null;
end $$;
create trigger note_suspension after insert or delete on private.suspensions
  for each row execute function private.note_suspension();

-- A payment that the buyer approves while the seller is being suspended.
create function private.escrow_starts() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.dispute_reason := private.suspension_between(new.seller, new.buyer);
  return new;
end $$;
create trigger escrow_starts before insert on public.escrows
  for each row execute function private.escrow_starts();

update public.escrows e set dispute_reason = private.suspension_between(e.seller, e.buyer)
  where e.state = 'held' and private.suspension_between(e.seller, e.buyer) is not null;

create or replace function public.admin_business_conversation(conv uuid, why text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  me uuid := private.need_staff();
  reason text := private.given_reason(why);
  shop public.profiles;
  buyer public.profiles;
  transcript jsonb;
begin
  if not exists (
    select from public.conversations c join public.payments p on p.conversation_id = c.id
    join public.escrows e on e.payment_id = p.id
    -- A suspension also gives a reason, but is no report.
    where c.id = conv and c.kind = 'business' and (e.state = 'disputed' or e.dispute_by is not null)
  ) then
    raise exception 'no dispute was reported for this chat';
  end if;
  select p.* into buyer from public.conversations c join public.profiles p on p.id = c.pair[1] where c.id = conv;
  select p.* into shop from public.conversations c join public.profiles p on p.id = c.pair[2] where c.id = conv;
  transcript := jsonb_build_object(
    'shop', (select c.pair[2] from public.conversations c where c.id = conv), 'shopName', private.shop_name(shop),
    'buyerName', buyer.name, 'buyerPhone', buyer.phone,
    'orders', (
      select coalesce(jsonb_agg(jsonb_build_object('id', o.id, 'status', o.status, 'total', o.total) order by o.created_at), '[]')
      from public.orders o where o.conversation_id = conv),
    'messages', (
      select coalesce(jsonb_agg(jsonb_build_object('id', m.id, 'sender', m.sender_id, 'at', m.created_at, 'kind', m.kind,
        'body', m.body, 'auto', m.meta -> 'auto', 'editedAt', m.edited_at, 'before', v.before) order by m.created_at), '[]')
      from public.messages m left join lateral (
        select jsonb_agg(jsonb_build_object('body', x.body) order by x.id) as before
        from private.message_versions x where x.message_id = m.id
      ) v on true
      where m.conversation_id = conv and (m.expires_at is null or m.expires_at > now())));
  perform private.log_admin('market_chat', 'chat', conv, concat_ws(' ⇄ ', transcript ->> 'shopName', buyer.name),
    jsonb_build_object('reason', reason));
  return transcript;
end $$;
