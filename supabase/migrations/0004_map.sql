-- The icons of map markers, which can change without an update of the app.

create table private.map_icon_catalogs (
  revision bigint generated always as identity primary key,
  manifest jsonb not null,
  published_at timestamptz not null default now()
);
alter table private.map_icon_catalogs enable row level security;
comment on table private.map_icon_catalogs is
  'Published sets of marker icons; phones use the one with the highest revision.';

create function public.read_map_icon_catalog(p_known_revision bigint) returns jsonb
language sql stable security definer set search_path = '' as $$
  select case
    when revision = p_known_revision
      then jsonb_build_object('unchanged', true, 'revision', revision)
    else jsonb_build_object('revision', revision, 'manifest', manifest)
  end
  from private.map_icon_catalogs order by revision desc limit 1
$$;
comment on function public.read_map_icon_catalog is
  'The newest set, or only its revision when the caller has it already; null while there is none.';
grant execute on function public.read_map_icon_catalog to anon, authenticated;

create function public.publish_map_icon_catalog(p_manifest jsonb) returns bigint
language plpgsql security definer set search_path = '' as $$
declare
  unbound text;
  published bigint;
begin
  select key into unbound
  from unnest(array[
    'race', 'event', 'rider', 'search', 'motocross_track', 'enduro_track', 'motorcycle_school',
    'motorcycle_service', 'motorcycle_shop', 'track_unspecified', 'meeting'
  ]) as key
  where not exists (
    select from jsonb_array_elements(p_manifest -> 'icons') as icon
    where icon ->> 'id' = p_manifest -> 'bindings' ->> key
  )
  limit 1;
  if unbound is not null or p_manifest ->> 'schemaVersion' is distinct from '1' then
    raise exception 'invalid_icon_catalog' using detail = coalesce(unbound, 'schemaVersion');
  end if;
  insert into private.map_icon_catalogs (manifest) values (p_manifest)
    returning revision into published;
  return published;
end $$;
comment on function public.publish_map_icon_catalog is
  'Publishes a set of icons: 64 × 64 PNGs in Base64 with their SHA-256, and one for each marker kind. Phones refuse a set that breaks these rules and keep what they have.';
grant execute on function public.publish_map_icon_catalog to service_role;
