-- With many riders, the hourly upkeep works for some of them at a time: no request lasts until a hosted
-- project ends it, and nobody is left out.

alter table private.upkeep_steps
  add column by_rider boolean not null default false, drop constraint upkeep_steps_step_check;
comment on column private.upkeep_steps.by_rider is
  'Whether its function takes the first digits of the ids of riders, and works for these alone.';

create function private.riders_from(p_digits text) returns uuid
language sql immutable return rpad(p_digits, 32, '0')::uuid;
create function private.riders_to(p_digits text) returns uuid
language sql immutable return rpad(p_digits, 32, 'f')::uuid;

create or replace function public.upkeep_steps() returns text[]
language sql stable security definer set search_path = '' as $$
  select array(
    select concat_ws(' ', step, nullif(lpad(to_hex(part), digits, '0'), ''))
    from private.upkeep_steps
    cross join lateral (
      -- Parts of up to 5,000 riders.
      select case when by_rider then ceil(log(16, greatest(reltuples / 5000, 1)::numeric))::integer else 0 end
      from pg_class where oid = 'public.profiles'::regclass) _ (digits)
    cross join lateral generate_series(0, (16 ^ digits)::integer - 1) part
    order by step, part)
$$;
create or replace function public.run_upkeep(p_step text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  known private.upkeep_steps;
begin
  select * into known from private.upkeep_steps where step = split_part(p_step, ' ', 1);
  if known.by_rider then
    execute format('select private.%I($1)', known.step) using split_part(p_step, ' ', 2);
  else
    execute format('select private.%I()', known.step);
  end if;
end $$;

-- Who hears of it: columns instead of whole rows, since a table whose rows a function takes gets no new
-- column with a default any more.
drop function private.is_near_home(public.social_preferences, text, double precision, double precision);
create function private.is_near_home(
  p_home_lat double precision, p_home_lng double precision, p_radius_km integer, p_home_region text,
  p_lat double precision, p_lng double precision, p_region text
) returns boolean language sql immutable
  return case when p_home_lat is null or p_lat is null
    then p_home_region <> '' and lower(p_home_region) = lower(p_region)
    else private.distance_km(p_home_lat, p_home_lng, p_lat, p_lng) <= coalesce(p_radius_km, 50) end;
comment on function private.is_near_home is 'A home area is a point with a radius, or a whole region.';

create or replace function private.homes_near(p_region text, p_lat double precision, p_lng double precision)
returns setof public.social_preferences language sql stable security definer set search_path = '' as $$
  select * from public.social_preferences
  where ride_latitude is not null and private.home_area(ride_latitude, ride_longitude, ride_radius_km) && box(point(p_lng, p_lat))
    and private.is_near_home(ride_latitude, ride_longitude, ride_radius_km, region, p_lat, p_lng, p_region)
  union all
  select * from public.social_preferences
  where (ride_latitude is null or p_lat is null) and lower(region) = lower(p_region) and region <> ''
$$;

drop function private.wants_event_news(public.social_preferences, private.notification_preferences, text);
create function private.wants_event_news(
  p_enabled boolean, p_chosen text[], p_ridden text[], p_discipline text
) returns boolean language sql immutable
  return coalesce(p_enabled, true) and p_discipline = any (coalesce(p_chosen, nullif(p_ridden, '{}'), '{enduro,mx}'));

create or replace function private.announce_event(p_event public.social_events) returns void
language sql security definer set search_path = '' as $$
  select private.notify_all(
    array(
      select home.profile_id
      from private.homes_near(p_event.region, p_event.public_lat, p_event.public_lng) home
      left join private.notification_preferences wishes on wishes.profile_id = home.profile_id
      where home.discovery_enabled and home.nearby_ride_push
        and private.wants_event_news(wishes.events_enabled, wishes.disciplines, home.disciplines, p_event.discipline)
        and home.profile_id <> all ((select private.blocks_around(p_event.author_id))::uuid[])
        and home.profile_id not in (select profile_id from public.social_event_invitations where event_id = p_event.id)),
    'discovery', p_event.author_id, jsonb_build_object('event_id', p_event.id), p_event.title,
    p_event.city || ', ' || private.event_when(p_event))
$$;

-- In the evening ----------------------------------------------------------------------------------

create function private.riders_with_news_due(p_kind text, p_riders text) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select rider from private.news_due, unnest(recipients) rider
  where kind = p_kind and rider between private.riders_from(p_riders) and private.riders_to(p_riders)
$$;
comment on function private.riders_with_news_due is
  'Whose inboxes will soon have an entry of this kind. The upkeep may begin anew before, as after a restart.';

drop function private.tell_weekend_races(timestamptz);
create function private.tell_weekend_races(p_now timestamptz, p_riders text default '') returns void
language plpgsql security definer set search_path = '' as $$
declare
  weekend record;
begin
  -- Around the earth it can be Thursday and Saturday at once, but no two weekends begin.
  for weekend in
    select distinct saturday, saturday + 1 as sunday
    from generate_series(0, 3) ahead, lateral (select (p_now at time zone 'utc')::date + ahead) _ (saturday)
    where extract(isodow from saturday) = 6
  loop
    -- Riders with the same races hear of them together.
    perform private.notify_all(
      array_agg(profile_id), 'weekend_races', null,
      jsonb_build_object('weekend_from', weekend.saturday, 'weekend_to', weekend.sunday, 'weekend_scope', scope),
      'Гонки на выходных', titles[1] || case when cardinality(titles) > 1
        then ' и ещё ' || cardinality(titles) - 1 else '' end)
    from (
      -- First the riders, and then their races: to look each of them up again for each race takes longest.
      with listeners as materialized (
        select home.*, coalesce(n.weekend_scope, 'local') as scope, n.events_enabled, n.disciplines as chosen
        from public.social_preferences home
        left join private.notification_preferences n on n.profile_id = home.profile_id
        cross join lateral (select p_now at time zone coalesce(n.timezone, 'Europe/Moscow')) _ (local)
        where home.profile_id between private.riders_from(p_riders) and private.riders_to(p_riders)
          and coalesce(n.weekend_enabled, true) and private.is_evening(local)
          -- Friday is for those whom Thursday missed.
          and extract(isodow from local) in (4, 5) and local::date between weekend.saturday - 2 and weekend.saturday
          and not exists (
            select from public.social_notifications e
            where e.recipient_id = home.profile_id and e.kind = 'weekend_races'
              and e.target ->> 'weekend_from' = weekend.saturday::text)
          and home.profile_id not in (select private.riders_with_news_due('weekend_races', p_riders))
      )
      select profile_id, scope, array_agg(concat_ws(', ', r.title, r.city) order by r.start_date, r.title) as titles
      from listeners
      join private.races_between(weekend.saturday, weekend.sunday) r
        on private.wants_event_news(events_enabled, chosen, disciplines, r.discipline)
        and (scope = 'national' or private.is_near_home(
          ride_latitude, ride_longitude, ride_radius_km, listeners.region, r.lat, r.lng, r.region))
      group by profile_id, scope
    ) _
    group by scope, titles;
  end loop;
end $$;

drop function private.tell_recommendations(timestamptz);
create function private.tell_recommendations(p_now timestamptz, p_riders text default '') returns void
language sql security definer set search_path = '' as $$
  -- Riders with the same idea hear of it together.
  select private.notify_all(
    array_agg(profile_id), 'rider_recommendation', null, jsonb_build_object('recommendation', target), title, body)
  from (
    select n.profile_id, idea.*
    from private.notification_preferences n
    cross join lateral private.recommendation_for(n.profile_id, p_now) idea
    where n.profile_id between private.riders_from(p_riders) and private.riders_to(p_riders)
      and n.recommendations_enabled and idea.target is not null
      -- Whoever uses the app needs no reminder of it.
      and n.active_at < p_now - interval '7 days'
      and private.is_evening(p_now at time zone coalesce(n.timezone, 'Europe/Moscow'))
      and not exists (
        select from public.social_notifications e
        where e.recipient_id = n.profile_id and e.kind = 'rider_recommendation'
          and e.created_at > p_now - interval '21 days')
      and n.profile_id not in (select private.riders_with_news_due('rider_recommendation', p_riders))
  ) _
  group by target, title, body
$$;

drop function private.tell_digests();
create function private.tell_digests(p_riders text) returns void
language sql security definer set search_path = '' as $$
  select private.tell_weekend_races(now(), p_riders);
  select private.tell_recommendations(now(), p_riders);
$$;
drop function private.remove_old_notifications();
create function private.remove_old_notifications(p_riders text) returns void
language sql security definer set search_path = '' as $$
  delete from public.social_notifications
    where recipient_id between private.riders_from(p_riders) and private.riders_to(p_riders)
      and created_at < now() - interval '180 days'
$$;
update private.upkeep_steps set by_rider = true where step in ('tell_digests', 'remove_old_notifications');
alter table private.upkeep_steps add constraint upkeep_steps_step_check check (
  to_regprocedure(format('private.%I(%s)', step, case when by_rider then 'text' end)) is not null);
drop index public.social_notifications_by_time;
