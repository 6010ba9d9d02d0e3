-- A hosted project ends a request after 8 s. Each step of the hourly upkeep is a request of its own, so
-- that a long one never keeps the others from theirs.

drop function public.run_upkeep();
create function public.upkeep_steps() returns text[]
language sql stable security definer set search_path = '' as $$
  select array(select step from private.upkeep_steps order by step)
$$;
create function public.run_upkeep(p_step text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  execute format('select private.%I()', (select step from private.upkeep_steps where step = p_step));
end $$;
create function public.abandoned_folders() returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(to_jsonb(f)), '[]') from (select * from private.abandoned_folders limit 1000) f
$$;
grant execute on function public.upkeep_steps, public.run_upkeep, public.abandoned_folders to service_role;

-- Phones of ended sessions, without a look-up for each phone.
create or replace function private.remove_old_pushes() returns void
language sql security definer set search_path = '' as $$
  delete from private.pushes where expires_at <= now();
  -- The service forgets its receipts after a day.
  delete from private.push_tickets where sent_at < now() - interval '1 day';
  delete from private.devices d
    where session_id is not null and not exists (select from auth.sessions where id = d.session_id);
$$;

create index social_notifications_by_time on public.social_notifications using brin (created_at);
create or replace function private.remove_old_notifications() returns void
language sql security definer set search_path = '' as $$
  -- However many there are, some go each hour.
  delete from public.social_notifications where id in (
    select id from public.social_notifications where created_at < now() - interval '180 days' limit 20000)
$$;

create index social_notifications_digests on public.social_notifications (recipient_id, created_at)
  where kind in ('weekend_races', 'rider_recommendation');
create or replace function private.is_evening(p_local timestamp) returns boolean language sql immutable
  -- Long enough for a scheduler that comes by once an hour.
  return extract(hour from p_local) between 18 and 20;

create or replace function private.tell_weekend_races(p_now timestamptz) returns void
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
      select home.profile_id, coalesce(n.weekend_scope, 'local') as scope,
        array_agg(concat_ws(', ', r.title, r.city) order by r.start_date, r.title) as titles
      from private.races_between(weekend.saturday, weekend.sunday) r
      cross join lateral (
        select * from private.homes_near(r.region, r.lat, r.lng)
        union
        select s.* from private.notification_preferences join public.social_preferences s using (profile_id)
        where weekend_scope = 'national'
      ) home
      left join private.notification_preferences n on n.profile_id = home.profile_id
      cross join lateral (select p_now at time zone coalesce(n.timezone, 'Europe/Moscow')) _ (local)
      where coalesce(n.weekend_enabled, true) and private.is_evening(local)
        -- Friday is for those whom Thursday missed.
        and extract(isodow from local) in (4, 5) and local::date between weekend.saturday - 2 and weekend.saturday
        and private.wants_event_news(home, n, r.discipline)
        and not exists (
          select from public.social_notifications e
          where e.recipient_id = home.profile_id and e.kind = 'weekend_races'
            and e.target ->> 'weekend_from' = weekend.saturday::text)
      group by home.profile_id, n.weekend_scope
    ) _
    group by scope, titles;
  end loop;
end $$;

create or replace function private.tell_recommendations(p_now timestamptz) returns void
language sql security definer set search_path = '' as $$
  -- Riders with the same idea hear of it together.
  select private.notify_all(
    array_agg(profile_id), 'rider_recommendation', null, jsonb_build_object('recommendation', target), title, body)
  from (
    select n.profile_id, idea.*
    from (
      select profile_id from private.notification_preferences n
      where n.recommendations_enabled
        -- Whoever uses the app needs no reminder of it.
        and n.active_at < p_now - interval '7 days'
        and private.is_evening(p_now at time zone coalesce(n.timezone, 'Europe/Moscow'))
        and not exists (
          select from public.social_notifications e
          where e.recipient_id = n.profile_id and e.kind = 'rider_recommendation'
            and e.created_at > p_now - interval '21 days')
      -- The others get theirs an hour or a day later. By chance, since some have heard all ideas.
      order by random() limit 4000
    ) n
    cross join lateral private.recommendation_for(n.profile_id, p_now) idea
    where idea.target is not null
  ) _
  group by target, title, body
$$;
