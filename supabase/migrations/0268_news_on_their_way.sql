-- Where the upkeep began anew, as after a restart, while the news of the evening were still on their way, everybody
-- heard them once more.

create function private.riders_with_news_due(p_kind text, p_riders text) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select rider from private.news_due, unnest(recipients) rider
  where kind = p_kind and rider between private.riders_from(p_riders) and private.riders_to(p_riders)
$$;
comment on function private.riders_with_news_due is
  'Whose inboxes will soon have an entry of this kind, see `private.news_due`.';

create or replace function private.tell_weekend_races(p_now timestamptz, p_riders text default '') returns void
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

create or replace function private.tell_recommendations(p_now timestamptz, p_riders text default '') returns void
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
