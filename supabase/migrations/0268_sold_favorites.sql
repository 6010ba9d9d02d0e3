-- A saved listing that was sold stayed among the favourites, where it looked as if it were for sale. Phones keep its id:
-- once it is for sale again, it is back.

create or replace function public.classifieds_page(
  p_mine boolean, p_seller uuid, p_favorites uuid[], p_query text, p_kind text, p_category text,
  p_condition text, p_city text, p_min_price numeric, p_max_price numeric, p_before timestamptz,
  p_before_id uuid
) returns json language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  words text[] := array_remove(regexp_split_to_array(private.plain_text(left(p_query, 160)), '\s+'), '');
  blocked uuid[] := array(
    select blocked_id from public.rider_blocks where blocker_id = account
    union select blocker_id from public.rider_blocks where blocked_id = account);
  conditions text := case when p_mine then 'owner_id = $1' else $c$status = 'active'$c$ end;
  page json;
begin
  -- Only filters that are set cost time, and each of them is planned for its value.
  if p_favorites is not null then conditions := conditions || ' and id = any ($2)'; end if;
  if p_seller is not null then conditions := conditions || ' and owner_id = $3'; end if;
  if blocked <> '{}' then conditions := conditions || ' and owner_id <> all ($4)'; end if;
  if p_kind <> 'all' then conditions := conditions || ' and kind = $5'; end if;
  if p_category <> '' then conditions := conditions || ' and category = $6'; end if;
  if p_condition <> '' then conditions := conditions || $c$ and details ->> 'condition' = $7$c$; end if;
  if p_city <> '' then conditions := conditions || ' and city = $8'; end if;
  if p_min_price is not null then conditions := conditions || ' and price >= $9'; end if;
  if p_max_price is not null then conditions := conditions || ' and price <= $10'; end if;
  if p_before is not null then conditions := conditions || ' and (published_at, id) < ($11, $12)'; end if;
  for position in 1 .. coalesce(cardinality(words), 0) loop
    conditions := conditions || format(' and strpos(search_text, $13[%s]) > 0', position);
  end loop;
  -- One more than a page shows: it tells that another page follows.
  execute 'select json_agg(private.listing_json(l) order by published_at desc, id desc) from (
      select * from private.listings where ' || conditions || '
      order by published_at desc, id desc limit 21) l'
    into page
    using account, p_favorites, p_seller, blocked, p_kind, p_category, p_condition, p_city,
      p_min_price, p_max_price, p_before, p_before_id, words;
  return coalesce(page, '[]');
end $$;
