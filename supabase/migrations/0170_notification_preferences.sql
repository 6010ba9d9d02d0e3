-- What riders want to be told, and when their day is.

create table private.notification_preferences (
  profile_id uuid primary key references public.profiles on delete cascade,
  push_enabled boolean not null default true,
  events_enabled boolean not null default true,
  disciplines text[] check (
    disciplines <@ '{enduro,mx}' and cardinality(disciplines) between 1 and 2
    and disciplines[1] <> disciplines[2]),
  weekend_enabled boolean not null default true,
  weekend_scope text not null default 'local' check (weekend_scope in ('local', 'national')),
  recommendations_enabled boolean not null default true,
  timezone text,
  active_at timestamptz
);
alter table private.notification_preferences enable row level security;
comment on table private.notification_preferences is 'Without a row a rider hears of everything.';
comment on column private.notification_preferences.disciplines is
  'Of new outings and races. Null until the rider chooses: until then those that the rider rides.';
comment on column private.notification_preferences.timezone is 'That of the phone that registered last.';
comment on column private.notification_preferences.active_at is 'When the rider last had the app open.';

create function private.notification_disciplines(p_rider uuid) returns text[]
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (select disciplines from private.notification_preferences where profile_id = p_rider),
    (select nullif(array(select distinct d from unnest(disciplines) d order by d), '{}')
      from public.social_preferences where profile_id = p_rider),
    '{enduro,mx}')
$$;

create function private.wants_event_news(p_rider uuid, p_discipline text) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_discipline = any (private.notification_disciplines(p_rider)) and not exists (
    select from private.notification_preferences where profile_id = p_rider and not events_enabled)
$$;

create function public.notification_preferences(p_expected_owner uuid, p_patch jsonb default null)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if p_patch is not null then
    insert into private.notification_preferences (profile_id) values (account) on conflict do nothing;
    update private.notification_preferences set
        push_enabled = coalesce((p_patch -> 'push_enabled')::boolean, push_enabled),
        events_enabled = coalesce((p_patch -> 'events_enabled')::boolean, events_enabled),
        disciplines = case when p_patch ? 'disciplines'
          then array(select jsonb_array_elements_text(p_patch -> 'disciplines')) else disciplines end
      where profile_id = account;
  end if;
  return (
    select jsonb_build_object(
      'push_enabled', coalesce(bool_and(push_enabled), true),
      'events_enabled', coalesce(bool_and(events_enabled), true),
      'disciplines', private.notification_disciplines(account))
    from private.notification_preferences where profile_id = account);
end $$;

create function private.keep_timezone(p_account uuid, p_timezone text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.notification_preferences (profile_id) values (p_account) on conflict do nothing;
  -- Fails for a zone that nobody knows: later it would stop the news of all riders.
  perform now() at time zone p_timezone;
  update private.notification_preferences set timezone = coalesce(p_timezone, timezone)
    where profile_id = p_account;
end $$;

create function public.weekend_race_preferences_v2(
  p_expected_owner uuid, p_scope text default null, p_enabled boolean default null,
  p_token text default null, p_timezone text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  perform private.keep_timezone(account, p_timezone);
  update private.notification_preferences set
      weekend_scope = coalesce(p_scope, weekend_scope), weekend_enabled = coalesce(p_enabled, weekend_enabled)
    where profile_id = account;
  return (
    select jsonb_build_object('scope', weekend_scope, 'enabled', weekend_enabled, 'timezone', timezone)
    from private.notification_preferences where profile_id = account);
end $$;
comment on function public.weekend_race_preferences_v2 is
  'Phones send their token along, which register_device knows already.';

create function public.rider_recommendation_preferences(
  p_expected_owner uuid, p_enabled boolean default null, p_token text default null, p_timezone text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  perform private.keep_timezone(account, p_timezone);
  update private.notification_preferences
    set recommendations_enabled = coalesce(p_enabled, recommendations_enabled) where profile_id = account;
  return (
    select jsonb_build_object('enabled', recommendations_enabled, 'timezone', timezone)
    from private.notification_preferences where profile_id = account);
end $$;

grant execute on function public.notification_preferences, public.weekend_race_preferences_v2,
  public.rider_recommendation_preferences to authenticated;

-- New outings -------------------------------------------------------------------------------------

create function private.distance_km(
  p_lat double precision, p_lng double precision, q_lat double precision, q_lng double precision
) returns double precision language sql immutable set search_path = '' as $$
  -- The sum may pass 1 by a rounding error.
  select 6371 * acos(least(1, sin(radians(p_lat)) * sin(radians(q_lat))
    + cos(radians(p_lat)) * cos(radians(q_lat)) * cos(radians(p_lng - q_lng))))
$$;

create function private.is_near_home(
  p_home public.social_preferences, p_region text, p_lat double precision, p_lng double precision
) returns boolean language sql stable set search_path = '' as $$
  select case when p_home.ride_latitude is null or p_lat is null
    then p_home.region <> '' and lower(p_home.region) = lower(p_region)
    else private.distance_km(p_home.ride_latitude, p_home.ride_longitude, p_lat, p_lng)
      <= coalesce(p_home.ride_radius_km, 50)
  end
$$;
comment on function private.is_near_home is 'A home area is a point with a radius, or a whole region.';

create or replace function private.announce_event(p_event public.social_events) returns void
language sql security definer set search_path = '' as $$
  select private.notify(
    profile_id, 'discovery', p_event.author_id, jsonb_build_object('event_id', p_event.id), p_event.title,
    p_event.city || ', ' || private.event_when(p_event))
  from public.social_preferences s
  where discovery_enabled and nearby_ride_push
    and private.is_near_home(s, p_event.region, p_event.public_lat, p_event.public_lng)
    and private.wants_event_news(profile_id, p_event.discipline)
    and not private.is_blocked(profile_id, p_event.author_id)
    and not exists (
      select from public.social_event_invitations i
      where i.event_id = p_event.id and i.profile_id = s.profile_id)
$$;
