-- Lists of riders and clubs for a country full of them: what a search asks for is worked out once, and
-- nothing calls a function for each row that an index or a list can answer.

create function private.blocks_around(p_rider uuid) returns uuid[]
language sql stable security definer set search_path = '' as $$
  select array(
    select blocked_id from public.rider_blocks where blocker_id = p_rider
    union all select blocker_id from public.rider_blocks where blocked_id = p_rider)
$$;
comment on function private.blocks_around is 'All for whom private.is_blocked holds, for long lists.';

create function private.place_key(p_name text) returns text
language sql immutable set search_path = '' as $$
  select private.search_text(left(p_name, 300))
$$;
comment on function private.place_key is 'Equal for two names of the same place, however they are written.';
drop function private.same_place;
create index clubs_by_region on private.clubs (private.place_key(location ->> 'region'));

create or replace function private.find_clubs(
  p_viewer uuid, p_query text, p_mine boolean, p_city text, p_place jsonb, p_discipline text, p_offset integer
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  search text := btrim(private.search_text(coalesce(left(p_query, 80), '')));
  barred uuid[] := private.barred_clubs(p_viewer);
  own uuid[] := case when p_mine then array(
    select club_id from private.club_members where profile_id = p_viewer
    union all select club_id from private.club_requests where profile_id = p_viewer) end;
  own_city text := private.place_key(nullif(btrim(p_city), ''));
  -- A place without a town is a whole region.
  wanted_region text := case jsonb_typeof(p_place) when 'object' then coalesce(private.place_key(p_place ->> 'region'), '') end;
  wanted_city text := private.place_key(nullif(p_place ->> 'city', ''));
  wanted_country text := private.place_key(p_place ->> 'country');
begin
  return coalesce((
    select jsonb_agg(private.club_row(found.club, p_viewer) order by (found.club).member_count desc, (found.club).id)
    from (
      select c as club
      from private.clubs c
      where c.id <> all (barred)
        and (own is null or c.id = any (own))
        and (wanted_region is null or private.place_key(c.location ->> 'region') = wanted_region)
        and (wanted_city is null or private.place_key(c.location ->> 'city') = wanted_city)
        and (wanted_country is null or coalesce(private.place_key(c.location ->> 'country') = wanted_country, true))
        and (own_city is null or private.place_key(c.city) = own_city)
        and (search = '' or strpos(private.search_text(c.name), search) > 0)
        and (coalesce(p_discipline, '') = '' or c.discipline in (p_discipline, 'both'))
      order by c.member_count desc, c.id
      offset greatest(p_offset, 0) limit 30
    ) found
  ), '[]');
end $$;

create function private.place_words(p_name text) returns tsvector language sql immutable
  return to_tsvector('simple', regexp_replace(replace(lower(left(p_name, 300)), 'ё', 'е'), '[[:punct:]]+', ' ', 'g'));
-- Riders write both tables themselves, and the indexes ask it then.
grant execute on function private.place_words to authenticated, service_role;
create index profiles_by_city on public.profiles using gin (private.place_words(city));
create index social_preferences_by_profile_region on public.social_preferences
  using gin (private.place_words(profile_region));

create or replace function public.rider_directory_v2(
  p_search text, p_region text, p_discipline text, p_experience text, p_offset integer, p_limit integer
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  typed text := btrim(left(p_search, 100));
  search text := replace(lower(typed), 'ё', 'е');
  place text := private.place_key(p_region);
  -- The last word may just have been begun.
  words tsquery := (
    select to_tsquery('simple', string_agg(quote_literal(lexeme) || ':*', ' & ')) from unnest(private.place_words(p_region)));
  hidden uuid[] := private.blocks_around(account) || account;
  locals uuid[];
begin
  if p_region <> '' then
    locals := array(
      select id from public.profiles where private.place_words(city) @@ words
      union all
      select profile_id from public.social_preferences where private.place_words(profile_region) @@ words
      limit 5001);
  end if;
  return coalesce((
    select jsonb_agg(private.rider_card(id) order by by_name, id)
    from (
      select p.id, lower(p.name) as by_name
      from public.profiles p left join public.social_preferences s on s.profile_id = p.id
      where p.onboarding_completed and p.is_visible and p.id <> all (hidden)
        and (p_search = '' or strpos(replace(lower(p.name), 'ё', 'е'), search) > 0 or p.start_number = typed)
        -- Few riders of a place are found by it. Where many live, they soon come up in the order of names.
        and (locals is null or cardinality(locals) > 5000 or p.id = any (locals))
        -- By whole words: "Омская область" is no part of "Томская область".
        and (p_region = '' or strpos(private.search_text(concat_ws(' ', p.city, s.profile_region)), place) > 0)
        and (p_discipline = '' or p_discipline = any (s.disciplines))
        and (p_experience = '' or s.experience = p_experience)
      order by lower(p.name), p.id
      offset greatest(p_offset, 0) limit least(greatest(p_limit, 1), 100)
    ) found
  ), '[]');
end $$;

create or replace function public.ride_search_list(p_offset integer) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  hidden uuid[] := private.blocks_around(account);
begin
  return coalesce((
    select jsonb_agg(
      to_jsonb(s) - 'last_command' || jsonb_build_object('name', p.name, 'avatar_url', p.avatar_url)
      order by s.owner_id)
    from (
      select * from public.ride_searches
      -- As private.is_active, in words that the index of open searches knows.
      where ended_at is null and expires_at > now() and (owner_id = account or (
        (audience = 'everyone' or owner_id in (select private.friends_of(account))) and owner_id <> all (hidden)))
      order by owner_id offset greatest(p_offset, 0) limit 500
    ) s
    join public.profiles p on p.id = s.owner_id
  ), '[]');
end $$;

create or replace function public.geo_visible_riders() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  hidden uuid[] := private.blocks_around(account);
  here record;
begin
  select latitude, longitude into here from (
    select 1, lat, lng from private.geo_sessions where profile_id = account
    union all
    select 2, ride_latitude, ride_longitude from public.social_preferences where profile_id = account
  ) _ (choice, latitude, longitude) where latitude is not null order by choice limit 1;
  return coalesce((
    select jsonb_agg(jsonb_build_object(
      'id', p.id, 'name', p.name, 'avatar_url', p.avatar_url, 'lat', s.lat, 'lng', s.lng,
      'measured_at', s.measured_at, 'expires_at', s.expires_at) order by p.id)
    from (
      select * from private.geo_sessions
      where measured_at > now() - interval '2 minutes' and expires_at > now() and profile_id <> account
        and (audience = 'everyone' or profile_id in (select private.friends_of(account)))
        and profile_id <> all (hidden)
      -- Of more than a map can show, those nearest to the rider.
      order by power(lat - here.latitude, 2) + power((lng - here.longitude) * cos(radians(here.latitude)), 2),
        measured_at desc
      limit 1000
    ) s
    join public.profiles p on p.id = s.profile_id
  ), '[]');
end $$;

create function private.id_of(p_text text) returns uuid
language sql immutable set search_path = '' as $$
  select case when p_text ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then p_text::uuid end
$$;
comment on function private.id_of is 'Null for a text that is no id.';

create or replace function private.reported_profile(p_id text, out author_id uuid, out content text)
language sql stable security definer set search_path = '' as $$
  select p.id, (
    select string_agg(text, E'\n' order by f.field <> 'name', f.field)
    from private.profile_fields f
    cross join lateral (
      select case jsonb_typeof(to_jsonb(p) -> f.field)
        when 'array' then (
          select string_agg(item, E'\n') from jsonb_array_elements_text(to_jsonb(p) -> f.field) item)
        else to_jsonb(p) ->> f.field end as text
    ) _
    where f.reported and text <> '')
  from public.profiles p where p.id = private.id_of(p_id)
$$;

create or replace function private.reported_event(p_id text, out author_id uuid, out content text)
language sql stable security definer set search_path = '' as $$
  select p.id, concat_ws(E'\n', title, nullif(description, ''), meeting_area, terrain, pace, organizer)
  from public.social_events e left join public.profiles p on p.id = e.author_id where e.id = private.id_of(p_id)
$$;
