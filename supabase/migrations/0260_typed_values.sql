-- What one rider stores, all others must be able to read: one odd value spoils the page of everybody
-- whose phone meets it. Records that riders send as JSON therefore pass a type of their own, and keep
-- nothing but its fields.

-- Lists -------------------------------------------------------------------------------------------

-- A list of PostgreSQL may hold lists. Phones can't read these.
do $$
declare
  list record;
begin
  for list in select * from (values
    ('private.listings', 'photos'), ('public.profiles', 'interests'), ('public.profiles', 'social_links'),
    ('public.social_events', 'experiences'), ('public.social_preferences', 'disciplines'),
    ('public.social_preferences', 'ride_regions'), ('public.social_preferences', 'race_regions')) _ (of_table, field)
  loop
    execute format('update %s set %2$I = array(select unnest(%2$I)) where array_ndims(%2$I) > 1',
      list.of_table, list.field);
  end loop;
end $$;

create or replace function private.fits(p_texts text[], p_count integer, p_length integer) returns boolean
language sql immutable set search_path = '' as $$
  select cardinality(p_texts) <= p_count and coalesce(array_ndims(p_texts), 1) = 1
    and not exists (select from unnest(p_texts) item where item is null or length(item) > p_length)
$$;
-- An empty path leads to no photo, and phones then show none of the whole page.
delete from private.listings where kind = 'goods' and array_remove(photos, '') = '{}';
update private.listings set photos = array_remove(photos, '') where '' = any (photos);
alter table private.listings add constraint photos_are_named check ('' <> all (photos));
alter table public.social_events add constraint social_events_levels_check check (
  private.fits(experiences, 3, 20));
alter table public.social_preferences drop constraint social_preferences_few_disciplines_check,
  add constraint social_preferences_few_disciplines_check check (private.fits(disciplines, 2, 10));

-- Records -----------------------------------------------------------------------------------------

create function private.typed(p_type anyelement, p_sent jsonb, p_refusal text) returns jsonb
language plpgsql stable set search_path = '' as $$
begin
  return jsonb_strip_nulls(to_jsonb(jsonb_populate_record(p_type, p_sent)));
exception when data_exception or check_violation then
  raise exception '%', p_refusal;
end $$;
comment on function private.typed is
  'A record from a rider with the fields of the type only, each as the type has it; missing ones stay away. `null::private.place` names a type.';

create domain private.texts as text[] check (private.fits(value, 100, 1000));
create domain private.latitude as double precision check (value between -90 and 90);
create domain private.longitude as double precision check (value between -180 and 180);
create domain private.bounds as double precision[] check (
  array_ndims(value) = 1 and cardinality(value) = 4 and array_position(value, null) is null
  and -180 <= all (value) and 180 >= all (value));

create type private.search_area as (
  "countryCode" text, country text, "regionId" text, region text, "regionAliases" private.texts,
  "regionMatchAliases" private.texts, "cityId" text, city text, "cityAliases" private.texts,
  "regionBounds" private.bounds);
create type private.place as (
  latitude private.latitude, longitude private.longitude, city text, region text, country text, label text,
  "searchArea" private.search_area);
create domain private.places as private.place[] check (coalesce(array_ndims(value), 1) = 1);
comment on type private.place is 'A town, region or point as the app''s fields for places have it.';

-- Guides ------------------------------------------------------------------------------------------

create type private.profile_form as (
  title text, description text, experience text, areas private.places, photos private.texts);
create type private.route_terms as (
  title text, description text, difficulty text, pace text, terrain text, distance_km text,
  requirements text, included text, excluded text, cancellation text, photos private.texts,
  rental boolean, days integer, max_party integer,
  price_minor bigint, price_unit text, price_period text, price_from boolean);

create or replace function private.has_length(p_text text, p_least integer, p_most integer) returns boolean
language sql immutable set search_path = '' as $$
  -- Blanks around a text don't count, but whoever reads it loads them, too.
  select char_length(btrim(coalesce(p_text, ''), E' \t\r\n')) between p_least and p_most
    and char_length(coalesce(p_text, '')) <= p_most + 1000
$$;

create or replace function private.is_guide_area(p_area jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select private.has_length(p_area ->> 'label', 1, 300)
    and coalesce(p_area #>> '{searchArea,cityId}', p_area #>> '{searchArea,regionId}', '') <> ''
    and length(p_area::text) <= 8000
$$;

create or replace function private.guide_form(p_guide uuid, p_input jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  form jsonb := private.typed(null::private.profile_form, p_input, 'invalid_description');
begin
  if not private.has_length(form ->> 'title', 3, 100)
    or not private.has_length(form ->> 'description', 10, 4000)
  then
    raise exception 'invalid_description';
  elsif not private.has_length(form ->> 'experience', 3, 2000) then
    raise exception 'invalid_experience';
  elsif coalesce(jsonb_array_length(form -> 'areas'), 0) not between 1 and 12 or exists (
    select from jsonb_array_elements(form -> 'areas') area where not private.is_guide_area(area))
  then
    raise exception 'invalid_areas';
  end if;
  perform private.assert_guide_photos(p_guide, form -> 'photos');
  return form;
end $$;

create or replace function private.program_terms(p_guide uuid, p_input jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  terms jsonb := '{"rental": false, "price_from": false}'
    || private.typed(null::private.route_terms, p_input, 'invalid_route');
begin
  if not private.has_length(terms ->> 'title', 3, 100)
    or not private.has_length(terms ->> 'description', 10, 4000)
  then
    raise exception 'invalid_description';
  elsif not private.has_length(terms ->> 'included', 3, 2000)
    or not private.has_length(terms ->> 'excluded', 0, 2000)
    or not private.has_length(terms ->> 'cancellation', 3, 2000)
  then
    raise exception 'invalid_terms';
  elsif coalesce(terms ->> 'difficulty', '') not in ('beginner', 'intermediate', 'advanced')
    or exists (
      select from unnest('{pace,terrain,distance_km,requirements}'::text[]) field
      where not private.has_length(terms ->> field, 0, 2000))
  then
    raise exception 'invalid_route';
  elsif terms ->> 'price_minor' is null then
    raise exception 'invalid_price_minor';
  elsif (terms ->> 'price_minor')::bigint not between 0 and 1000000000
    or coalesce(terms ->> 'price_unit', '') not in ('person', 'group')
    or coalesce(terms ->> 'price_period', '') not in ('trip', 'day')
    or coalesce((terms ->> 'days')::integer, 0) not between 1 and 30
  then
    raise exception 'invalid_price';
  elsif coalesce((terms ->> 'max_party')::integer, 0) not between 1 and 50 then
    raise exception 'invalid_party';
  end if;
  perform private.assert_guide_photos(p_guide, terms -> 'photos');
  return terms;
end $$;

create function private.trip_place(p_input jsonb) returns jsonb
language sql stable set search_path = '' as $$
  select private.typed(null::private.place, p_input -> 'place', 'invalid_areas')
$$;

create or replace function private.trip_terms(p_account uuid, p_input jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  program private.guide_programs;
begin
  select * into program from private.guide_programs
    where id = (p_input ->> 'program_id')::uuid and guide_id = p_account and published and not suspended;
  if not found then
    raise exception 'program_unavailable';
  end if;
  perform private.assert_revision(
    program.revision, coalesce((p_input ->> 'program_revision')::integer, program.revision));
  if (program.data ->> 'price_from')::boolean then
    raise exception 'exact_price_required';
  end if;
  return program.data || jsonb_build_object('place', private.trip_place(p_input));
end $$;

create or replace function private.keeps_terms(p_trip private.guide_trips, p_input jsonb) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (e.starts_at, e.duration_minutes, e.timezone)
      = ((p_input ->> 'starts_at')::timestamptz, private.trip_minutes(p_input), p_input ->> 'timezone')
    and p_trip.terms -> 'place' = private.trip_place(p_input)
    and (p_trip.program_id is null or p_trip.program_id = (p_input ->> 'program_id')::uuid), false)
  from public.social_events e where e.id = p_trip.event_id
$$;

create or replace function private.save_offer(
  p_account uuid, p_id uuid, p_input jsonb, p_revision integer
) returns void language plpgsql security definer set search_path = '' as $$
declare
  request private.guide_requests := private.open_request(p_account, p_id, p_revision);
  program private.guide_programs;
  party integer := (p_input ->> 'party_size')::integer;
  bikes integer := coalesce((p_input ->> 'rentals')::integer, 0);
  total bigint := (p_input ->> 'total_minor')::bigint;
  expires timestamptz := (p_input ->> 'expires_at')::timestamptz;
  place jsonb := private.trip_place(p_input);
begin
  if request.guide_id <> p_account then
    raise exception 'forbidden';
  elsif not private.may_deal(p_account, request.profile_id) then
    raise exception 'guide_unavailable';
  end if;
  select * into program from private.guide_programs
    where id = (p_input ->> 'program_id')::uuid and guide_id = p_account and not suspended;
  if not found then
    raise exception 'program_unavailable';
  end if;
  perform private.assert_trip_dates(p_input);
  if expires is null or expires <= now() or expires > (p_input ->> 'starts_at')::timestamptz then
    raise exception 'invalid_dates';
  elsif not private.is_known_zone(p_input ->> 'timezone') then
    raise exception 'invalid_timezone';
  elsif party is null or party not between 1 and 50 or bikes not between 0 and party then
    raise exception 'invalid_party';
  elsif bikes > 0 and not (program.data ->> 'rental')::boolean then
    raise exception 'rental_unavailable';
  elsif coalesce(total, -1) not between 0 and 1500000000000 then
    raise exception 'invalid_price';
  elsif not private.has_length(p_input ->> 'included', 3, 2000)
    or not private.has_length(p_input ->> 'excluded', 0, 2000)
    or not private.has_length(p_input ->> 'cancellation', 3, 2000)
    or not private.has_length(p_input ->> 'meeting', 1, 2000)
  then
    raise exception 'invalid_terms';
  elsif not private.is_guide_area(place) then
    raise exception 'invalid_areas';
  end if;
  update private.guide_requests set status = 'offered', expires_at = expires, revision = revision + 1,
      offer = jsonb_build_object(
        'program_id', program.id, 'starts_at', (p_input ->> 'starts_at')::timestamptz,
        'ends_at', (p_input ->> 'ends_at')::timestamptz, 'timezone', p_input ->> 'timezone',
        'place', place, 'meeting', p_input ->> 'meeting', 'capacity', party, 'minimum', 1,
        'party_size', party, 'rentals', bikes, 'total_minor', total, 'included', p_input ->> 'included',
        'excluded', coalesce(p_input ->> 'excluded', ''), 'cancellation', p_input ->> 'cancellation',
        'expires_at', expires)
    where id = p_id;
  perform private.tell_of_request(request, p_account, 'Гид предлагает дату и цену');
end $$;

create or replace function private.requested_dates(p_dates jsonb) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  days text[] := array(select jsonb_array_elements_text(p_dates));
begin
  if cardinality(days) not between 1 and 3
    or cardinality(days) <> (select count(distinct day) from unnest(days) day)
    or exists (
      select from unnest(days) day
      where to_char(day::date, 'YYYY-MM-DD') is distinct from day or day::date < (now() at time zone 'UTC')::date)
  then
    raise exception 'invalid_request_dates';
  end if;
  return jsonb_build_object('requested_dates', days, 'dates', array_to_string(days, ' или '));
exception when data_exception then
  raise exception 'invalid_request_dates';
end $$;

-- Messages ----------------------------------------------------------------------------------------

create function private.is_written_time(p_text text) returns boolean
language sql stable set search_path = '' as $$
  -- PostgreSQL also takes 24:00:00 and a 60th second.
  select case when p_text ~ '^\d{4}-\d\d-\d\dT([01]\d|2[0-3]):[0-5]\d:[0-5]\d(\.\d{1,9})?(Z|[+-]\d\d:[0-5]\d)$'
    then private.is_phone_time(p_text::timestamptz) else false end
$$;

create or replace function private.checked_point(p_point jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  source jsonb := p_point -> 'sourceRef';
begin
  if not coalesce((p_point ->> 'latitude')::float8 between -90 and 90
    and (p_point ->> 'longitude')::float8 between -180 and 180
    and coalesce(char_length(p_point ->> 'label') <= 200, true)
    and coalesce((p_point ->> 'accuracyM')::float8 between 0 and 100000, true)
    and (p_point -> 'capturedAt' is null or private.is_written_time(p_point ->> 'capturedAt')), false)
  then
    raise exception 'invalid_location';
  elsif source is not null and not exists (
    select from private.catalogs, json_array_elements(entries) place
    where kind = 'places' and place ->> 'id' = source ->> 'id' and source ->> 'kind' in ('track', 'place'))
  then
    raise exception 'invalid_location_source';
  end if;
  return jsonb_strip_nulls(jsonb_build_object(
    'latitude', (p_point ->> 'latitude')::float8, 'longitude', (p_point ->> 'longitude')::float8,
    'label', p_point ->> 'label', 'accuracyM', (p_point ->> 'accuracyM')::float8,
    'capturedAt', p_point ->> 'capturedAt',
    'sourceRef', case when source is not null
      then jsonb_build_object('kind', source ->> 'kind', 'id', source ->> 'id') end));
end $$;

-- Places of clubs, by the same type.
create or replace function private.club_location(p_input jsonb) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  place jsonb := private.typed(null::private.place, nullif(p_input -> 'location', 'null'), 'invalid_location')
    - 'searchArea';
begin
  if place is null then
    return null;
  elsif not place ?& '{latitude,longitude}'
    or coalesce(btrim(place ->> 'city'), '') = '' or coalesce(btrim(place ->> 'region'), '') = ''
    or place ->> 'city' is distinct from p_input ->> 'city'
    or not private.fits(array[place ->> 'city', place ->> 'region',
      coalesce(place ->> 'country', ''), coalesce(place ->> 'label', '')], 4, 200)
  then
    raise exception 'invalid_location';
  end if;
  return place;
end $$;
drop function private.names_place;
alter table private.guide_programs drop constraint guide_programs_texts_check;

-- Outings -----------------------------------------------------------------------------------------

-- PostgreSQL reckons with any offset, phones with those that there are.
create or replace function private.is_phone_zone(p_zone text) returns boolean
language sql immutable set search_path = '' as $$
  select p_zone ~* '^(?!posix/|right/)([a-z]+(/[a-z_-]+)+|etc/gmt(-(\d|1[0-4])|\+(\d|1[0-2]))|gmt|utc)$'
$$;
update public.social_events set timezone = 'Europe/Moscow' where not private.is_phone_zone(timezone);

-- The end has to be a day that phones can write, too, and so have the weeks around it: they look there
-- for changed clocks. No phone has ever shown an event beyond.
delete from public.social_events
  where not private.is_phone_time(starts_at + make_interval(mins => duration_minutes, days => 30));
alter table public.social_events add constraint social_events_end_check check (
  private.is_phone_time(starts_at + make_interval(mins => duration_minutes, days => 30)));

-- What is stored already --------------------------------------------------------------------------

create function pg_temp.mended(p_type anyelement, p_stored jsonb) returns jsonb
language plpgsql as $$
declare
  field record;
  mended jsonb := '{}';
begin
  for field in select * from jsonb_each(p_stored) loop
    begin
      mended := mended || private.typed(p_type, jsonb_build_object(field.key, field.value), 'odd');
    exception when raise_exception then
      null;
    end;
  end loop;
  return mended;
end $$;

create function pg_temp.mended_profile(p_form jsonb) returns jsonb language sql as $$
  select '{"title": "", "description": "", "experience": "", "areas": [], "photos": []}'
    || pg_temp.mended(null::private.profile_form, p_form)
$$;
create function pg_temp.mended_terms(p_terms jsonb) returns jsonb language sql as $$
  select '{"rental": false, "price_from": false, "photos": []}'
    || pg_temp.mended(null::private.route_terms, p_terms)
$$;
create function pg_temp.mended_place(p_record jsonb) returns jsonb language sql as $$
  select jsonb_build_object('place', pg_temp.mended(null::private.place, p_record -> 'place'))
$$;

update private.guide_profiles set draft = pg_temp.mended_profile(draft),
  data = case when data is not null then pg_temp.mended_profile(data) end;
update private.guide_programs set data = pg_temp.mended_terms(data);
update private.guide_trips set terms = pg_temp.mended_terms(terms) || pg_temp.mended_place(terms);
update private.guide_requests set data = data || jsonb_build_object('program', pg_temp.mended_terms(data -> 'program'))
  where data ? 'program';
update private.guide_requests set offer = offer || pg_temp.mended_place(offer) where offer is not null;
-- An endless day was taken for a date.
update private.guide_requests set data = data || '{"requested_dates": [], "dates": "не указаны"}'
  where data ->> 'requested_dates' ~ 'infinity';
