-- One value that a phone can't read would spoil a page for everybody who opens it: a made-up time zone
-- or a time without end fails when it is written out, and so does a number or a record in place of a text.

-- Phones read years of four digits. No phone has ever shown an event outside of them.
delete from public.social_events
  where (starts_at between '0001-01-01T00:00:00Z' and '9999-12-31T00:00:00Z') is not true;
alter table public.social_events add constraint social_events_start_check check (
  starts_at between '0001-01-01T00:00:00Z' and '9999-12-31T00:00:00Z');

-- PostgreSQL also takes rules of one's own for zones, such as "Moscow3", and short names.
create function private.is_phone_zone(p_zone text) returns boolean
language sql immutable set search_path = '' as $$
  select p_zone ~* '^(?!posix/|right/)([a-z]+(/[a-z_-]+)+|etc/gmt[-+]\d{1,2}|gmt|utc)$'
$$;
update public.social_events set timezone = 'Europe/Moscow' where not private.is_phone_zone(timezone);
alter table public.social_events add constraint social_events_timezone_check check (
  private.is_phone_zone(timezone));

create or replace function private.checked_point(p_point jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  source jsonb := p_point -> 'sourceRef';
begin
  if not coalesce((p_point ->> 'latitude')::float8 between -90 and 90
    and (p_point ->> 'longitude')::float8 between -180 and 180
    and coalesce(char_length(p_point ->> 'label') <= 200, true)
    and coalesce((p_point ->> 'accuracyM')::float8 between 0 and 100000, true)
    and coalesce(char_length(p_point ->> 'capturedAt') <= 40, true), false)
  then
    raise exception 'invalid_location';
  elsif source is not null and not exists (
    select from private.catalogs, json_array_elements(entries) place
    where kind = 'places' and place ->> 'id' = source ->> 'id')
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
comment on function private.checked_point is
  'A point for a message, each field with its own type: the other riders'' phones count on them.';

create function private.names_place(p_place jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select private.only_texts(
    jsonb_strip_nulls(private.fields_of(p_place, '{label,city,region,country}'))::json)
$$;
comment on function private.names_place is 'Whatever names the place is a text, or missing.';

create or replace function private.club_location(p_input jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  place jsonb := p_input -> 'location';
begin
  if jsonb_typeof(place) is distinct from 'object' then
    return null;
  end if;
  if jsonb_typeof(place -> 'latitude') is distinct from 'number'
    or jsonb_typeof(place -> 'longitude') is distinct from 'number'
    or abs((place ->> 'latitude')::numeric) > 90 or abs((place ->> 'longitude')::numeric) > 180
    or not private.names_place(place)
    or coalesce(btrim(place ->> 'city'), '') = '' or coalesce(btrim(place ->> 'region'), '') = ''
    or place ->> 'city' is distinct from p_input ->> 'city'
    or not private.fits(array[place ->> 'city', place ->> 'region',
      coalesce(place ->> 'country', ''), coalesce(place ->> 'label', '')], 4, 200)
  then
    raise exception 'invalid_location';
  end if;
  return (
    select jsonb_object_agg(field, place -> field)
    from unnest('{latitude,longitude,city,region,country,label}'::text[]) field);
end $$;

create or replace function private.is_guide_area(p_area jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select private.has_length(p_area ->> 'label', 1, 300)
    and coalesce(p_area #>> '{searchArea,cityId}', p_area #>> '{searchArea,regionId}', '') <> ''
    and length(p_area::text) <= 8000
    and private.names_place(p_area)
$$;

alter table private.guide_programs add constraint guide_programs_texts_check check (
  private.only_texts(jsonb_strip_nulls(private.fields_of(data,
    '{title,description,pace,terrain,distance_km,requirements,included,excluded,cancellation}'))::json)
) not valid;
