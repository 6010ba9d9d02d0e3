-- What riders organise themselves: outings and races, who may see them, and how their authors change them.

create function private.event_closes_at(
  p_kind text, p_management text, p_starts_at timestamptz, p_minutes integer, p_zone text
) returns timestamptz language sql immutable set search_path = '' as $$
  select case when p_kind = 'ride' and p_management is distinct from 'guide'
    then ((((p_starts_at at time zone 'UTC') + make_interval(mins => p_minutes)) at time zone 'UTC'
      at time zone p_zone)::date + 1)::timestamp at time zone p_zone
    else p_starts_at end
$$;
comment on function private.event_closes_at is
  'Until then riders join and the author edits: an outing lasts until the local midnight after its end, races and guided trips close at their start.';
-- A column is computed from it, also when a rider writes.
grant execute on function private.event_closes_at to authenticated, service_role;

create table public.social_events (
  id uuid primary key,
  author_id uuid not null references public.profiles on delete cascade,
  revision integer not null default 1,
  kind text not null check (kind in ('ride', 'race')),
  management_kind text check (management_kind = 'guide'),
  status text not null default 'published' check (status in ('published', 'cancelled')),
  audience text not null check (audience in ('everyone', 'friends', 'invite')),
  title text not null check (char_length(btrim(title)) between 3 and 120),
  description text not null default '' check (char_length(description) <= 5000),
  organizer text check (char_length(organizer) <= 1000),
  official_url text check (official_url ~ '^https://' and char_length(official_url) <= 4000),
  gpx_url text check (gpx_url ~ '^https://' and char_length(gpx_url) <= 4000),
  region text not null check (char_length(region) between 1 and 100),
  city text not null check (char_length(city) between 1 and 100),
  meeting_area text not null check (char_length(meeting_area) between 1 and 500),
  public_lat double precision check (public_lat between -90 and 90),
  public_lng double precision check (public_lng between -180 and 180),
  location_precision text not null default 'area' check (location_precision in ('area', 'venue')),
  starts_at timestamptz not null,
  duration_minutes integer not null check (duration_minutes >= 15),
  timezone text not null,
  discipline text not null check (discipline in ('enduro', 'mx')),
  experiences text[] not null check (
    cardinality(experiences) between 1 and 3 and experiences <@ '{beginner,intermediate,advanced}'),
  pace text not null check (char_length(pace) between 1 and 200),
  terrain text not null check (char_length(terrain) between 1 and 1000),
  created_at timestamptz not null default clock_timestamp(),
  closes_at timestamptz not null generated always as (
    private.event_closes_at(kind, management_kind, starts_at, duration_minutes, timezone)) stored,
  constraint social_events_point_check check ((public_lat is null) = (public_lng is null)),
  constraint social_events_day_check check (
    kind = 'ride' or management_kind = 'guide' or duration_minutes <= 1440)
);
alter table public.social_events enable row level security;
create index on public.social_events (starts_at, id);
create index on public.social_events (author_id);
comment on column public.social_events.management_kind is
  '"guide": a guided trip, which only the functions of guides change. A place that the guide has confirmed is a participation.';
create trigger check_public_texts after insert or update on public.social_events for each row
  execute function private.check_public_texts(
    'title', 'description', 'pace', 'terrain', 'meeting_area', 'organizer');

create table public.social_event_meetings (
  event_id uuid primary key references public.social_events on delete cascade,
  meeting_details text not null default '' check (char_length(meeting_details) <= 2000),
  latitude double precision check (latitude between -90 and 90),
  longitude double precision check (longitude between -180 and 180),
  constraint social_event_meetings_point_check check ((latitude is null) = (longitude is null))
);
alter table public.social_event_meetings enable row level security;

create table public.social_participations (
  event_id uuid not null references public.social_events on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  status text not null check (status in ('going', 'left')),
  public_going boolean not null default false,
  joined_at timestamptz not null default clock_timestamp(),
  primary key (event_id, profile_id),
  constraint social_participations_public_check check (status = 'going' or not public_going)
);
alter table public.social_participations enable row level security;
create index on public.social_participations (profile_id);
comment on table public.social_participations is
  'The company of an event ("going"), which knows the meeting point and talks in the chat. Whoever has also marked it in public is counted and listed for all.';

create table public.social_event_invitations (
  event_id uuid not null references public.social_events on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined', 'revoked')),
  created_at timestamptz not null default clock_timestamp(),
  primary key (event_id, profile_id)
);
alter table public.social_event_invitations enable row level security;
create index on public.social_event_invitations (profile_id);

create table public.social_transport (
  event_id uuid not null references public.social_events on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  mode text not null check (mode in ('skip', 'need', 'offer')),
  bike_spaces integer not null check (bike_spaces between 0 and 3),
  passenger_spaces integer not null check (passenger_spaces between 0 and 8),
  note text not null check (char_length(note) <= 500),
  updated_at timestamptz not null default clock_timestamp(),
  primary key (event_id, profile_id)
);
alter table public.social_transport enable row level security;
create index on public.social_transport (profile_id);

create table public.event_bookmarks (
  profile_id uuid not null references public.profiles on delete cascade,
  event_id uuid not null references public.social_events on delete cascade,
  primary key (profile_id, event_id)
);
alter table public.event_bookmarks enable row level security;
create index on public.event_bookmarks (event_id);

-- Who sees what ---------------------------------------------------------------------------------

create function private.can_see_event(event uuid, viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.social_events e
    where e.id = event and (
      e.audience = 'everyone'
      or e.author_id = viewer
      or e.audience = 'friends' and private.are_friends(e.author_id, viewer)
      or exists (
        select from public.social_participations p
        where p.event_id = event and p.profile_id = viewer and p.status = 'going')
      -- Also declined or revoked: the rider reads why there is no joining.
      or exists (
        select from public.social_event_invitations i
        where i.event_id = event and i.profile_id = viewer)))
$$;

create function private.in_event_company(event uuid, rider uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.social_events where id = event and author_id = rider)
    or exists (
      select from public.social_participations
      where event_id = event and profile_id = rider and status = 'going')
$$;
comment on function private.in_event_company is
  'Whether the rider knows the meeting point, transport and chat: the author always does.';
grant execute on function private.can_see_event, private.in_event_company to authenticated;

grant select on public.social_events to anon, authenticated;
create policy "Everybody reads open events" on public.social_events
  for select to anon, authenticated using (audience = 'everyone');
create policy "Riders read closed events that are meant for them" on public.social_events
  for select to authenticated using (
    audience <> 'everyone' and private.can_see_event(id, (select auth.uid())));

grant select on public.social_event_meetings, public.social_transport, public.social_participations,
  public.social_event_invitations to authenticated;
create policy "The company knows the meeting point" on public.social_event_meetings
  for select to authenticated using (private.in_event_company(event_id, (select auth.uid())));
create policy "The company knows who can carry whom" on public.social_transport
  for select to authenticated using (private.in_event_company(event_id, (select auth.uid())));
create policy "Riders read their own participation" on public.social_participations
  for select to authenticated using (profile_id = (select auth.uid()));
create policy "Riders read their invitations, authors all of an event" on public.social_event_invitations
  for select to authenticated using (
    profile_id = (select auth.uid())
    or exists (
      select from public.social_events e where e.id = event_id and e.author_id = (select auth.uid())));

grant select, insert, delete on public.event_bookmarks to authenticated;
create policy "Riders read their bookmarks" on public.event_bookmarks
  for select to authenticated using (profile_id = (select auth.uid()));
create policy "Riders remove their bookmarks" on public.event_bookmarks
  for delete to authenticated using (profile_id = (select auth.uid()));
create policy "Riders save events that they see" on public.event_bookmarks
  for insert to authenticated with check (
    profile_id = (select auth.uid()) and private.can_see_event(event_id, (select auth.uid())));

create function public.social_event_author(p_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('id', id, 'name', name, 'avatar_url', avatar_url)
  from public.profiles p
  where id = p_id and (
    auth.uid() is not null
    or exists (select from public.social_events where author_id = p_id and audience = 'everyone'))
$$;
comment on function public.social_event_author is
  'Name and picture of a rider; without an account only of those who have published for everyone.';
grant execute on function public.social_event_author to anon, authenticated;

-- Rides can belong to events --------------------------------------------------------------------

create function private.keep_event_target() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    update private.recording_targets set removed_at = now() where kind = 'event' and id = old.id::text;
    return old;
  end if;
  insert into private.recording_targets (kind, id, title, date)
    values ('event', new.id, new.title, (new.starts_at at time zone new.timezone)::date)
    on conflict (kind, id) do update set title = excluded.title, date = excluded.date;
  return new;
end $$;
create trigger keep_event_target
  after insert or delete or update of title, starts_at, timezone on public.social_events
  for each row execute function private.keep_event_target();

-- What riders hear of events --------------------------------------------------------------------

insert into private.notification_kinds (kind, push_type, target_fields) values
  ('discovery', 'social_event', '{event_id}'),
  ('invitation', 'social_event', '{event_id}'),
  ('changed', 'social_event', '{event_id}'),
  ('cancelled', 'social_event', '{event_id}');

create function private.event_when(p_event public.social_events) returns text
language sql stable set search_path = '' as $$
  select extract(day from start) || ' ' || (array['января', 'февраля', 'марта', 'апреля', 'мая', 'июня',
    'июля', 'августа', 'сентября', 'октября', 'ноября', 'декабря'])[extract(month from start)::integer]
    || to_char(start, ' в HH24:MI')
  from (select (p_event.starts_at at time zone p_event.timezone)) _ (start)
$$;
comment on function private.event_when is 'Local day and time for notifications: "5 июня в 10:00".';

create function private.tell_event_company(p_event public.social_events, p_kind text, p_body text)
returns void language sql security definer set search_path = '' as $$
  select private.notify(
    profile_id, p_kind, p_event.author_id, jsonb_build_object('event_id', p_event.id), p_event.title, p_body)
  from (
    select profile_id from public.social_participations where event_id = p_event.id and status = 'going'
    union
    select profile_id from public.social_event_invitations where event_id = p_event.id and status = 'pending'
  ) _
$$;
comment on function private.tell_event_company is 'Tells whoever goes, and whoever still thinks about it.';

create function private.announce_event(p_event public.social_events) returns void
language sql security definer set search_path = '' as $$
  select private.notify(
    profile_id, 'discovery', p_event.author_id, jsonb_build_object('event_id', p_event.id), p_event.title,
    p_event.city || ', ' || private.event_when(p_event))
  from public.social_preferences s
  where discovery_enabled and nearby_ride_push and p_event.discipline = any (disciplines)
    -- Half the way around the earth is 20015 km long; the sum may pass 1 by a rounding error.
    and 6371 * acos(least(1, sin(radians(ride_latitude)) * sin(radians(p_event.public_lat))
      + cos(radians(ride_latitude)) * cos(radians(p_event.public_lat))
        * cos(radians(ride_longitude - p_event.public_lng)))) <= coalesce(ride_radius_km, 50)
    and not private.is_blocked(profile_id, p_event.author_id)
    and not exists (
      select from public.social_event_invitations i
      where i.event_id = p_event.id and i.profile_id = s.profile_id)
$$;
comment on function private.announce_event is 'Tells riders of a new outing for everyone near their home area.';
