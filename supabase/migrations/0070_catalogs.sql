-- The reference lists that phones keep current: races, places, motorcycles and their maintenance.

create table private.catalogs (
  kind text primary key
    check (kind in ('races', 'places', 'motorcycles', 'maintenance', 'race_locations')),
  revision bigint not null,
  metadata json not null,
  entries json not null
);
alter table private.catalogs enable row level security;
comment on column private.catalogs.entries is
  'Word for word as published: the order of an entry''s fields is also their order on the screen.';

create function public.read_mobile_catalog(p_kind text) returns json
language sql stable security definer set search_path = '' as $$
  select json_build_object('revision', revision, 'metadata', metadata, 'entries', entries)
  from private.catalogs where kind = p_kind
$$;
comment on function public.read_mobile_catalog is 'The catalog in force; null while there is none.';

create function public.read_mobile_races() returns json
language sql stable security definer set search_path = '' as $$
  select public.read_mobile_catalog('races')
$$;
comment on function public.read_mobile_races is
  'All races. Phones that find no such function ask for the catalog "races".';

-- Also before anybody has signed in.
grant execute on function public.read_mobile_catalog, public.read_mobile_races
  to anon, authenticated;

create function public.publish_catalog(p_kind text, p_metadata json, p_entries json) returns bigint
language plpgsql security definer set search_path = '' as $$
declare
  published bigint;
begin
  -- A phone refuses a lower revision than it has: with the clock in it, the number keeps growing
  -- even when the database was made anew.
  insert into private.catalogs as c (kind, revision, metadata, entries)
    values (p_kind, (extract(epoch from clock_timestamp()) * 1000)::bigint, p_metadata, p_entries)
    on conflict (kind) do update set
      revision = greatest(c.revision + 1, excluded.revision),
      metadata = excluded.metadata,
      entries = excluded.entries
    returning revision into published;

  if p_kind = 'races' then
    insert into private.recording_targets (kind, id, title, date)
      select 'race', race ->> 'id', race ->> 'title', race ->> 'start_date'
      from json_array_elements(p_entries) as race
      on conflict (kind, id) do update set title = excluded.title, date = excluded.date;
  end if;
  return published;
end $$;
comment on function public.publish_catalog is
  'Puts a catalog in force. Phones check it by the rules of the app and keep what they have when '
  'one entry breaks them: check it first, as scripts/publishCatalog does.';
grant execute on function public.publish_catalog to service_role;
