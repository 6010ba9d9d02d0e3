-- Uploads of frozen rides: a manifest, then chunks of points, each proven by its SHA-256. The ride
-- appears in `sessions` at once and whole when its last chunk has arrived.

create table private.ride_upload_chunks (
  upload_id uuid not null references private.ride_uploads on delete cascade,
  index integer not null,
  byte_length integer not null,
  sha256 text not null,
  received boolean not null default false,
  primary key (upload_id, index)
);
alter table private.ride_upload_chunks enable row level security;

create table private.ride_upload_points (
  upload_id uuid not null references private.ride_uploads on delete cascade,
  recorded_at timestamptz not null,
  lat double precision not null,
  lng double precision not null,
  alt double precision not null,
  speed_kmh double precision not null,
  bearing double precision not null,
  accuracy double precision not null,
  segment_start boolean not null
);
alter table private.ride_upload_points enable row level security;
create index on private.ride_upload_points (upload_id);
comment on table private.ride_upload_points is 'Points on their way; emptied when the ride is published.';

create function private.sha256_hex(p_text text) returns text
language sql immutable set search_path = '' as $$
  select encode(sha256(convert_to(p_text, 'UTF8')), 'hex')
$$;

create function private.ride_upload_status(p_upload private.ride_uploads) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'upload_id', p_upload.id, 'session_id', p_upload.session_id,
    'manifest_sha256', p_upload.manifest_sha256,
    'status', case when p_upload.receipt is null then 'receiving' else 'published' end,
    'receipt', p_upload.receipt))
$$;

create function private.is_upload_metadata(p_metadata jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select p_metadata ->> 'type' in ('free', 'enduro')
    and (p_metadata ->> 'finished_at')::timestamptz >= (p_metadata ->> 'started_at')::timestamptz
    and not exists (
      select from unnest(array['duration_sec', 'distance_m', 'max_speed_kmh', 'avg_speed_kmh', 'elevation_gain_m']) as figure
      where coalesce(jsonb_typeof(p_metadata -> figure), 'missing') not in ('number', 'null'))
    and (p_metadata ->> 'motorcycle_id')::uuid is not distinct from (p_metadata ->> 'motorcycle_id')::uuid
    and p_metadata -> 'recording_context' ->> 'kind' in ('personal', 'event', 'race', 'quick_group')
$$;
comment on function private.is_upload_metadata is 'Fails with a data exception for unreadable values.';

create function private.publish_ride(p_upload private.ride_uploads) returns private.ride_uploads
language plpgsql security definer set search_path = '' as $$
declare
  ride jsonb := p_upload.metadata;
  codes text[];
  stored integer;
begin
  select array_remove(array[
      case when count(*) = 0 then 'no-gps' end,
      case when bool_or(abs(lat) > 90 or abs(lng) > 180) then 'invalid-coordinate' end,
      case when bool_or(accuracy < 0) then 'invalid-accuracy' end,
      case when bool_or(speed_kmh < 0) then 'invalid-speed' end], null)
    into codes from private.ride_upload_points where upload_id = p_upload.id;

  insert into public.sessions (
    id, profile_id, motorcycle_id, type, recording_context, started_at, finished_at, duration_sec,
    distance_m, max_speed_kmh, avg_speed_kmh, elevation_gain_m, status, sync_state,
    sync_expected_timestamps, sync_source_finished_at, sync_validation_codes)
  values (
    p_upload.session_id, p_upload.profile_id,
    private.own_motorcycle((ride ->> 'motorcycle_id')::uuid, p_upload.profile_id), ride ->> 'type',
    ride -> 'recording_context', (ride ->> 'started_at')::timestamptz,
    (ride ->> 'finished_at')::timestamptz, round(coalesce((ride ->> 'duration_sec')::numeric, 0)),
    round(coalesce((ride ->> 'distance_m')::numeric, 0)), (ride ->> 'max_speed_kmh')::double precision,
    (ride ->> 'avg_speed_kmh')::double precision,
    round(coalesce((ride ->> 'elevation_gain_m')::numeric, 0)),
    case when codes = '{}' then 'completed' else 'invalid' end, 'upload_complete',
    p_upload.unique_times, (ride ->> 'finished_at')::timestamptz, codes);

  insert into public.track_points (
    session_id, recorded_at, lat, lng, alt, speed_kmh, bearing, accuracy, segment_start)
  select p_upload.session_id, recorded_at, lat, lng, alt, speed_kmh, bearing, accuracy, segment_start
  from private.ride_upload_points where upload_id = p_upload.id
  order by recorded_at
  on conflict do nothing;
  get diagnostics stored = row_count;
  if stored <> p_upload.unique_times then
    raise exception 'invalid_timestamp';
  end if;
  delete from private.ride_upload_points where upload_id = p_upload.id;

  perform private.reward_ride(p_upload.session_id);
  perform private.award_badges(p_upload.profile_id);

  update private.ride_uploads u set receipt = jsonb_build_object(
      'session_id', u.session_id, 'manifest_sha256', u.manifest_sha256, 'point_count', u.point_count,
      'result_status', case when codes = '{}' then 'completed' else 'invalid' end,
      'published_at', now())
    where u.id = p_upload.id returning * into p_upload;
  return p_upload;
end $$;

create function public.session_upload_capabilities_v2() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('protocol', 2, 'encoding', 'velq-session-chunks-1',
    'accepting_new', accepting_uploads) from private.ride_settings
$$;

create function public.session_upload_begin_v2(
  p_expected_owner uuid, p_upload_id uuid, p_manifest_text text, p_manifest_sha256 text
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  upload private.ride_uploads;
  manifest jsonb;
  ride uuid;
begin
  if octet_length(p_manifest_text) > 524288 then
    raise exception 'limit_exceeded';
  elsif private.sha256_hex(p_manifest_text) is distinct from p_manifest_sha256 then
    raise exception 'manifest_hash_mismatch';
  end if;

  select * into upload from private.ride_uploads where id = p_upload_id for update;
  if found then
    if upload.profile_id <> account then
      raise exception 'upload_conflict';
    elsif upload.manifest_sha256 <> p_manifest_sha256 then
      raise exception 'manifest_conflict';
    end if;
    return private.ride_upload_status(upload);
  end if;

  begin
    manifest := p_manifest_text::jsonb;
    ride := (manifest ->> 'session_id')::uuid;
    if manifest ->> 'protocol' is distinct from '2'
      or manifest ->> 'encoding' is distinct from 'velq-session-chunks-1'
    then
      raise exception 'protocol_mismatch';
    elsif ride is null or (manifest ->> 'upload_id')::uuid is distinct from p_upload_id
      or private.is_upload_metadata(manifest -> 'metadata') is not true
    then
      raise exception 'invalid_manifest';
    elsif (manifest ->> 'point_count')::integer not between 0 and 1000000 then
      raise exception 'limit_exceeded';
    elsif (manifest ->> 'chunk_count')::integer <> ceil((manifest ->> 'point_count')::numeric / 500)
      or (manifest ->> 'chunk_count')::integer <> jsonb_array_length(manifest -> 'chunks')
      or (manifest ->> 'expected_unique_timestamps')::integer
        not between sign((manifest ->> 'point_count')::integer) and (manifest ->> 'point_count')::integer
      or exists (
        select from jsonb_array_elements(manifest -> 'chunks') with ordinality as _ (chunk, position)
        where ((chunk ->> 'index')::integer = position - 1
          and (chunk ->> 'first_point_index')::integer = (position - 1) * 500
          and (chunk ->> 'point_count')::integer
            = least(500, (manifest ->> 'point_count')::integer - (position - 1) * 500)
          and (chunk ->> 'byte_length')::integer between 2 and 262144
          and chunk ->> 'sha256' ~ '^[0-9a-f]{64}$') is not true)
    then
      raise exception 'invalid_chunk_plan';
    end if;
  exception when data_exception then
    raise exception 'invalid_manifest';
  end;

  if exists (select from public.session_deletions where profile_id = account and session_id = ride) then
    raise exception 'session_deleted';
  elsif exists (select from private.ride_uploads where session_id = ride)
    or exists (select from public.sessions where id = ride and profile_id <> account)
  then
    raise exception 'upload_conflict';
  elsif exists (select from public.sessions where id = ride) then
    raise exception 'legacy_session';
  end if;

  insert into private.ride_uploads (
    id, profile_id, session_id, manifest_sha256, metadata, point_count, chunk_count, unique_times)
  values (
    p_upload_id, account, ride, p_manifest_sha256, manifest -> 'metadata',
    (manifest ->> 'point_count')::integer, (manifest ->> 'chunk_count')::integer,
    (manifest ->> 'expected_unique_timestamps')::integer)
  returning * into upload;
  insert into private.ride_upload_chunks (upload_id, index, byte_length, sha256)
    select p_upload_id, (chunk ->> 'index')::integer, (chunk ->> 'byte_length')::integer, chunk ->> 'sha256'
    from jsonb_array_elements(manifest -> 'chunks') as chunk;
  if upload.chunk_count = 0 then
    upload := private.publish_ride(upload);
  end if;
  return private.ride_upload_status(upload);
end $$;
comment on function public.session_upload_begin_v2 is
  'Announces a ride. The same texts again go on with the same upload.';

create function public.session_upload_put_chunk_v2(
  p_expected_owner uuid, p_upload_id uuid, p_chunk_index integer, p_payload_text text, p_sha256 text
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  upload private.ride_uploads;
  chunk private.ride_upload_chunks;
  points integer;
begin
  select * into upload from private.ride_uploads
    where id = p_upload_id and profile_id = account for update;
  if not found then
    raise exception 'upload_not_receiving';
  end if;
  select * into chunk from private.ride_upload_chunks
    where upload_id = p_upload_id and index = p_chunk_index;
  if not found then
    raise exception 'invalid_chunk_index';
  elsif chunk.sha256 is distinct from p_sha256 then
    raise exception 'chunk_conflict';
  elsif private.sha256_hex(p_payload_text) <> chunk.sha256
    or octet_length(p_payload_text) <> chunk.byte_length
  then
    raise exception 'invalid_chunk';
  elsif chunk.received then
    return private.ride_upload_status(upload);
  end if;

  begin
    insert into private.ride_upload_points
    select p_upload_id, to_timestamp(floor((point ->> 1)::double precision) / 1000),
      (point ->> 2)::double precision, (point ->> 3)::double precision,
      (point ->> 4)::double precision, (point ->> 5)::double precision,
      (point ->> 6)::double precision, (point ->> 7)::double precision, (point ->> 8)::boolean
    from jsonb_array_elements(p_payload_text::jsonb) with ordinality as _ (point, position)
    where jsonb_array_length(point) = 9
      and (point ->> 0)::integer = p_chunk_index * 500 + position - 1;
    get diagnostics points = row_count;
  exception when data_exception or not_null_violation then
    raise exception 'invalid_tuple';
  end;
  if points <> least(500, upload.point_count - p_chunk_index * 500) then
    raise exception 'invalid_tuple';
  end if;

  update private.ride_upload_chunks set received = true
    where upload_id = p_upload_id and index = p_chunk_index;
  if not exists (select from private.ride_upload_chunks where upload_id = p_upload_id and not received) then
    upload := private.publish_ride(upload);
  end if;
  return private.ride_upload_status(upload);
end $$;
comment on function public.session_upload_put_chunk_v2 is
  'Takes a chunk, in any order and as often as it comes. The last one publishes the ride.';

create function public.session_upload_status_v2(
  p_expected_owner uuid, p_upload_id uuid, p_after_chunk integer, p_limit integer
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  upload private.ride_uploads;
  page jsonb;
  last_index integer;
begin
  select * into upload from private.ride_uploads where id = p_upload_id and profile_id = account;
  if not found then
    raise exception 'upload_not_receiving';
  end if;
  select jsonb_agg(jsonb_build_object(
      'index', index, 'status', case when received then 'received' else 'missing' end) order by index),
      max(index)
    into page, last_index
    from private.ride_upload_chunks
    where upload_id = p_upload_id and index > p_after_chunk
      and index <= p_after_chunk + least(greatest(p_limit, 1), 1000);
  return private.ride_upload_status(upload) || jsonb_build_object(
    'chunks', coalesce(page, '[]'),
    'next_cursor', case when last_index < upload.chunk_count - 1 then last_index end);
end $$;

grant execute on function public.session_upload_capabilities_v2, public.session_upload_begin_v2,
  public.session_upload_put_chunk_v2, public.session_upload_status_v2 to authenticated;
