-- Riders: their profile, their motorcycles and how they ride.

create table public.profiles (
  id uuid primary key references auth.users on delete cascade,
  name text not null default 'Райдер',
  start_number text,
  avatar_url text,
  city text,
  bio text,
  preferred_pace text,
  social_links text[] not null default '{}',
  level text not null default 'novice',
  xp integer not null default 0,
  is_guide boolean not null default false,
  is_visible boolean not null default true,
  interests text[] not null default '{}',
  onboarding_completed boolean not null default false,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  constraint profiles_name_check check (char_length(name) <= 100),
  constraint profiles_start_number_check check (start_number ~ '^[0-9]{1,4}$'),
  constraint profiles_texts_check check (
    char_length(city) <= 100 and char_length(bio) <= 2000 and char_length(preferred_pace) <= 120
  ),
  constraint profiles_social_links_check check (
    cardinality(social_links) <= 5 and array_to_string(social_links, ' ') ~ '^(https://[^ ]+( |$))*$'
  ),
  constraint profiles_xp_check check (xp >= 0)
);
alter table public.profiles enable row level security;
comment on table public.profiles is
  'One row for each account. Others read a rider through rider_profile_v2 and rider_directory_v2.';
comment on column public.profiles.name is '"Райдер" until the rider has chosen one.';
comment on column public.profiles.start_number is 'Text, since leading zeros belong to it.';
comment on column public.profiles.is_visible is 'Whether the directory lists the rider.';

grant select on public.profiles to authenticated;
grant update (
  name, start_number, avatar_url, city, bio, preferred_pace, social_links, is_visible, interests,
  onboarding_completed
) on public.profiles to authenticated;
create policy "Riders read their own profile" on public.profiles
  for select to authenticated using (id = (select auth.uid()));
create policy "Riders change their own profile" on public.profiles
  for update to authenticated using (id = (select auth.uid()));

create function private.require_rider_name() returns trigger
language plpgsql set search_path = '' as $$
begin
  -- A moderator may take a name away; riders themselves can't go back to having none.
  if current_user = 'authenticated' and lower(btrim(new.name)) in ('', 'райдер') then
    raise exception 'rider_name_required';
  end if;
  return new;
end $$;
create trigger require_rider_name before update of name on public.profiles
  for each row execute function private.require_rider_name();
create trigger check_public_texts before insert or update on public.profiles
  for each row execute function private.check_public_texts('name', 'bio', 'preferred_pace');
create trigger touch_updated_at before update on public.profiles
  for each row execute function private.touch_updated_at();

create function private.create_profile() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.profiles (id) values (new.id);
  return new;
end $$;
create trigger create_profile after insert on auth.users
  for each row execute function private.create_profile();

-- Motorcycles -----------------------------------------------------------------------------------

create table public.motorcycles (
  id uuid primary key default gen_random_uuid(),
  profile_id uuid not null references public.profiles on delete cascade,
  brand text not null check (char_length(btrim(brand)) between 1 and 100),
  model text not null check (char_length(btrim(model)) between 1 and 100),
  engine_kind text not null default 'combustion' check (engine_kind in ('combustion', 'electric')),
  engine_cc integer check (engine_cc between 1 and 3000),
  is_primary boolean not null default false,
  photo_url text,
  created_at timestamptz not null default now(),
  constraint motorcycles_engine_check check (engine_kind = 'combustion' or engine_cc is null)
);
alter table public.motorcycles enable row level security;
create index on public.motorcycles (profile_id, created_at desc);
create unique index motorcycles_one_primary on public.motorcycles (profile_id) where is_primary;

grant select on public.motorcycles to authenticated;
grant insert (id, profile_id, brand, model, engine_kind, engine_cc, is_primary, photo_url)
  on public.motorcycles to authenticated;
create policy "Riders see their own garage" on public.motorcycles
  for select to authenticated using (profile_id = (select auth.uid()));
create policy "Riders fill their own garage" on public.motorcycles
  for insert to authenticated with check (profile_id = (select auth.uid()));

create trigger check_public_texts before insert or update on public.motorcycles
  for each row execute function private.check_public_texts('brand', 'model');

create function private.keep_one_primary_motorcycle() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.motorcycles set is_primary = false
    where profile_id = new.profile_id and is_primary and id <> new.id;
  return new;
end $$;
create trigger keep_one_primary before insert or update of is_primary on public.motorcycles
  for each row when (new.is_primary) execute function private.keep_one_primary_motorcycle();

create function public.rider_save_motorcycle(p_id uuid, p_expected_owner uuid, p_input jsonb)
returns void language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  insert into public.motorcycles as m
    (id, profile_id, brand, model, engine_kind, engine_cc, is_primary, photo_url)
  values (
    p_id, account, btrim(p_input ->> 'brand'), btrim(p_input ->> 'model'),
    coalesce(p_input ->> 'engine_kind', 'combustion'), (p_input ->> 'engine_cc')::integer,
    coalesce((p_input ->> 'is_primary')::boolean, false), p_input ->> 'photo_url'
  )
  on conflict (id) do update set
    brand = excluded.brand, model = excluded.model, engine_kind = excluded.engine_kind,
    engine_cc = excluded.engine_cc, is_primary = excluded.is_primary, photo_url = excluded.photo_url
    where m.profile_id = account;
  if not found then
    raise exception 'motorcycle_not_found';
  end if;
end $$;
comment on function public.rider_save_motorcycle is
  'Adds or changes a motorcycle. The app chooses its id, so a repeated call adds no second one.';
grant execute on function public.rider_save_motorcycle to authenticated;

-- How and where someone rides -------------------------------------------------------------------

create table public.social_preferences (
  profile_id uuid primary key references public.profiles on delete cascade,
  city text not null default '',
  region text not null default '',
  profile_region text not null default '',
  experience text not null default 'beginner'
    check (experience in ('beginner', 'intermediate', 'advanced')),
  disciplines text[] not null default '{enduro}' check (disciplines <@ '{enduro,mx}'),
  ride_regions text[] not null default '{}',
  race_regions text[] not null default '{}',
  discovery_enabled boolean not null default true,
  discovery_push boolean not null default true,
  event_push boolean not null default true,
  nearby_ride_push boolean not null default true,
  ride_radius_km integer default 50 check (ride_radius_km between 1 and 20000),
  ride_latitude double precision check (ride_latitude between -90 and 90),
  ride_longitude double precision check (ride_longitude between -180 and 180),
  updated_at timestamptz not null default now(),
  constraint social_preferences_point_check check ((ride_latitude is null) = (ride_longitude is null))
);
alter table public.social_preferences enable row level security;
comment on column public.social_preferences.region is
  'Where the rider goes riding; profile_region is where they say they are from.';

grant select, insert, update on public.social_preferences to authenticated;
create policy "Riders keep their own preferences" on public.social_preferences
  for all to authenticated using (profile_id = (select auth.uid()))
  with check (profile_id = (select auth.uid()));

-- What others see -------------------------------------------------------------------------------

create function private.rider_card(p_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', p.id, 'name', p.name, 'avatar_url', p.avatar_url, 'city', p.city,
    'region', nullif(s.profile_region, ''), 'start_number', p.start_number,
    'disciplines', coalesce(s.disciplines, '{}'), 'experience', s.experience,
    'preferred_pace', p.preferred_pace, 'bio', p.bio, 'social_links', p.social_links,
    'motorcycles', coalesce((
      select jsonb_agg(to_jsonb(m) order by m.is_primary desc, m.created_at desc)
      from public.motorcycles m where m.profile_id = p.id), '[]')
  )
  from public.profiles p left join public.social_preferences s on s.profile_id = p.id
  where p.id = p_id
$$;
comment on function private.rider_card is 'The public side of a rider, the same wherever one is shown.';

create function public.rider_profile_v2(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.account();
  return private.rider_card(p_id);
end $$;
grant execute on function public.rider_profile_v2 to authenticated;

create function public.rider_directory_v2(
  p_search text, p_region text, p_discipline text, p_experience text, p_offset integer, p_limit integer
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  -- "ё" finds "е", and what riders type is no pattern.
  search text := '%' || regexp_replace(replace(lower(btrim(p_search)), 'ё', 'е'), '([%_\\])', '\\\1', 'g') || '%';
  place text := '%' || regexp_replace(replace(lower(btrim(p_region)), 'ё', 'е'), '([%_\\])', '\\\1', 'g') || '%';
begin
  return coalesce((
    select jsonb_agg(private.rider_card(found.id) order by found.position)
    from (
      select p.id, row_number() over (order by lower(p.name), p.id) as position
      from public.profiles p left join public.social_preferences s on s.profile_id = p.id
      where p.onboarding_completed and p.is_visible and p.id <> account
        and (p_search = '' or replace(lower(p.name), 'ё', 'е') like search or p.start_number = btrim(p_search))
        and (p_region = '' or replace(lower(concat_ws(' ', p.city, s.profile_region)), 'ё', 'е') like place)
        and (p_discipline = '' or p_discipline = any (s.disciplines))
        and (p_experience = '' or s.experience = p_experience)
      order by position
      offset greatest(p_offset, 0) limit least(greatest(p_limit, 1), 100)
    ) found
  ), '[]');
end $$;
comment on function public.rider_directory_v2 is
  'A page of riders by name. Empty texts are no filter; a page that is not full is the last.';
grant execute on function public.rider_directory_v2 to authenticated;

-- Photos ----------------------------------------------------------------------------------------

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('rider-photos', 'rider-photos', true, 5242880, '{image/jpeg}');

create policy "Riders add photos to their own folder" on storage.objects
  for insert to authenticated
  with check (bucket_id = 'rider-photos' and storage.foldername(name) = array[(select auth.uid())::text]);
create policy "Riders find their own photos" on storage.objects
  for select to authenticated
  using (bucket_id = 'rider-photos' and storage.foldername(name) = array[(select auth.uid())::text]);
