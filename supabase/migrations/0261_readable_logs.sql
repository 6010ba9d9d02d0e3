-- What phones of one rider exchange through the server. One entry that they can't read ends the exchange
-- for good, so the server asks for all that phones ask for.

-- Rides: others see their figures, too ----------------------------------------------------------------

create function private.is_figure(p_figure double precision) returns boolean
language sql immutable
  return p_figure between 0 and 2000000000;
grant execute on function private.is_figure to authenticated, service_role;

-- All of a ride is mended at once: what breaks one rule would keep the others from being mended, and the
-- ride's motorcycle and account from being deleted.
update public.sessions set
    started_at = case when private.is_phone_time(started_at) then started_at else 'epoch' end,
    finished_at = case when private.is_phone_time(finished_at) then finished_at end,
    sync_source_finished_at = case when private.is_phone_time(sync_source_finished_at) then sync_source_finished_at end,
    duration_sec = case when private.is_figure(duration_sec) then duration_sec else 0 end,
    distance_m = case when private.is_figure(distance_m) then distance_m else 0 end,
    elevation_gain_m = case when private.is_figure(elevation_gain_m) then elevation_gain_m else 0 end,
    max_speed_kmh = case when private.is_figure(max_speed_kmh) then max_speed_kmh end,
    avg_speed_kmh = case when private.is_figure(avg_speed_kmh) then avg_speed_kmh end,
    recording_context = case when length(recording_context::text) <= 8000 then recording_context
      else '{"kind": "personal"}' end,
    sync_validation_codes = case when private.fits(sync_validation_codes, 100, 100) then sync_validation_codes
      else '{}' end
  where not (private.is_figure(duration_sec) and private.is_figure(distance_m)
    and private.is_figure(elevation_gain_m) and private.is_figure(coalesce(max_speed_kmh, 0))
    and private.is_figure(coalesce(avg_speed_kmh, 0)) and length(recording_context::text) <= 8000
    and private.fits(sync_validation_codes, 100, 100) and private.is_phone_time(started_at)
    and private.is_phone_time(coalesce(finished_at, started_at))
    and private.is_phone_time(coalesce(sync_source_finished_at, started_at)));
alter table public.sessions add constraint sessions_figures_check check (
  private.is_figure(duration_sec) and private.is_figure(distance_m) and private.is_figure(elevation_gain_m)
  and private.is_figure(max_speed_kmh) and private.is_figure(avg_speed_kmh)) not valid;
alter table public.sessions add constraint sessions_context_check check (
  length(recording_context::text) <= 8000) not valid;
alter table public.sessions add check (private.fits(sync_validation_codes, 100, 100)) not valid;
-- A sum is finite when all of its parts are.
alter table public.track_points add constraint track_points_figures_check check (
  abs(lat + lng + coalesce(alt, 0) + coalesce(speed_kmh, 0) + coalesce(bearing, 0) + coalesce(accuracy, 0))
    < 1e12) not valid;

-- Positions of a company --------------------------------------------------------------------------------

update private.recording_members set lat = null, lng = null, measured_at = null
  where not private.is_phone_time(measured_at);
alter table private.recording_members add constraint recording_members_time_check check (
  private.is_phone_time(measured_at));

-- The garage ----------------------------------------------------------------------------------------------

create function private.is_written_day(p_text text) returns boolean
language sql stable set search_path = '' as $$
  select case when p_text ~ '^\d{4}-\d\d-\d\d$' then p_text::date is not null else false end
$$;

create function private.is_written_id(p_text text) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(p_text ~* '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$', false)
$$;

create function private.has_phone_length(p_text text, p_most integer) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(
    char_length(regexp_replace(p_text, '[\U00010000-\U0010ffff]', '..', 'g')) <= p_most, false)
$$;
comment on function private.has_phone_length is 'Phones count an emoji as two.';

create function private.is_phone_name(p_text text, p_most integer) returns boolean
language sql immutable set search_path = '' as $$
  select private.has_phone_length(p_text, p_most)
    and p_text ~ '[^\t-\r \u00A0\u1680\u2000-\u200A\u2028\u2029\u202F\u205F\u3000\uFEFF]'
$$;
comment on function private.is_phone_name is 'Not only of what phones cut off from the ends of a text.';

create function private.all_differ(p_texts text[]) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(array_ndims(p_texts), 1) = 1
    and cardinality(p_texts) = (select count(distinct text) from unnest(p_texts) text)
$$;

create function private.is_garage_payload(p_kind text, p_payload jsonb) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  -- Read by these types it is still the same: nothing is missing, left over or of another type.
  return coalesce(case p_kind
    when 'settings' then (
      select to_jsonb(s) = p_payload and coalesce(year between 1885 and 9999, true)
        and coalesce("engineType" in ('2T', '4T'), true)
        and coalesce("fuelSystem" in ('carburetor', 'injection'), true) and "notificationsEnabled" is not null
        and "warningHours" between 0 and 1000 and "warningDays" between 0 and 365
      from jsonb_to_record(p_payload) s (year integer, "engineType" text, "fuelSystem" text,
        "notificationsEnabled" boolean, "warningHours" numeric, "warningDays" integer))
    when 'template' then (
      select to_jsonb(t) = p_payload and "engineType" in ('2T', '4T')
        and coalesce("baselineHours" between 0 and 1000000, true)
        and ("baselineDate" is null or private.is_written_day("baselineDate"))
      from jsonb_to_record(p_payload) t ("engineType" text, "baselineHours" numeric, "baselineDate" text))
    when 'task' then (
      select to_jsonb(t) = p_payload and private.is_phone_name(id, 120)
        and private.is_phone_name(title, 160)
        and case unit when 'hours' then "interval" > 0 and "interval" <= 1000000
          when 'months' then "interval" between 1 and 1200 and "interval" = trunc("interval") end
        and enabled is not null and source in ('template', 'custom') and "customInterval" is not null
        and coalesce("baselineHours" between 0 and 1000000, true)
        and coalesce("dueHoursOverride" between 0 and 1000000, true)
        and ("baselineDate" is null or private.is_written_day("baselineDate"))
        and ("dueDateOverride" is null or private.is_written_day("dueDateOverride"))
      from jsonb_to_record(p_payload) t (id text, title text, "interval" numeric, unit text, enabled boolean,
        source text, "customInterval" boolean, "baselineHours" numeric, "baselineDate" text,
        "dueHoursOverride" numeric, "dueDateOverride" text))
    when 'service' then (
      select to_jsonb(s) = p_payload and private.is_written_id("recordId")
        and cardinality("taskIds") between 1 and 200 and private.all_differ("taskIds")
        and not exists (select from unnest("taskIds") task
          where private.is_phone_name(task, 120) is not true)
        and private.is_written_day(date) and coalesce(hours between 0 and 1000000, true)
        and private.has_phone_length(note, 4000)
      from jsonb_to_record(p_payload) s ("recordId" text, "taskIds" text[], date text, hours numeric, note text))
    when 'service_void' then (
      select to_jsonb(s) = p_payload and private.is_written_id("recordId")
      from jsonb_to_record(p_payload) s ("recordId" text))
    when 'reading' then (
      select to_jsonb(r) = p_payload and hours between 0 and 1000000 and private.is_written_time("observedAt")
        and cardinality("coveredUsageIds") <= 4096 and private.all_differ(lower("coveredUsageIds"::text)::text[])
        and not exists (select from unnest("coveredUsageIds") usage where not private.is_written_id(usage))
        and private.has_phone_length(note, 4000)
      from jsonb_to_record(p_payload) r (hours numeric, "observedAt" text, "coveredUsageIds" text[], note text))
    when 'usage' then (
      select to_jsonb(u) = p_payload and hours between 0 and 1000000 and private.is_written_time("endedAt")
        and case source when 'ride' then private.is_written_id("sessionId") when 'manual' then "sessionId" is null end
      from jsonb_to_record(p_payload) u (hours numeric, "endedAt" text, source text, "sessionId" text))
  end, false);
exception when data_exception then
  return false;
end $$;
comment on function private.is_garage_payload is
  'The same rules as `isStoredGarageEvent` in the app: phones refuse a log with anything else.';

create or replace function public.append_garage_event(
  p_event_id uuid, p_motorcycle_id uuid, p_kind text, p_payload jsonb, p_created_at timestamptz,
  p_expected_owner uuid
) returns public.garage_events language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  sent public.garage_events :=
    row(p_event_id, account, p_motorcycle_id, p_kind, p_payload, p_created_at);
  stored public.garage_events;
begin
  if length(p_payload::text) > 250000 or not private.is_garage_payload(p_kind, p_payload) then
    raise exception 'invalid_garage_event';
  end if;
  -- A motorcycle that nobody has is one that the rider has removed; its log still arrives.
  if exists (select from public.motorcycles where id = p_motorcycle_id and profile_id <> account) then
    raise exception 'forbidden' using errcode = '42501';
  end if;
  insert into public.garage_events select sent.* on conflict (owner_id, id) do nothing;
  select * into stored from public.garage_events where owner_id = account and id = p_event_id;
  if stored is distinct from sent then
    raise exception 'garage_event_id_conflict';
  end if;
  return stored;
end $$;

drop function private.garage_payload_keys;

create table private.unread_garage_events (like public.garage_events,
  foreign key (owner_id) references public.profiles on delete cascade);
alter table private.unread_garage_events enable row level security;
comment on table private.unread_garage_events is
  'Entries from before there were these rules, which had ended the exchange of their riders'' phones.';
with unread as (
  delete from public.garage_events where not private.is_garage_payload(kind, payload) returning *)
insert into private.unread_garage_events select * from unread;

-- Health records ------------------------------------------------------------------------------------------

create function private.is_land_ring(p_ring jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select jsonb_typeof(p_ring) = 'array' and jsonb_array_length(p_ring) between 4 and 200000
    and p_ring -> 0 = p_ring -> -1 and not exists (
      select from jsonb_array_elements(p_ring) point
      where (jsonb_typeof(point -> 0) = 'number' and jsonb_typeof(point -> 1) = 'number'
        and jsonb_array_length(point) = 2 and abs((point ->> 0)::numeric) <= 180
        and abs((point ->> 1)::numeric) <= 90) is not true)
$$;

create function private.is_land(p_land jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(p_land, 'null') = 'null' or coalesce(
    p_land ->> 'type' = 'Feature' and jsonb_array_length(polygons) between 1 and 50000
      and not exists (
        select from jsonb_array_elements(polygons) polygon
        where jsonb_array_length(polygon) not between 1 and 50000 or exists (
          select from jsonb_array_elements(polygon) ring where not private.is_land_ring(ring)))
      and 300000 >= (select sum(jsonb_array_length(ring))
        from jsonb_array_elements(polygons) polygon, jsonb_array_elements(polygon) ring), false)
  from (
    select case p_land #>> '{geometry,type}'
      when 'Polygon' then jsonb_build_array(p_land #> '{geometry,coordinates}')
      when 'MultiPolygon' then p_land #> '{geometry,coordinates}' end
  ) _ (polygons)
$$;

create function private.is_health_activity(p_id text, p_activity json) returns boolean
language plpgsql stable set search_path = '' as $$
declare
  -- As phones' health stores write it, which isn't always as the app does.
  iso_time constant text := '^\d{4}-\d\d-\d\dT([01]\d|2[0-3]):[0-5]\d(:[0-5]\d(\.\d+)?)?(Z|[+-]\d\d:?[0-5]\d)$';
begin
  return p_activity is null or coalesce((
    select to_jsonb(a) = p_activity::jsonb and version = 1 and id = p_id and source = 'apple_health'
      and private.has_phone_length(fingerprint, 1999) and fingerprint <> ''
      and private.has_phone_length("catalogVersion", 1999) and "catalogVersion" <> ''
      and "startedAt" ~ iso_time and "endedAt" ~ iso_time and private.is_phone_time("startedAt"::timestamptz)
      and "endedAt"::timestamptz between "startedAt"::timestamptz and now() + interval '5 minutes'
      and "distanceM" between 0 and 5000000 and "distanceM" <= 1
        + extract(epoch from "endedAt"::timestamptz - "startedAt"::timestamptz) * 150 / 3.6
      and jsonb_array_length(buckets) <= 100000 and not exists (
        select from jsonb_array_elements(buckets) entry, jsonb_to_record(entry) b (id text, center numeric[], meters numeric)
        where (to_jsonb(b) = entry and private.has_phone_length(b.id, 1999) and b.id <> ''
          and array_ndims(center) = 1 and cardinality(center) = 2 and abs(center[1]) <= 180
          and abs(center[2]) <= 90 and meters between 0 and 100) is not true)
      and jsonb_array_length(buckets) = (select count(distinct entry ->> 'id') from jsonb_array_elements(buckets) entry)
      and "placeMeters" is not null and 10000 >= (select count(*) from jsonb_object_keys("placeMeters")) and not exists (
        select from jsonb_each("placeMeters") place
        where (jsonb_typeof(value) = 'number' and value::numeric between 0 and "distanceM" + 1
          and private.has_phone_length(key, 1999) and key <> '') is not true)
      and private.is_land(coverage)
    from jsonb_to_record(p_activity::jsonb) a (version integer, id text, source text, "startedAt" text, "endedAt" text,
      fingerprint text, "catalogVersion" text, coverage jsonb, buckets jsonb, "placeMeters" jsonb,
      "distanceM" numeric)), false);
exception when data_exception then
  return false;
end $$;
comment on function private.is_health_activity is
  'The same rules as `parseActivity` in the app: phones refuse a history with anything else.';

create or replace function public.exploration_put_health(
  activity_id text, expected_revision bigint, payload json, restore boolean
) returns bigint language plpgsql security definer set search_path = '' as $$
declare
  account private.exploration_accounts := private.exploration_account();
  held private.exploration_activities;
  changed bigint;
begin
  perform from private.exploration_accounts where profile_id = account.profile_id for update;
  select * into held from private.exploration_activities
    where profile_id = account.profile_id and id = activity_id;
  if activity_id !~ '^apple_health:.' or not private.is_health_activity(activity_id, payload) then
    raise exception 'exploration_invalid_data';
  elsif coalesce(held.revision, 0) <> expected_revision then
    raise exception 'exploration_revision_conflict';
  elsif payload is not null and not account.health_consent then
    raise exception 'exploration_consent_required';
  elsif payload is not null and held.deleted and not restore then
    raise exception 'exploration_activity_deleted';
  end if;
  changed := private.change_exploration(account.profile_id);
  insert into private.exploration_activities as a
      (profile_id, id, revision, deleted, deleted_reason, activity)
    values (account.profile_id, activity_id, changed, payload is null,
      case when payload is null then 'source' end, payload)
    on conflict (profile_id, id) do update set
      revision = excluded.revision, deleted = excluded.deleted, updated_at = now(),
      deleted_reason = excluded.deleted_reason, activity = excluded.activity;
  return changed;
end $$;

-- The job for explored land holds all of an account in its memory, as text. That many are 100,000 km. Stored,
-- they are smaller, and how much says nothing about their text.
alter table private.exploration_activities add column size integer not null generated always as (
  coalesce(octet_length(coalesce(derived, activity)::text), 0)) stored;

create or replace function private.limit_health() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if 50000000 < (
    select sum(size) from private.exploration_activities
    where profile_id = new.profile_id and id like 'apple\_health:%')
  then
    raise exception 'exploration_limit';
  end if;
  return null;
end $$;
drop trigger limit_health on private.exploration_activities;
create trigger limit_health after insert or update of activity on private.exploration_activities
  for each row when (new.activity is not null and new.id like 'apple\_health:%')
  execute function private.limit_health();

-- As if the consent had been withdrawn and given again: a phone that has the workout sends it anew.
update private.exploration_activities set deleted = true, deleted_reason = 'consent', activity = null,
    revision = private.change_exploration(profile_id), updated_at = now()
  where id like 'apple\_health:%' and not private.is_health_activity(id, activity);

create or replace function public.exploration_account_activities(p_account uuid, p_after text)
returns json language sql stable security definer set search_path = '' as $$
  select coalesce(json_agg(activity order by id), '[]')
  from (
    select id, coalesce(derived, activity) as activity, sum(size) over (order by id) - size as before
    from (
      select * from private.exploration_activities
      where profile_id = p_account and not deleted and id > p_after collate "C"
      order by id limit 25
    ) page
  ) _
  where before < 4000000
$$;
comment on function public.exploration_account_activities is
  'Some activities after the one with the id p_after, as many as one answer can carry; none after the last.';
