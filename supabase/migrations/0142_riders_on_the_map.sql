-- Riders who show themselves on the map, for two hours at a time.

alter table private.geo_sessions
  add column lat double precision check (lat between -90 and 90),
  add column lng double precision check (lng between -180 and 180),
  add column measured_at timestamptz;
create index on private.geo_sessions (measured_at);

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
    -- The position was shown to another audience: this one waits for its own.
    on conflict (profile_id) do update set
      id = excluded.id, audience = excluded.audience, expires_at = excluded.expires_at,
      lat = null, lng = null, measured_at = null
    returning * into session;
  return jsonb_build_object('id', session.id, 'owner_id', account, 'expires_at', session.expires_at);
end $$;

create function public.geo_publish(
  p_session_id uuid, p_lat double precision, p_lng double precision, p_accuracy double precision,
  p_measured_at timestamptz
) returns void language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if not coalesce(
    p_lat between -90 and 90 and p_lng between -180 and 180 and p_accuracy between 0 and 100
      and p_measured_at > now() - interval '2 minutes', false)
  then
    raise exception 'invalid_measurement';
  end if;
  update private.geo_sessions set lat = p_lat, lng = p_lng, measured_at = least(p_measured_at, now())
    where id = p_session_id and profile_id = account and expires_at > now();
  if not found then
    raise exception 'geo_session_closed';
  end if;
end $$;

create function public.geo_visible_riders() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return coalesce((
    select jsonb_agg(jsonb_build_object(
      'id', p.id, 'name', p.name, 'avatar_url', p.avatar_url, 'lat', s.lat, 'lng', s.lng,
      'measured_at', s.measured_at, 'expires_at', s.expires_at) order by p.id)
    from (
      select * from private.geo_sessions
      where measured_at > now() - interval '2 minutes' and expires_at > now() and profile_id <> account
        and (audience = 'everyone' or private.are_friends(account, profile_id))
        and not private.is_blocked(account, profile_id)
      order by measured_at desc limit 1000
    ) s
    join public.profiles p on p.id = s.profile_id
  ), '[]');
end $$;
comment on function public.geo_visible_riders is 'Whoever shows a fresh position to the caller.';

grant execute on function public.geo_publish, public.geo_visible_riders to authenticated;
