-- What two phones of a rider, or a repeated request, do at the same moment.

create function private.take_turn(p_account uuid) returns void
language sql set search_path = '' as $$
  select pg_advisory_xact_lock(hashtextextended('rides ' || p_account, 0))
$$;
comment on function private.take_turn is
  'Until the end of the transaction, other calls about the rides of this rider wait here.';

create or replace function public.delete_own_session(p_session_id uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  -- An upload that is just beginning is not to be seen yet, and would bring the ride back.
  perform private.take_turn(account);
  delete from private.ride_uploads where session_id = p_session_id and profile_id = account;
  delete from public.sessions where id = p_session_id and profile_id = account;
  insert into public.session_deletions (profile_id, session_id) values (account, p_session_id)
    on conflict do nothing;
  return (
    select jsonb_build_object('session_id', session_id, 'deleted_at', deleted_at)
    from public.session_deletions where profile_id = account and session_id = p_session_id);
end $$;

alter function public.session_upload_begin_v2 set schema private;
alter function private.session_upload_begin_v2 rename to begin_ride_upload;
revoke execute on function private.begin_ride_upload from authenticated;
comment on function private.begin_ride_upload is 'The work of session_upload_begin_v2.';

create function public.session_upload_begin_v2(
  p_expected_owner uuid, p_upload_id uuid, p_manifest_text text, p_manifest_sha256 text
) returns jsonb language plpgsql security definer set search_path = '' as $$
begin
  perform private.take_turn(private.account(p_expected_owner));
  return private.begin_ride_upload(p_expected_owner, p_upload_id, p_manifest_text, p_manifest_sha256);
end $$;
comment on function public.session_upload_begin_v2 is
  'Announces a ride. The same texts again go on with the same upload.';
grant execute on function public.session_upload_begin_v2 to authenticated;

create or replace function private.is_upload_metadata(p_metadata jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select p_metadata ->> 'type' in ('free', 'enduro')
    and (p_metadata ->> 'finished_at')::timestamptz >= (p_metadata ->> 'started_at')::timestamptz
    -- Whatever passes here must fit into `sessions` when the last chunk comes.
    and not exists (
      select from unnest(array['duration_sec', 'distance_m', 'max_speed_kmh', 'avg_speed_kmh', 'elevation_gain_m']) as figure
      where case coalesce(jsonb_typeof(p_metadata -> figure), 'missing')
        when 'number' then (p_metadata ->> figure)::numeric not between 0 and 2000000000
        when 'null' then false
        else true end)
    and (p_metadata ->> 'motorcycle_id')::uuid is not distinct from (p_metadata ->> 'motorcycle_id')::uuid
    and p_metadata -> 'recording_context' ->> 'kind' in ('personal', 'event', 'race', 'quick_group')
$$;

create or replace function public.geo_set_audience(p_audience text, p_expected_owner uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  session private.geo_sessions;
begin
  if p_audience = 'off' then
    delete from private.geo_sessions where profile_id = account;
    return null;
  end if;
  insert into private.geo_sessions (profile_id, audience, expires_at)
    values (account, p_audience, now() + interval '2 hours')
    on conflict (profile_id) do update set
      id = excluded.id, audience = excluded.audience, expires_at = excluded.expires_at
    returning * into session;
  return jsonb_build_object('id', session.id, 'owner_id', account, 'expires_at', session.expires_at);
end $$;
