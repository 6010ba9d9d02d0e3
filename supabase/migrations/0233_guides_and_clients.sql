-- Guides and their clients: what is out goes on when a guide leaves the catalog, nobody waits for a partner who
-- is gone, and a price is the one that was shown.

create function private.may_deal(p_guide uuid, p_client uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.guide_profiles where id = p_guide and data is not null and not suspended)
    and not private.is_blocked(p_guide, p_client)
$$;
comment on function private.may_deal is
  'Whether trips and offers that are out can still be agreed on. Hiding a profile only takes it out of the catalog.';

create function private.is_known_zone(p_zone text) returns boolean
language sql stable set search_path = '' as $$
  select coalesce(private.is_phone_zone(p_zone), false)
    and exists (select from pg_catalog.pg_timezone_names where name = p_zone)
$$;

-- Trips -------------------------------------------------------------------------------------------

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
  return program.data || jsonb_build_object('place', p_input -> 'place');
end $$;

create or replace function private.save_trip(p_account uuid, p_id uuid, p_input jsonb, p_revision integer) returns void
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
    if private.has_enough_ahead(p_account) then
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
  elsif p_input ->> 'program_revision' is null and private.keeps_terms(trip, p_input) then
    -- The guide has seen no other price, even if the last rider has taken the application back since.
    fresh := trip.terms;
  elsif not exists (select from private.guide_applications where event_id = p_id and active) then
    -- Nobody has agreed to anything yet: the route that is chosen now brings its own price.
    fresh := private.trip_terms(p_account, p_input);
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

create function private.call_off_trip(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- From nobody: the news must not go with the guide's account before it was read.
  perform private.tell_trip_riders(p_id, null, 'Поездка отменена');
  update public.social_events set status = 'cancelled', revision = revision + 1 where id = p_id;
  -- The company stays: it can still read its chat.
  update private.guide_applications set status = 'cancelled', revision = revision + 1
    where event_id = p_id and active;
  update private.guide_leaders set status = 'revoked', revision = revision + 1
    where event_id = p_id and status = 'pending';
  update private.guide_trips set recruiting = false, revision = revision + 1 where event_id = p_id;
end $$;

create or replace function private.cancel_trip(p_account uuid, p_id uuid, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.own_trip(p_account, p_id, p_revision);
  if not private.is_trip_ahead(p_id) then
    raise exception 'invalid_transition';
  end if;
  perform private.call_off_trip(p_id);
end $$;

create or replace function private.apply_for_trip(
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
  if not private.can_see_trip(trip, p_account) or private.is_blocked(trip.guide_id, p_account) then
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
  elsif not private.may_deal(trip.guide_id, p_account) then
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

create or replace function private.cancel_application(p_account uuid, p_id uuid, p_revision integer) returns void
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
  -- An agreed trip is for this client alone, who can ask for it again as long as it is ahead.
  update private.guide_trips t set recruiting = true, revision = t.revision + 1
    from public.social_events e
    where t.event_id = trip.event_id and e.id = t.event_id and e.audience = 'invite' and not t.recruiting
      and private.is_trip_ahead(e.id);
  perform private.tell_of_guide(
      case p_account when trip.guide_id then application.profile_id else trip.guide_id end,
      case when p_account <> trip.guide_id then p_account end, 'trip', trip.event_id, trip.terms ->> 'title',
      case p_account when trip.guide_id then 'Гид отменил вашу заявку' else name || ': заявка отменена' end)
    from public.profiles where id = application.profile_id;
end $$;

create or replace function public.guide_trip_detail(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  trip private.guide_trips;
begin
  select * into trip from private.guide_trips where event_id = p_id;
  if not found or not private.can_see_trip(trip, account) then
    raise exception 'trip_unavailable';
  end if;
  return jsonb_build_object(
      'event_id', p_id, 'guide_id', trip.guide_id, 'program_id', trip.program_id, 'revision', trip.revision,
      'event', (select to_jsonb(e) from public.social_events e where e.id = p_id), 'terms', trip.terms,
      'capacity', trip.capacity, 'used', private.places_used(p_id), 'minimum', trip.minimum,
      -- To a rider whose application would be refused it is closed.
      'recruiting', trip.recruiting and (account = trip.guide_id or private.may_deal(trip.guide_id, account)),
      'meeting', null, 'coordinate', null,
      'applications', coalesce((
        select jsonb_agg(jsonb_build_object(
            'id', a.id, 'revision', a.revision, 'profile_id', a.profile_id, 'name', r.name,
            'status', a.status, 'party_size', a.party_size, 'rentals', a.rentals, 'note', a.note,
            'total_minor', a.total_minor)
          order by a.active desc, a.created_at desc, a.id)
        from private.guide_applications a join public.profiles r on r.id = a.profile_id
        where a.event_id = p_id and account in (a.profile_id, trip.guide_id)), '[]'),
      'leaders', coalesce((
        select jsonb_agg(jsonb_build_object(
            'profile_id', l.profile_id, 'name', r.name, 'status', l.status, 'revision', l.revision)
          order by r.name, r.id)
        from private.guide_leaders l join public.profiles r on r.id = l.profile_id
        where l.event_id = p_id and (l.status = 'accepted' or account in (l.profile_id, trip.guide_id))), '[]'))
    || coalesce((
      -- Whoever goes always gets a point: the town's until the guide has set a better one.
      select jsonb_build_object('meeting', meeting_details, 'coordinate', jsonb_build_object(
        'latitude', coalesce(latitude, public_lat), 'longitude', coalesce(longitude, public_lng)))
      from public.social_event_meetings m join public.social_events e on e.id = m.event_id
      where e.id = p_id and private.in_event_company(p_id, account)), '{}');
end $$;

-- Requests and offers -----------------------------------------------------------------------------

create or replace function private.save_offer(p_account uuid, p_id uuid, p_input jsonb, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  request private.guide_requests := private.open_request(p_account, p_id, p_revision);
  program private.guide_programs;
  party integer := (p_input ->> 'party_size')::integer;
  bikes integer := coalesce((p_input ->> 'rentals')::integer, 0);
  total bigint := (p_input ->> 'total_minor')::bigint;
  expires timestamptz := (p_input ->> 'expires_at')::timestamptz;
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
  elsif not private.is_guide_area(p_input -> 'place') then
    raise exception 'invalid_areas';
  end if;
  update private.guide_requests set status = 'offered', expires_at = expires, revision = revision + 1,
      offer = jsonb_build_object(
        'program_id', program.id, 'starts_at', (p_input ->> 'starts_at')::timestamptz,
        'ends_at', (p_input ->> 'ends_at')::timestamptz, 'timezone', p_input ->> 'timezone',
        'place', p_input -> 'place', 'meeting', p_input ->> 'meeting', 'capacity', party, 'minimum', 1,
        'party_size', party, 'rentals', bikes, 'total_minor', total, 'included', p_input ->> 'included',
        'excluded', coalesce(p_input ->> 'excluded', ''), 'cancellation', p_input ->> 'cancellation',
        'expires_at', expires)
    where id = p_id;
  perform private.tell_of_request(request, p_account, 'Гид предлагает дату и цену');
end $$;

create or replace function private.accept_offer(p_account uuid, p_command uuid, p_id uuid, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  request private.guide_requests := private.open_request(p_account, p_id, p_revision);
  offer jsonb := request.offer;
  party integer := (offer ->> 'party_size')::integer;
  trip uuid := gen_random_uuid();
  terms jsonb;
begin
  if request.profile_id <> p_account then
    raise exception 'forbidden';
  elsif request.status <> 'offered' then
    raise exception 'invalid_transition';
  elsif request.expires_at <= clock_timestamp() then
    raise exception 'offer_expired';
  elsif not private.may_deal(request.guide_id, p_account) then
    raise exception 'guide_unavailable';
  end if;
  -- The agreed sum is for this company and the whole trip, whatever the route usually costs.
  select coalesce(case when (offer ->> 'program_id')::uuid = (request.data ->> 'program_id')::uuid
        then request.data -> 'program' end, data)
      || jsonb_build_object(
        'price_minor', offer -> 'total_minor', 'price_unit', 'group', 'price_period', 'trip',
        'price_from', false, 'place', offer -> 'place')
      || private.fields_of(offer, '{included,excluded,cancellation}')
    into terms from private.guide_programs where id = (offer ->> 'program_id')::uuid;
  if terms is null then
    raise exception 'program_unavailable';
  end if;
  perform private.write_trip_event(trip, request.guide_id, 'invite', terms, offer);
  insert into private.guide_trips (event_id, guide_id, program_id, terms, capacity, minimum, recruiting)
    values (trip, request.guide_id, (offer ->> 'program_id')::uuid, terms, party, 1, false);
  insert into private.guide_applications
      (id, event_id, profile_id, status, party_size, rentals, note, total_minor)
    values (p_command, trip, p_account, 'confirmed', party, coalesce((offer ->> 'rentals')::integer, 0),
      request.data ->> 'note', (offer ->> 'total_minor')::bigint);
  perform private.join_trip(trip, p_account);
  update private.guide_requests set status = 'accepted', event_id = trip, revision = revision + 1 where id = p_id;
  perform private.tell_of_request(request, p_account, 'Поездка подтверждена');
end $$;

-- Clients who are gone ----------------------------------------------------------------------------

create function private.leave_guides() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  trip record;
begin
  for trip in
    select t.event_id, t.guide_id, e.title, e.audience = 'invite' as is_agreed,
      exists (select from private.guide_applications a
        where a.event_id = t.event_id and a.profile_id = old.id and active) as is_client
    from private.guide_trips t join public.social_events e on e.id = t.event_id
    where private.is_trip_ahead(t.event_id) and t.event_id in (
      select event_id from private.guide_applications where profile_id = old.id and active
      union
      select event_id from private.guide_leaders where profile_id = old.id and status in ('pending', 'accepted'))
    order by t.event_id for update of t
  loop
    if trip.is_client and trip.is_agreed then
      perform private.call_off_trip(trip.event_id);
    end if;
    -- From nobody: what the account itself has told goes with it.
    perform private.tell_of_guide(trip.guide_id, null, 'trip', trip.event_id, trip.title,
      case when not trip.is_client then 'Второй гид удалил аккаунт'
        when trip.is_agreed then 'Участник удалил аккаунт: поездка отменена'
        else 'Участник удалил аккаунт: заявка отменена' end);
  end loop;
  perform private.tell_of_guide(
      guide_id, null, 'profile', guide_id, data ->> 'program_title', 'Участник удалил аккаунт: запрос закрыт')
    from private.guide_requests where profile_id = old.id and status in ('requested', 'offered');
  return old;
end $$;
create trigger leave_guides before delete on public.profiles
  for each row execute function private.leave_guides();

-- What is stored already --------------------------------------------------------------------------

update private.guide_leaders l set status = 'revoked', revision = l.revision + 1
  from public.social_events e where e.id = l.event_id and e.status = 'cancelled' and l.status = 'pending';

update private.guide_requests set offer = offer || '{"timezone": "Europe/Moscow"}'
  -- As private.is_known_zone, which would read the list of all zones again for each offer.
  where offer is not null and (private.is_phone_zone(offer ->> 'timezone') is not true
    or offer ->> 'timezone' not in (select name from pg_catalog.pg_timezone_names));

-- Agreed trips that nobody goes on: their client can ask again, unless the account is gone.
update private.guide_trips t set recruiting = true, revision = t.revision + 1
  from public.social_events e
  where e.id = t.event_id and e.audience = 'invite' and private.is_trip_ahead(e.id)
    and exists (select from private.guide_applications where event_id = e.id)
    and not exists (select from private.guide_applications where event_id = e.id and active);
select private.call_off_trip(t.event_id)
  from private.guide_trips t join public.social_events e on e.id = t.event_id
  where e.audience = 'invite' and private.is_trip_ahead(e.id)
    and not exists (select from private.guide_applications where event_id = e.id);
