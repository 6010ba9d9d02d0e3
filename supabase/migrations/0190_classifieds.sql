-- Riders sell goods and offer services. Drafts stay on their phones; here is what was published.

create function private.only_texts(p_fields json) returns boolean
language sql immutable set search_path = '' as $$
  select case when json_typeof(p_fields) <> 'object' then false
    else not exists (select from json_each(p_fields) where json_typeof(value) <> 'string') end
$$;
comment on function private.only_texts is 'For `check` rules: an object whose values are all texts.';

create function private.texts_of(p_fields json) returns text
language sql immutable set search_path = '' as $$
  select coalesce(string_agg(value, E'\n'), '') from json_each_text(p_fields)
$$;

create function private.plain_text(p_text text) returns text
language sql immutable set search_path = '' as $$ select replace(lower(p_text), 'ё', 'е') $$;
comment on function private.plain_text is 'How texts are compared when riders search.';

create table private.listings (
  id uuid primary key,
  owner_id uuid not null references public.profiles on delete cascade,
  kind text not null check (kind in ('goods', 'service')),
  title text not null check (char_length(title) <= 140 and private.visible_text(title) <> ''),
  description text not null check (char_length(description) <= 3000),
  category text not null,
  city text not null check (char_length(city) between 2 and 80),
  price integer check (price between 1 and 10000000),
  price_unit text not null check (char_length(price_unit) <= 60),
  photos text[] not null,
  details json not null check (private.only_texts(details) and length(details::text) <= 4000),
  status text not null default 'active' check (status in ('active', 'paused', 'sold')),
  revision integer not null default 1,
  accepted text not null,
  published_at timestamptz not null default clock_timestamp(),
  detail_texts text not null generated always as (private.texts_of(details)) stored,
  search_text text not null generated always as (private.plain_text(
    title || E'\n' || category || E'\n' || private.texts_of(details) || E'\n' || description)) stored,
  constraint category_of_kind check (category = any (case kind
    when 'goods' then '{Мотоциклы,Экипировка,Запчасти,Инструмент}'::text[]
    else '{Обслуживание,Двигатель,Подвеска,Электрика,Тюнинг и установка}' end)),
  constraint goods_are_shown check (cardinality(photos) between (kind = 'goods')::integer and 8),
  constraint price_is_known check (
    price is not null or kind = 'service' and details ->> 'pricing' is not distinct from 'diagnosis'),
  constraint photos_are_own check (
    private.fits(photos, 8, 120) and array_to_string(photos, '') ~*
      ('^(' || owner_id || '/' || id || '/[0-9a-f-]{36}\.jpg)*$'))
);
alter table private.listings enable row level security;
comment on column private.listings.price is 'Whole rubles; null for a service that is priced after a diagnosis.';
comment on column private.listings.details is
  'Texts by field, in the order in which the seller filled them in: that is why it isn''t jsonb.';
comment on column private.listings.photos is 'Paths in the bucket classified-photos; the first is the cover.';
comment on column private.listings.revision is
  'Grows with every published edit. A change of status leaves it alone, so that drafts on other phones stay valid.';
comment on column private.listings.accepted is
  'Tells the last accepted publish from others, so that a repeat after a lost answer succeeds.';
create index on private.listings (published_at desc, id desc) where status = 'active';
create index on private.listings (owner_id, published_at desc, id desc);

create trigger check_public_texts after insert or update on private.listings for each row
  execute function private.check_public_texts('title', 'description', 'price_unit', 'detail_texts');

create function private.listing_json(p_listing private.listings) returns json
language sql stable security definer set search_path = '' as $$
  select json_build_object(
    'id', p_listing.id, 'owner_id', p_listing.owner_id,
    'seller_name', (select name from public.profiles where id = p_listing.owner_id),
    'title', p_listing.title, 'kind', p_listing.kind, 'description', p_listing.description,
    'category', p_listing.category, 'city', p_listing.city, 'price', p_listing.price,
    'price_unit', p_listing.price_unit, 'photos', p_listing.photos, 'status', p_listing.status,
    'published_at', p_listing.published_at, 'details', p_listing.details, 'revision', p_listing.revision)
$$;

create function public.classifieds_page(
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
  conditions text := case
    when p_mine then 'owner_id = $1'
    -- What was saved and is sold by now says so in the list.
    when p_favorites is not null then $c$id = any ($2) and (status in ('active', 'sold') or owner_id = $1)$c$
    else $c$status = 'active'$c$ end;
  page json;
begin
  -- Only filters that are set cost time, and each of them is planned for its value.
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
comment on function public.classifieds_page is
  'Listings, newest first. Each word of the search stands somewhere in the listing, letter by letter.';

create function private.can_see_listing(p_listing private.listings, p_viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_listing.owner_id = p_viewer or not private.is_blocked(p_listing.owner_id, p_viewer)
$$;
comment on function private.can_see_listing is
  'Also what is sold or off display: a buyer who asks about it finds it by its link.';

create function public.classifieds_list(
  p_mode text, p_query text, p_seller uuid, p_id uuid, p_before timestamptz, p_before_id uuid
) returns json language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if p_mode is distinct from 'one' then
    raise exception 'invalid_mode';
  end if;
  return coalesce((
    select json_agg(private.listing_json(l)) from private.listings l
    where id = p_id and private.can_see_listing(l, account)
      and (p_seller is null or owner_id = p_seller)
      and (p_before is null or (published_at, id) < (p_before, p_before_id))
      and strpos(search_text, private.plain_text(btrim(p_query))) > 0), '[]');
end $$;

create function public.classifieds_has_published() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from private.listings where owner_id = private.account());
end $$;

create function public.classifieds_publish(
  p_expected_owner uuid, p_id uuid, p_revision integer, p_data json
) returns void language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  sent text := md5(jsonb_build_array(p_revision, p_data)::text);
  next private.listings;
  known private.listings;
begin
  next := json_populate_record(null::private.listings, p_data);
  if p_revision is null then
    insert into private.listings
        (id, owner_id, kind, title, description, category, city, price, price_unit, photos, details, accepted)
      values (p_id, account, next.kind, btrim(next.title), btrim(next.description), next.category,
        btrim(next.city), next.price, btrim(next.price_unit), next.photos, next.details, sent)
      on conflict (id) do nothing;
    if found then
      return;
    end if;
  end if;
  select * into known from private.listings where id = p_id for update;
  if not found then
    raise exception 'classifieds_not_found';
  elsif known.owner_id <> account then
    raise exception 'classifieds_access_denied';
  elsif known.accepted = sent then
    return;
  elsif known.revision is distinct from p_revision then
    raise exception 'classifieds_revision_conflict';
  end if;
  update private.listings set
      kind = next.kind, title = btrim(next.title), description = btrim(next.description),
      category = next.category, city = btrim(next.city), price = next.price,
      price_unit = btrim(next.price_unit), photos = next.photos, details = next.details,
      revision = revision + 1, accepted = sent
    where id = p_id;
end $$;
comment on function public.classifieds_publish is
  'Publishes a new listing, or an edit of the revision that the rider saw.';

create function public.classifieds_set_status(p_expected_owner uuid, p_id uuid, p_status text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  update private.listings set status = p_status where id = p_id and owner_id = account;
  if not found then
    raise exception 'classifieds_not_found';
  end if;
end $$;

grant execute on function public.classifieds_page, public.classifieds_list, public.classifieds_has_published,
  public.classifieds_publish, public.classifieds_set_status to authenticated;

-- Photos ------------------------------------------------------------------------------------------

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('classified-photos', 'classified-photos', false, 5242880, '{image/jpeg}');
insert into private.account_folders values ('classified-photos');

create function private.may_see_listing_photo(p_path text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from private.listings l
    where id = substring(p_path from '^[^/]+/([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})/')::uuid
      and p_path = any (photos) and private.can_see_listing(l, auth.uid()))
$$;
grant execute on function private.may_see_listing_photo to authenticated;

create policy "Sellers add photos to their own listings" on storage.objects
  for insert to authenticated with check (bucket_id = 'classified-photos'
    and cardinality(storage.foldername(name)) = 2 and (storage.foldername(name))[1] = (
      select id::text from public.profiles where id = (select auth.uid())));
create policy "Riders see the photos of listings that they may see" on storage.objects
  for select to authenticated using (bucket_id = 'classified-photos'
    and ((storage.foldername(name))[1] = (select auth.uid())::text or private.may_see_listing_photo(name)));
