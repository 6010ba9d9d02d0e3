-- Guided trips: an event of the guide with places that riders apply for and the guide confirms.
-- Whoever changes places, applications or leaders locks the trip first, so that no place is given twice.

create table private.guide_trips (
  event_id uuid primary key references public.social_events on delete cascade,
  guide_id uuid not null references private.guide_profiles on delete cascade,
  program_id uuid references private.guide_programs on delete set null,
  revision integer not null default 1,
  terms jsonb not null,
  capacity integer not null check (capacity between 1 and 50),
  minimum integer not null,
  recruiting boolean not null,
  constraint guide_trips_minimum_check check (minimum between 1 and capacity)
);
alter table private.guide_trips enable row level security;
create index on private.guide_trips (guide_id);
create index on private.guide_trips (program_id);
comment on table private.guide_trips is 'One row for each event of management kind "guide".';
comment on column private.guide_trips.terms is
  'The route and its price as they were when riders began to apply, and the place.';

create table private.guide_applications (
  id uuid primary key,
  event_id uuid not null references private.guide_trips on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  revision integer not null default 1,
  status text not null check (status in ('pending', 'confirmed', 'declined', 'withdrawn', 'cancelled')),
  party_size integer not null check (party_size between 1 and 50),
  rentals integer not null,
  note text not null check (char_length(note) <= 2000),
  total_minor bigint not null check (total_minor >= 0),
  created_at timestamptz not null default clock_timestamp(),
  active boolean not null generated always as (status in ('pending', 'confirmed')) stored,
  constraint guide_applications_rentals_check check (rentals between 0 and party_size)
);
alter table private.guide_applications enable row level security;
create index on private.guide_applications (event_id);
create index on private.guide_applications (profile_id);
create unique index on private.guide_applications (event_id, profile_id) where active;
comment on column private.guide_applications.total_minor is 'Kopecks for the whole company; beyond 32 bits.';

create table private.guide_leaders (
  event_id uuid not null references private.guide_trips on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  revision integer not null default 1,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined', 'revoked')),
  primary key (event_id, profile_id)
);
alter table private.guide_leaders enable row level security;
create index on private.guide_leaders (profile_id);

create function private.places_used(p_trip uuid) returns integer
language sql stable security definer set search_path = '' as $$
  select coalesce(sum(party_size), 0)::integer from private.guide_applications
  where event_id = p_trip and status = 'confirmed'
$$;

create function private.is_trip_ahead(p_trip uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.social_events where id = p_trip and status = 'published' and starts_at > now())
$$;

create function private.locked_trip(p_id uuid) returns private.guide_trips
language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips;
begin
  select * into trip from private.guide_trips where event_id = p_id for update;
  if not found then
    raise exception 'trip_unavailable';
  end if;
  return trip;
end $$;

create function private.own_trip(p_account uuid, p_id uuid, p_revision integer) returns private.guide_trips
language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips := private.locked_trip(p_id);
begin
  if trip.guide_id <> p_account then
    raise exception 'forbidden';
  end if;
  perform private.assert_revision(trip.revision, p_revision);
  return trip;
end $$;

create function private.tell_trip_riders(p_trip uuid, p_actor uuid, p_body text) returns void
language sql security definer set search_path = '' as $$
  select private.tell_of_guide(rider, p_actor, 'trip', p_trip, e.title, p_body)
  from public.social_events e, (
    select profile_id from private.guide_applications where event_id = p_trip and active
    union
    select profile_id from private.guide_leaders where event_id = p_trip and status in ('pending', 'accepted')
  ) _ (rider)
  where e.id = p_trip
$$;

-- The event behind a trip ---------------------------------------------------------------------------

create function private.assert_trip_dates(p_input jsonb) returns void
language plpgsql stable set search_path = '' as $$
declare
  starts timestamptz := (p_input ->> 'starts_at')::timestamptz;
  duration interval := (p_input ->> 'ends_at')::timestamptz - starts;
begin
  if duration is null or starts <= now() or starts > now() + interval '3 years'
    or duration not between interval '15 minutes' and interval '30 days'
  then
    raise exception 'invalid_dates';
  end if;
end $$;

create function private.trip_minutes(p_input jsonb) returns integer
language sql stable set search_path = '' as $$
  select round(extract(epoch from
    (p_input ->> 'ends_at')::timestamptz - (p_input ->> 'starts_at')::timestamptz) / 60)::integer
$$;

create function private.write_trip_event(
  p_id uuid, p_guide uuid, p_audience text, p_terms jsonb, p_input jsonb
) returns void language plpgsql security definer set search_path = '' as $$
declare
  place jsonb := p_terms -> 'place';
  starts timestamptz := (p_input ->> 'starts_at')::timestamptz;
  region text := coalesce(nullif(btrim(place ->> 'region'), ''), place ->> 'label');
begin
  perform private.assert_trip_dates(p_input);
  if not private.is_guide_area(place) then
    raise exception 'invalid_areas';
  elsif not private.has_length(p_input ->> 'meeting', 1, 2000) then
    raise exception 'invalid_meeting';
  elsif not exists (select from pg_catalog.pg_timezone_names where name = p_input ->> 'timezone') then
    raise exception 'invalid_timezone';
  end if;
  insert into public.social_events as e (
      id, author_id, kind, management_kind, audience, title, description, region, city, meeting_area,
      public_lat, public_lng, starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain)
    values (
      p_id, p_guide, 'ride', 'guide', p_audience, p_terms ->> 'title', p_terms ->> 'description',
      left(region, 100), left(coalesce(nullif(btrim(place ->> 'city'), ''), region), 100), place ->> 'label',
      (place ->> 'latitude')::double precision, (place ->> 'longitude')::double precision, starts,
      private.trip_minutes(p_input), p_input ->> 'timezone',
      'enduro', array[p_terms ->> 'difficulty'],
      coalesce(left(nullif(btrim(p_terms ->> 'pace'), ''), 200), 'По группе'),
      coalesce(left(nullif(btrim(p_terms ->> 'terrain'), ''), 1000), 'Маршрут гида'))
    on conflict (id) do update set
      revision = e.revision + 1, title = excluded.title, description = excluded.description,
      region = excluded.region, city = excluded.city, meeting_area = excluded.meeting_area,
      public_lat = excluded.public_lat, public_lng = excluded.public_lng, starts_at = excluded.starts_at,
      duration_minutes = excluded.duration_minutes, timezone = excluded.timezone,
      experiences = excluded.experiences, pace = excluded.pace, terrain = excluded.terrain
      where e.author_id = p_guide and e.management_kind = 'guide';
  if not found then
    raise exception 'revision_conflict';
  end if;
  insert into public.social_event_meetings (event_id, meeting_details, latitude, longitude)
    values (p_id, btrim(p_input ->> 'meeting'), (p_input #>> '{coordinate,latitude}')::double precision,
      (p_input #>> '{coordinate,longitude}')::double precision)
    on conflict (event_id) do update set meeting_details = excluded.meeting_details,
      latitude = excluded.latitude, longitude = excluded.longitude;
end $$;
comment on function private.write_trip_event is
  'The place is public and as exact as a town; where to meet, in words and maybe as a point, is for the company.';

create function private.join_trip(p_trip uuid, p_rider uuid) returns void
language sql security definer set search_path = '' as $$
  insert into public.social_participations (event_id, profile_id, status) values (p_trip, p_rider, 'going')
    on conflict (event_id, profile_id) do update set status = 'going', joined_at = now()
$$;
comment on function private.join_trip is 'From now on the rider knows the meeting point and talks in the chat.';

-- What guides do ------------------------------------------------------------------------------------

create function private.trip_terms(p_account uuid, p_input jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  program private.guide_programs;
begin
  select * into program from private.guide_programs
    where id = (p_input ->> 'program_id')::uuid and guide_id = p_account and published and not suspended;
  if not found then
    raise exception 'program_unavailable';
  elsif (program.data ->> 'price_from')::boolean then
    raise exception 'exact_price_required';
  end if;
  return program.data || jsonb_build_object('place', p_input -> 'place');
end $$;

create function private.keeps_terms(p_trip private.guide_trips, p_input jsonb) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (e.starts_at, e.duration_minutes, e.timezone)
      = ((p_input ->> 'starts_at')::timestamptz, private.trip_minutes(p_input), p_input ->> 'timezone')
    and p_trip.terms -> 'place' = p_input -> 'place'
    and (p_trip.program_id is null or p_trip.program_id = (p_input ->> 'program_id')::uuid), false)
  from public.social_events e where e.id = p_trip.event_id
$$;

create function private.save_trip(p_account uuid, p_id uuid, p_input jsonb, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips;
  places integer := (p_input ->> 'capacity')::integer;
  least integer := (p_input ->> 'minimum')::integer;
  fresh jsonb;
begin
  if places is null or least is null or places not between 1 and 50 or least not between 1 and places then
    raise exception 'invalid_party';
  end if;
  if p_revision is null then
    perform private.assert_guides_open();
    perform private.organizing_guide(p_account);
    if 50 <= (
      select count(*) from public.social_events
      where author_id = p_account and status = 'published' and closes_at > now())
    then
      -- Every phone reads all that lie ahead.
      raise exception 'rate_limited';
    elsif exists (select from public.social_events where id = p_id) then
      raise exception 'revision_conflict';
    end if;
    fresh := private.trip_terms(p_account, p_input);
    perform private.write_trip_event(p_id, p_account, 'everyone', fresh, p_input);
    insert into private.guide_trips (event_id, guide_id, program_id, terms, capacity, minimum, recruiting)
      values (p_id, p_account, (p_input ->> 'program_id')::uuid, fresh, places, least, true);
    return;
  end if;

  trip := private.own_trip(p_account, p_id, p_revision);
  if not private.is_trip_ahead(p_id) then
    raise exception 'trip_closed';
  elsif places < private.places_used(p_id) then
    raise exception 'insufficient_capacity';
  elsif not exists (select from private.guide_applications where event_id = p_id and active) then
    -- Nobody has agreed to anything yet: the route that is chosen now brings its own price.
    fresh := private.trip_terms(p_account, p_input);
  elsif private.keeps_terms(trip, p_input) then
    fresh := trip.terms;
  else
    raise exception 'trip_terms_locked';
  end if;
  perform private.write_trip_event(p_id, p_account, audience, fresh, p_input)
    from public.social_events where id = p_id;
  update private.guide_trips set revision = revision + 1, terms = fresh, capacity = places, minimum = least,
      program_id = coalesce((p_input ->> 'program_id')::uuid, program_id)
    where event_id = p_id;
  perform private.tell_trip_riders(p_id, p_account, 'Гид уточнил детали поездки');
end $$;

create function private.set_recruitment(p_account uuid, p_id uuid, p_open boolean, p_revision integer)
returns void language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips := private.own_trip(p_account, p_id, p_revision);
begin
  if not private.is_trip_ahead(p_id) then
    raise exception 'trip_closed';
  elsif p_open is null or trip.recruiting = p_open
    or (select audience from public.social_events where id = p_id) = 'invite'
  then
    raise exception 'invalid_transition';
  elsif p_open then
    perform private.organizing_guide(p_account);
  end if;
  update private.guide_trips set recruiting = p_open, revision = revision + 1 where event_id = p_id;
end $$;

create function private.cancel_trip(p_account uuid, p_id uuid, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.own_trip(p_account, p_id, p_revision);
  if not private.is_trip_ahead(p_id) then
    raise exception 'invalid_transition';
  end if;
  perform private.tell_trip_riders(p_id, p_account, 'Поездка отменена');
  update public.social_events set status = 'cancelled', revision = revision + 1 where id = p_id;
  -- The company stays: it can still read its chat.
  update private.guide_applications set status = 'cancelled', revision = revision + 1
    where event_id = p_id and active;
  update private.guide_trips set recruiting = false, revision = revision + 1 where event_id = p_id;
end $$;

create function private.invite_leader(p_account uuid, p_trip uuid, p_peer uuid, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.own_trip(p_account, p_trip, p_revision);
  if not private.is_trip_ahead(p_trip) then
    raise exception 'trip_closed';
  elsif p_peer = p_account then
    raise exception 'invalid_transition';
  elsif not private.is_guide_visible(p_peer, p_account) then
    raise exception 'guide_unavailable';
  elsif exists (
    select from private.guide_applications where event_id = p_trip and profile_id = p_peer and active)
  then
    raise exception 'client_not_leader';
  end if;
  insert into private.guide_leaders as l (event_id, profile_id) values (p_trip, p_peer)
    on conflict (event_id, profile_id) do update set status = 'pending', revision = l.revision + 1
      where l.status in ('declined', 'revoked');
  if not found then
    raise exception 'invalid_transition';
  end if;
  perform private.tell_of_guide(p_peer, p_account, 'trip', p_trip, title, 'Вас приглашают ведущим')
    from public.social_events where id = p_trip;
end $$;

create function private.decide_leader(
  p_account uuid, p_trip uuid, p_peer uuid, p_decision text, p_revision integer
) returns void language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips := private.locked_trip(p_trip);
  leader private.guide_leaders;
  next_status text := case p_decision
    when 'accept' then 'accepted' when 'decline' then 'declined' when 'revoke' then 'revoked' end;
begin
  if p_account is distinct from (case p_decision when 'revoke' then trip.guide_id else p_peer end) then
    raise exception 'forbidden';
  end if;
  select * into leader from private.guide_leaders where event_id = p_trip and profile_id = p_peer for update;
  if next_status is null or leader.status is null
    or leader.status <> 'pending' and (p_decision <> 'revoke' or leader.status <> 'accepted')
  then
    raise exception 'invalid_transition';
  end if;
  perform private.assert_revision(leader.revision, p_revision);
  if p_decision = 'accept' then
    if not private.is_trip_ahead(p_trip) then
      raise exception 'trip_closed';
    end if;
    perform private.join_trip(p_trip, p_peer);
  elsif leader.status = 'accepted' then
    perform private.leave_event(p_peer, p_trip);
  end if;
  update private.guide_leaders set status = next_status, revision = revision + 1
    where event_id = p_trip and profile_id = p_peer;
  perform private.tell_of_guide(
      case p_decision when 'revoke' then p_peer else trip.guide_id end, p_account, 'trip', p_trip, title,
      case p_decision when 'accept' then 'Второй гид принял приглашение'
        when 'decline' then 'Второй гид отклонил приглашение'
        else 'Приглашение ведущим отозвано' end)
    from public.social_events where id = p_trip;
end $$;

-- What riders do ------------------------------------------------------------------------------------

create function private.assert_not_flooding(p_account uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if 10 <= (
    select count(*) from private.guide_applications
    where profile_id = p_account and created_at > now() - interval '1 minute')
  then
    raise exception 'rate_limited';
  end if;
end $$;

create function private.apply_for_trip(
  p_account uuid, p_command uuid, p_trip uuid, p_input jsonb, p_revision integer
) returns void language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips;
  party integer := (p_input ->> 'party_size')::integer;
  bikes integer := coalesce((p_input ->> 'rentals')::integer, 0);
begin
  perform private.assert_guides_open();
  perform private.assert_not_flooding(p_account);
  trip := private.locked_trip(p_trip);
  if not private.can_see_event(p_trip, p_account) or private.is_blocked(trip.guide_id, p_account) then
    raise exception 'trip_unavailable';
  elsif trip.guide_id = p_account or exists (
    select from private.guide_leaders
    where event_id = p_trip and profile_id = p_account and status in ('pending', 'accepted'))
  then
    raise exception 'leader_not_client';
  elsif exists (
    select from private.guide_applications where event_id = p_trip and profile_id = p_account and active)
  then
    raise exception 'application_exists';
  elsif not trip.recruiting or not private.is_trip_ahead(p_trip) then
    raise exception 'trip_closed';
  elsif not private.is_guide_visible(trip.guide_id, p_account) then
    raise exception 'guide_unavailable';
  end if;
  perform private.assert_revision(trip.revision, p_revision);
  if party is null or party not between 1 and 50 or bikes not between 0 and party then
    raise exception 'invalid_party';
  elsif bikes > 0 and not (trip.terms ->> 'rental')::boolean then
    raise exception 'rental_unavailable';
  elsif party > trip.capacity - private.places_used(p_trip) then
    raise exception 'insufficient_capacity';
  end if;
  -- The command's own id: should it come back after months, it still makes no second application.
  insert into private.guide_applications
      (id, event_id, profile_id, status, party_size, rentals, note, total_minor)
    values (p_command, p_trip, p_account, 'pending', party, bikes, coalesce(p_input ->> 'note', ''),
      private.guide_total(trip.terms, party));
  perform private.tell_of_guide(
      trip.guide_id, p_account, 'trip', p_trip, trip.terms ->> 'title', name || ': заявка, мест: ' || party)
    from public.profiles where id = p_account;
end $$;

create function private.locked_application(p_id uuid, p_revision integer) returns private.guide_applications
language plpgsql security definer set search_path = '' as $$
declare
  application private.guide_applications;
begin
  perform private.locked_trip(event_id) from private.guide_applications where id = p_id;
  select * into application from private.guide_applications where id = p_id;
  if not found then
    raise exception 'forbidden';
  elsif not application.active then
    raise exception 'application_closed';
  end if;
  perform private.assert_revision(application.revision, p_revision);
  return application;
end $$;

create function private.decide_application(p_account uuid, p_id uuid, p_decision text, p_revision integer)
returns void language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips;
  application private.guide_applications;
begin
  select t.* into trip from private.guide_trips t
    join private.guide_applications a using (event_id) where a.id = p_id;
  if trip.guide_id is distinct from p_account then
    raise exception 'forbidden';
  end if;
  application := private.locked_application(p_id, p_revision);
  if application.status <> 'pending' then
    raise exception 'application_closed';
  elsif p_decision = 'confirm' then
    -- What was read before the lock may have changed since.
    select * into trip from private.guide_trips where event_id = application.event_id;
    if not private.is_trip_ahead(trip.event_id) then
      raise exception 'trip_closed';
    elsif application.party_size > trip.capacity - private.places_used(trip.event_id) then
      raise exception 'insufficient_capacity';
    end if;
    perform private.join_trip(trip.event_id, application.profile_id);
  elsif p_decision is distinct from 'decline' then
    raise exception 'invalid_transition';
  end if;
  update private.guide_applications set revision = revision + 1,
      status = case p_decision when 'confirm' then 'confirmed' else 'declined' end
    where id = p_id;
  perform private.tell_of_guide(
    application.profile_id, p_account, 'trip', trip.event_id, trip.terms ->> 'title',
    case p_decision when 'confirm' then 'Гид подтвердил вашу заявку' else 'Гид отклонил вашу заявку' end);
end $$;

create function private.cancel_application(p_account uuid, p_id uuid, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips;
  application private.guide_applications;
begin
  select t.* into trip from private.guide_trips t
    join private.guide_applications a using (event_id)
    where a.id = p_id and p_account in (a.profile_id, t.guide_id);
  if not found then
    raise exception 'forbidden';
  end if;
  application := private.locked_application(p_id, p_revision);
  update private.guide_applications set revision = revision + 1,
      status = case p_account when profile_id then 'withdrawn' else 'cancelled' end
    where id = p_id;
  perform private.leave_event(application.profile_id, trip.event_id);
  perform private.tell_of_guide(
      case p_account when trip.guide_id then application.profile_id else trip.guide_id end, p_account,
      'trip', trip.event_id, trip.terms ->> 'title',
      case p_account when trip.guide_id then 'Гид отменил вашу заявку' else name || ': заявка отменена' end)
    from public.profiles where id = application.profile_id;
end $$;
