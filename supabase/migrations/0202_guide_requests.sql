-- Riders ask guides for dates of their own, guides answer with offers, and an accepted offer is a trip.
-- Below: the one door for all that guides and their riders do, and what they read.

create table private.guide_requests (
  id uuid primary key,
  guide_id uuid not null references private.guide_profiles on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  revision integer not null default 1,
  status text not null default 'requested' check (status in ('requested', 'offered', 'accepted', 'closed')),
  data jsonb not null,
  offer jsonb,
  expires_at timestamptz,
  event_id uuid references public.social_events on delete set null,
  created_at timestamptz not null default clock_timestamp(),
  constraint guide_requests_offer_check check ((offer is null) = (expires_at is null))
);
alter table private.guide_requests enable row level security;
create index on private.guide_requests (guide_id);
create index on private.guide_requests (profile_id);
create index on private.guide_requests (event_id);

create function private.requested_dates(p_dates jsonb) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  days text[] := array(select jsonb_array_elements_text(p_dates));
begin
  if cardinality(days) not between 1 and 3
    or cardinality(days) <> (select count(distinct day) from unnest(days) day)
    or exists (
      select from unnest(days) day
      where to_char(day::date, 'YYYY-MM-DD') <> day or day::date < (now() at time zone 'UTC')::date)
  then
    raise exception 'invalid_request_dates';
  end if;
  return jsonb_build_object('requested_dates', days, 'dates', array_to_string(days, ' или '));
exception when data_exception then
  raise exception 'invalid_request_dates';
end $$;

create function private.create_request(p_account uuid, p_id uuid, p_input jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  guide uuid := (p_input ->> 'guide_id')::uuid;
  program private.guide_programs;
  party integer := (p_input ->> 'party_size')::integer;
  bikes integer := coalesce((p_input ->> 'rentals')::integer, 0);
begin
  perform private.assert_guides_open();
  if guide = p_account then
    raise exception 'forbidden';
  elsif not private.is_guide_visible(guide, p_account) then
    raise exception 'guide_unavailable';
  elsif 10 <= (
    select count(*) from private.guide_requests
    where profile_id = p_account and created_at > now() - interval '1 minute')
  then
    raise exception 'rate_limited';
  end if;
  select * into program from private.guide_programs
    where id = (p_input ->> 'program_id')::uuid and guide_id = guide and published and not suspended;
  if not found then
    raise exception 'program_unavailable';
  end if;
  perform private.assert_revision(program.revision, (p_input ->> 'program_revision')::integer);
  if party is null or party not between 1 and (program.data ->> 'max_party')::integer
    or bikes not between 0 and party
  then
    raise exception 'invalid_party';
  elsif bikes > 0 and not (program.data ->> 'rental')::boolean then
    raise exception 'rental_unavailable';
  elsif not private.has_length(p_input ->> 'note', 0, 2000) then
    raise exception 'invalid_request';
  end if;
  insert into private.guide_requests (id, guide_id, profile_id, data)
    values (p_id, guide, p_account, private.requested_dates(p_input -> 'requested_dates')
      || jsonb_build_object(
        'program_id', program.id, 'program_title', program.data ->> 'title', 'program', program.data,
        'party_size', party, 'rentals', bikes, 'note', coalesce(p_input ->> 'note', ''),
        'total_minor', private.guide_total(program.data, party)))
    on conflict (id) do nothing;
  if not found then
    raise exception 'revision_conflict';
  end if;
  perform private.tell_of_guide(
      guide, p_account, 'request', p_id, program.data ->> 'title', name || ': новый запрос на поездку')
    from public.profiles where id = p_account;
end $$;

create function private.open_request(p_account uuid, p_id uuid, p_revision integer)
returns private.guide_requests language plpgsql security definer set search_path = '' as $$
declare
  request private.guide_requests;
begin
  select * into request from private.guide_requests where id = p_id for update;
  if request.id is null or p_account not in (request.guide_id, request.profile_id) then
    raise exception 'forbidden';
  elsif request.status not in ('requested', 'offered') then
    raise exception 'invalid_transition';
  end if;
  perform private.assert_revision(request.revision, p_revision);
  return request;
end $$;

create function private.tell_of_request(p_request private.guide_requests, p_actor uuid, p_body text)
returns void language sql security definer set search_path = '' as $$
  select private.tell_of_guide(
    case p_actor when p_request.guide_id then p_request.profile_id else p_request.guide_id end, p_actor,
    'request', p_request.id, p_request.data ->> 'program_title', p_body)
$$;

create function private.change_request_dates(p_account uuid, p_id uuid, p_input jsonb, p_revision integer)
returns void language plpgsql security definer set search_path = '' as $$
declare
  request private.guide_requests := private.open_request(p_account, p_id, p_revision);
begin
  if request.profile_id <> p_account then
    raise exception 'forbidden';
  end if;
  update private.guide_requests set status = 'requested', offer = null, expires_at = null,
      data = data || private.requested_dates(p_input -> 'requested_dates'), revision = revision + 1
    where id = p_id;
  perform private.tell_of_request(request, p_account, 'Участник предлагает другие даты');
end $$;

create function private.close_request(p_account uuid, p_id uuid, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  request private.guide_requests := private.open_request(p_account, p_id, p_revision);
begin
  update private.guide_requests set status = 'closed', revision = revision + 1 where id = p_id;
  perform private.tell_of_request(request, p_account, 'Запрос закрыт');
end $$;

create function private.save_offer(p_account uuid, p_id uuid, p_input jsonb, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  request private.guide_requests := private.open_request(p_account, p_id, p_revision);
  program private.guide_programs;
  party integer := (p_input ->> 'party_size')::integer;
  bikes integer := coalesce((p_input ->> 'rentals')::integer, 0);
  expires timestamptz := (p_input ->> 'expires_at')::timestamptz;
begin
  if request.guide_id <> p_account then
    raise exception 'forbidden';
  end if;
  perform private.organizing_guide(p_account);
  select * into program from private.guide_programs
    where id = (p_input ->> 'program_id')::uuid and guide_id = p_account and not suspended;
  if not found then
    raise exception 'program_unavailable';
  end if;
  perform private.assert_trip_dates(p_input);
  if expires is null or expires <= now() or expires > (p_input ->> 'starts_at')::timestamptz then
    raise exception 'invalid_dates';
  elsif party is null or party not between 1 and 50 or bikes not between 0 and party then
    raise exception 'invalid_party';
  elsif bikes > 0 and not (program.data ->> 'rental')::boolean then
    raise exception 'rental_unavailable';
  elsif coalesce((p_input ->> 'total_minor')::bigint, -1) not between 0 and 1500000000000 then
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
      offer = private.fields_of(p_input, '{program_id,starts_at,ends_at,timezone,place,meeting,capacity,
        minimum,party_size,rentals,total_minor,included,excluded,cancellation,expires_at}')
    where id = p_id;
  perform private.tell_of_request(request, p_account, 'Гид предлагает дату и цену');
end $$;

create function private.accept_offer(p_account uuid, p_command uuid, p_id uuid, p_revision integer) returns void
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
  elsif not private.is_guide_visible(request.guide_id, p_account) then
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

create function private.part_guide_and_client() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update private.guide_requests set status = 'closed', revision = revision + 1
    where status in ('requested', 'offered') and (guide_id, profile_id) in (
      (new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  update private.guide_applications a set status = 'withdrawn', revision = a.revision + 1
    from private.guide_trips t
    where t.event_id = a.event_id and a.status = 'pending' and (t.guide_id, a.profile_id) in (
      (new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  return new;
end $$;
comment on function private.part_guide_and_client is
  'A block ends what the two still talk about. A confirmed place may be paid for: it stays until one of them cancels it.';
create trigger part_guide_and_client after insert on public.rider_blocks
  for each row execute function private.part_guide_and_client();

-- Commands ------------------------------------------------------------------------------------------

create function public.guide_command(
  p_command uuid, p_action text, p_id uuid, p_input jsonb, p_expected_revision integer, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if not private.is_new_command(
    account, p_command, jsonb_build_array(p_action, p_id, p_input, p_expected_revision))
  then
    return jsonb_build_object('id', p_id);
  end if;
  perform private.assert_may_guide(account);
  if p_action like 'profile_%' and p_id is distinct from account then
    raise exception 'forbidden';
  end if;
  case p_action
    when 'profile_save_submit' then
      perform private.save_guide_profile(account, p_input, p_expected_revision);
    when 'profile_show' then
      perform private.show_guide_profile(account, false, p_expected_revision);
    when 'profile_hide' then
      perform private.show_guide_profile(account, true, p_expected_revision);
    when 'program_save' then
      perform private.save_program(account, p_id, p_input, p_expected_revision);
    when 'program_hide' then
      perform private.hide_program(account, p_id, p_expected_revision);
    when 'trip_save' then
      perform private.save_trip(account, p_id, p_input, p_expected_revision);
    when 'trip_recruitment' then
      perform private.set_recruitment(account, p_id, (p_input ->> 'open')::boolean, p_expected_revision);
    when 'trip_cancel' then
      perform private.cancel_trip(account, p_id, p_expected_revision);
    when 'leader_invite' then
      if p_input ? 'decision' then
        perform private.decide_leader(account, p_id, (p_input ->> 'peer')::uuid, 'revoke', p_expected_revision);
      else
        perform private.invite_leader(account, p_id, (p_input ->> 'peer')::uuid, p_expected_revision);
      end if;
    when 'leader_decide' then
      perform private.decide_leader(
        account, p_id, account, p_input ->> 'decision', p_expected_revision);
    when 'apply' then
      perform private.apply_for_trip(account, p_command, p_id, p_input, p_expected_revision);
    when 'application_decide' then
      perform private.decide_application(account, p_id, p_input ->> 'decision', p_expected_revision);
    when 'application_cancel' then
      perform private.cancel_application(account, p_id, p_expected_revision);
    when 'request_create' then
      perform private.create_request(account, p_id, p_input);
    when 'request_dates' then
      perform private.change_request_dates(account, p_id, p_input, p_expected_revision);
    when 'request_close' then
      perform private.close_request(account, p_id, p_expected_revision);
    when 'offer_save' then
      perform private.save_offer(account, p_id, p_input, p_expected_revision);
    when 'offer_accept' then
      perform private.accept_offer(account, p_command, p_id, p_expected_revision);
    else
      raise exception 'invalid_action';
  end case;
  return jsonb_build_object('id', p_id);
end $$;
comment on function public.guide_command is
  'Whatever guides and their riders do, once for each command. Refusals are codes; a failure of any other kind leaves the outcome open.';

-- Reading -------------------------------------------------------------------------------------------

create function public.guide_capabilities() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return jsonb_build_object(
    'enabled', (select enabled from private.guide_settings),
    'admin', private.community_state(private.account()) -> 'is_moderator');
end $$;

create function private.program_json(p_program private.guide_programs) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object('id', p_program.id, 'guide_id', p_program.guide_id,
    'revision', p_program.revision, 'published', p_program.published, 'suspended', p_program.suspended,
    'data', p_program.data)
$$;

create function private.guide_json(p_guide private.guide_profiles, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('id', p_guide.id, 'data', p_guide.data, 'programs', coalesce((
      select jsonb_agg(private.program_json(p) order by created_at, id) from private.guide_programs p
      where guide_id = p_guide.id and (p_viewer = p_guide.id or published and not suspended)), '[]'))
    || case p_viewer when p_guide.id then jsonb_build_object(
      'revision', p_guide.revision, 'state', p_guide.state, 'hidden', p_guide.hidden,
      'suspended', p_guide.suspended, 'note', p_guide.note, 'draft', p_guide.draft) else '{}' end
$$;

create function public.guide_detail(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  guide private.guide_profiles;
begin
  select * into guide from private.guide_profiles where id = p_id;
  if not found or p_id <> account and (
    guide.hidden or guide.suspended or private.is_blocked(p_id, account))
  then
    raise exception 'guide_unavailable';
  end if;
  return private.guide_json(guide, account) || jsonb_build_object('trips', coalesce((
    select jsonb_agg(jsonb_build_object(
        'id', e.id, 'title', e.title, 'starts_at', e.starts_at, 'timezone', e.timezone, 'terms', t.terms,
        'recruiting', t.recruiting, 'capacity', t.capacity, 'used', private.places_used(e.id))
      order by e.starts_at, e.id)
    from private.guide_trips t join public.social_events e on e.id = t.event_id
    where t.guide_id = p_id and e.audience = 'everyone' and e.status = 'published' and e.starts_at > now()
  ), '[]'));
end $$;

create function public.guide_program_detail(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  program private.guide_programs;
begin
  select * into program from private.guide_programs where id = p_id;
  if not found or program.guide_id <> account and (
    not program.published or program.suspended or not private.is_guide_visible(program.guide_id, account))
  then
    raise exception 'program_unavailable';
  end if;
  return private.program_json(program);
end $$;

create function private.can_see_trip(p_trip private.guide_trips, p_viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select private.can_see_event(p_trip.event_id, p_viewer)
    or exists (
      select from private.guide_applications where event_id = p_trip.event_id and profile_id = p_viewer)
    or exists (
      select from private.guide_leaders
      where event_id = p_trip.event_id and profile_id = p_viewer and status in ('pending', 'accepted'))
$$;

create function public.guide_trip_detail(p_id uuid) returns jsonb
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
      'recruiting', trip.recruiting, 'meeting', null, 'coordinate', null,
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

create function private.request_json(p_request private.guide_requests) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', p_request.id, 'revision', p_request.revision, 'status', p_request.status,
    'guide_id', p_request.guide_id, 'profile_id', p_request.profile_id, 'event_id', p_request.event_id,
    'guide_name', (select name from public.profiles where id = p_request.guide_id),
    'client_name', (select name from public.profiles where id = p_request.profile_id),
    'data', p_request.data,
    'offer', case when p_request.offer is not null
      then jsonb_build_object('data', p_request.offer, 'expires_at', p_request.expires_at) end)
$$;

create function public.guide_request_detail(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  request private.guide_requests;
begin
  select * into request from private.guide_requests where id = p_id;
  if not found or account not in (request.guide_id, request.profile_id) then
    raise exception 'forbidden';
  end if;
  return private.request_json(request);
end $$;

create function public.guide_my_dashboard() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return jsonb_build_object(
    'profile', (select private.guide_json(g, account) from private.guide_profiles g where id = account),
    'applications', coalesce((
      select jsonb_agg(jsonb_build_object(
          'id', a.id, 'profile_id', a.profile_id, 'event_id', a.event_id, 'title', e.title,
          'party_size', a.party_size, 'status', a.status)
        order by e.starts_at desc, a.created_at desc)
      from private.guide_applications a
      join private.guide_trips t using (event_id) join public.social_events e on e.id = a.event_id
      where account in (a.profile_id, t.guide_id)), '[]'),
    'requests', coalesce((
      select jsonb_agg(private.request_json(r) || jsonb_build_object('data', r.data - 'program')
        order by r.created_at desc)
      from private.guide_requests r where account in (r.profile_id, r.guide_id)), '[]'),
    'trips', coalesce((
      select jsonb_agg(
        jsonb_build_object('id', e.id, 'title', e.title, 'starts_at', e.starts_at, 'status', e.status)
        order by e.starts_at, e.id)
      from private.guide_trips t join public.social_events e on e.id = t.event_id
      where t.guide_id = account), '[]'),
    'invitations', coalesce((
      select jsonb_agg(jsonb_build_object('event_id', e.id, 'title', e.title, 'status', l.status)
        order by e.starts_at, e.id)
      from private.guide_leaders l join public.social_events e on e.id = l.event_id
      where l.profile_id = account), '[]'));
end $$;

create function public.guide_directory(
  p_query text, p_area jsonb, p_difficulty text, p_rental boolean, p_before uuid, p_groups boolean
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  wanted text := private.plain_text(btrim(left(p_query, 100)));
  area text[] := private.guide_area_keys(p_area);
begin
  -- A city is served by whoever names it, or its whole region; a region by whoever names a part of it.
  area := case when coalesce(p_area, 'null') = 'null' then null
    when area[2] like 'whole %' then area[1:1]
    else array[area[2], replace(area[1], 'region ', 'whole ')] end;
  return coalesce((
    select jsonb_agg(jsonb_build_object('id', id, 'data', data) order by approved_at desc, id)
    from (
      select g.id, g.data, g.approved_at from private.guide_profiles g
      where g.visible
        and (p_before is null or g.approved_at < (select approved_at from private.guide_profiles where id = p_before)
          or g.approved_at = (select approved_at from private.guide_profiles where id = p_before) and g.id > p_before)
        and (area is null or g.areas && area)
        and (coalesce(wanted, '') = '' or strpos(private.plain_text(g.data ->> 'title'), wanted) > 0)
        and (coalesce(p_difficulty, '') = '' and not coalesce(p_rental, false) or exists (
          select from private.guide_programs p
          where p.guide_id = g.id and p.published and not p.suspended
            and (coalesce(p_difficulty, '') = '' or p.data ->> 'difficulty' = p_difficulty)
            and (not coalesce(p_rental, false) or (p.data ->> 'rental')::boolean)))
        and (not coalesce(p_groups, false) or exists (
          select from private.guide_trips t
          where t.guide_id = g.id and t.recruiting and private.is_trip_ahead(t.event_id)))
        and not private.is_blocked(g.id, account)
      order by g.approved_at desc, g.id limit 31
    ) page
  ), '[]');
end $$;
comment on function public.guide_directory is
  'Guides after the one with the id p_before, 30 on a page; a 31st tells that another page follows.';

grant execute on function public.guide_command, public.guide_capabilities, public.guide_detail,
  public.guide_program_detail, public.guide_trip_detail, public.guide_request_detail,
  public.guide_my_dashboard, public.guide_directory to authenticated;

-- Photos --------------------------------------------------------------------------------------------

create function private.may_see_guide_photo(p_path text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.guide_profiles
      where id = guide and data -> 'photos' ? p_path and private.is_guide_visible(id, auth.uid()))
    or exists (select from private.guide_programs
      where guide_id = guide and published and not suspended and data -> 'photos' ? p_path
        and private.is_guide_visible(guide, auth.uid()))
    or exists (select from private.guide_trips t
      where t.guide_id = guide and t.terms -> 'photos' ? p_path and private.can_see_trip(t, auth.uid()))
    or exists (select from private.guide_requests
      where guide_id = guide and profile_id = auth.uid() and data #> '{program,photos}' ? p_path)
  from (select substring(p_path from '^([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})/')::uuid) _ (guide)
$$;
grant execute on function private.may_see_guide_photo to authenticated;

create policy "Guides add photos to their own folder" on storage.objects
  for insert to authenticated with check (bucket_id = 'guide-photos'
    and cardinality(storage.foldername(name)) = 1 and (storage.foldername(name))[1] = (
      select id::text from public.profiles where id = (select auth.uid())));
create policy "Riders see the photos of what guides show them" on storage.objects
  for select to authenticated using (bucket_id = 'guide-photos'
    and ((storage.foldername(name))[1] = (select auth.uid())::text or private.may_see_guide_photo(name)));
