-- What the app itself has to say: the races of the coming weekend, and now and then an idea for a ride.
-- Both come in the evening of the rider's own time zone, once, and only when there is something to say.

insert into private.notification_kinds (kind, push_type, target_fields) values
  ('weekend_races', 'weekend_races', '{weekend_from, weekend_to, weekend_scope}'),
  ('rider_recommendation', 'rider_recommendation', '{recommendation}')
  on conflict do nothing;

create function private.is_evening(p_local timestamp) returns boolean
language sql immutable set search_path = '' as $$
  -- Long enough for a scheduler that comes by once an hour.
  select extract(hour from p_local) between 18 and 20
$$;

-- The races of the weekend ------------------------------------------------------------------------

create function private.races_between(p_from date, p_to date)
returns table (
  title text, discipline text, start_date date, city text, region text, lat double precision, lng double precision
) language sql stable security definer set search_path = '' as $$
  select race ->> 'title',
    case when race ->> 'discipline' in ('motocross', 'supercross') then 'mx' else 'enduro' end,
    (race ->> 'start_date')::date, race ->> 'city', race ->> 'region',
    (race -> 'coordinates' ->> 'latitude')::double precision,
    (race -> 'coordinates' ->> 'longitude')::double precision
  from private.catalogs c cross join json_array_elements(c.entries) race
  where c.kind = 'races' and race ->> 'status' = 'announced' and race ->> 'country_code' = 'RU'
    and (race ->> 'end_date')::date >= p_from and (race ->> 'start_date')::date <= p_to
    -- Put off, but still with its old dates.
    and concat_ws(' ', race ->> 'title', race ->> 'date_note') !~* 'перен[оеё]с'
$$;

create function private.tell_weekend_races(p_now timestamptz) returns void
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
    perform private.notify(
      profile_id, 'weekend_races', null,
      jsonb_build_object('weekend_from', weekend.saturday, 'weekend_to', weekend.sunday, 'weekend_scope', scope),
      'Гонки на выходных', titles[1] || case when cardinality(titles) > 1
        then ' и ещё ' || cardinality(titles) - 1 else '' end)
    from (
      select s.profile_id, coalesce(n.weekend_scope, 'local') as scope,
        array_agg(concat_ws(', ', r.title, r.city) order by r.start_date, r.title) as titles
      from public.social_preferences s
      left join private.notification_preferences n on n.profile_id = s.profile_id
      cross join lateral (select p_now at time zone coalesce(n.timezone, 'Europe/Moscow')) _ (local)
      join private.races_between(weekend.saturday, weekend.sunday) r
        on n.weekend_scope = 'national' or private.is_near_home(s, r.region, r.lat, r.lng)
      where coalesce(n.weekend_enabled, true) and private.is_evening(local)
        -- Friday is for those whom Thursday missed.
        and extract(isodow from local) in (4, 5) and local::date between weekend.saturday - 2 and weekend.saturday
        and private.wants_event_news(s.profile_id, r.discipline)
        and not exists (
          select from public.social_notifications e
          where e.recipient_id = s.profile_id and e.kind = 'weekend_races'
            and e.target ->> 'weekend_from' = weekend.saturday::text)
      group by s.profile_id, n.weekend_scope
    ) _;
  end loop;
end $$;

-- Ideas for a ride --------------------------------------------------------------------------------

create function private.recommendation_for(
  p_rider uuid, p_now timestamptz, out target jsonb, out title text, out body text
) language sql stable security definer set search_path = '' as $$
  select target, title, body
  from (
    select 1 as place, jsonb_build_object('kind', 'session', 'target', id) as target,
      'Год назад вы были в пути' as title, round(distance_m / 1000.0) || ' км за один заезд. Повторим?' as body
    from public.sessions
    where profile_id = p_rider and status = 'completed' and distance_m >= 10000
      and started_at between p_now - interval '1 year 3 days' and p_now - interval '1 year' + interval '3 days'
    union all
    select 2, jsonb_build_object('kind', 'place', 'target', place_id),
      'Место, которое вы сохранили', 'Может быть, съездить туда в эти выходные?'
    from public.place_favorites
    where profile_id = p_rider and created_at < p_now - interval '14 days'
      and place_id ~ '^[A-Za-z0-9][A-Za-z0-9_:./-]{0,179}$' and place_id !~ '\.\.'
    union all
    select 3, '{"kind": "record_ride", "target": "once"}',
      'Запишите первый заезд', 'Маршрут, скорость и высота останутся с вами.'
    where not exists (select from public.sessions where profile_id = p_rider)
    union all
    select 4, '{"kind": "create_ride", "target": "once"}',
      'Позовите друзей покататься', 'Создайте выезд: где, когда и кто едет.'
    where exists (select from public.friendships where p_rider in (user_low, user_high) and status = 'accepted')
      and not exists (select from public.social_events where author_id = p_rider)
  ) idea
  where not exists (
    select from public.social_notifications n
    where n.recipient_id = p_rider and n.kind = 'rider_recommendation' and n.target -> 'recommendation' = idea.target)
  order by place, target::text limit 1
$$;
comment on function private.recommendation_for is 'The best idea that the rider hasn''t had yet; null without one.';

create function private.tell_recommendations(p_now timestamptz) returns void
language sql security definer set search_path = '' as $$
  select private.notify(
    n.profile_id, 'rider_recommendation', null, jsonb_build_object('recommendation', idea.target),
    idea.title, idea.body)
  from private.notification_preferences n
  cross join lateral private.recommendation_for(n.profile_id, p_now) idea
  where n.recommendations_enabled and idea.target is not null
    -- Whoever uses the app needs no reminder of it.
    and n.active_at < p_now - interval '7 days'
    and private.is_evening(p_now at time zone coalesce(n.timezone, 'Europe/Moscow'))
    and not exists (
      select from public.social_notifications e
      where e.recipient_id = n.profile_id and e.kind = 'rider_recommendation'
        and e.created_at > p_now - interval '21 days')
$$;

create function public.rider_recommendation_activity(p_expected_owner uuid, p_notification uuid default null)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  idea jsonb;
begin
  insert into private.notification_preferences (profile_id, active_at) values (account, now())
    on conflict (profile_id) do update set active_at = now();
  update public.social_notifications set read_at = coalesce(read_at, now())
    where id = p_notification and recipient_id = account and kind = 'rider_recommendation'
    returning target -> 'recommendation' into idea;
  if idea ->> 'kind' = 'session' and not exists (
    select from public.sessions where id::text = idea ->> 'target' and profile_id = account)
  then
    return null;
  end if;
  return idea;
end $$;
comment on function public.rider_recommendation_activity is
  'The rider has the app open. With a notification: has opened it, and gets to know where it leads.';
grant execute on function public.rider_recommendation_activity to authenticated;

create function private.tell_digests() returns void
language sql security definer set search_path = '' as $$
  select private.tell_weekend_races(now());
  select private.tell_recommendations(now());
$$;
insert into private.upkeep_steps values ('tell_digests');
