-- Some weeks of rides: closed loops through the forests north of the city, a point every 2 s.

create temporary table loops on commit drop as
select
  ('5eed0001-0000-4000-8000-' || lpad(number::text, 12, '0'))::uuid as id,
  rider, lat, lng, radius_m, minutes, number::double precision as shape,
  date_trunc('day', now()) - days_ago * interval '1 day' + interval '8 hours' + number * interval '7 minutes' as started_at
from (values
  (1, '79990000000', 60.162, 30.512, 2600, 55, 2), (2, '79990000000', 60.548, 30.231, 3900, 95, 5),
  (3, '79990000000', 60.163, 30.498, 2300, 48, 9), (4, '79990000000', 60.245, 30.402, 3100, 70, 16),
  (5, '79990000000', 60.551, 30.240, 4400, 110, 23), (6, '79990000000', 60.158, 30.520, 2500, 52, 30),
  (7, '79990000002', 60.170, 30.530, 3600, 75, 1), (8, '79990000002', 60.240, 30.390, 4100, 88, 8),
  (9, '79990000003', 60.552, 30.225, 4800, 120, 3), (10, '79990000005', 60.161, 30.505, 2900, 66, 4),
  (11, '79990000006', 60.720, 28.800, 3700, 90, 6), (12, '79990000008', 61.020, 30.110, 1900, 58, 7)
) _ (number, phone, lat, lng, radius_m, minutes, days_ago)
join lateral (select id as rider from auth.users u where u.phone = _.phone) u on true;

create temporary table steps on commit drop as
with places as (
  select l.*, second,
    lat + radius_m * (cos(turn) + 0.34 * cos(3 * turn + shape) + 0.07 * sin(11 * turn)) / 111195 as at_lat,
    lng + radius_m * (sin(turn) + 0.29 * sin(2 * turn + shape) + 0.08 * cos(9 * turn))
      / (111195 * cos(radians(lat))) as at_lng,
    62 + (8 + 3 * shape) * sin(3 * turn + shape) + 7 * sin(13 * turn) as alt
  from loops l, generate_series(0, minutes * 60, 2) as second, lateral (
    select 2 * pi() * (second::double precision / (minutes * 60) + 0.004 * sin(second / 41.0)) as turn
  ) _
), moves as (
  select *,
    (at_lat - lag(at_lat) over ride) * 111195 as north_m,
    (at_lng - lag(at_lng) over ride) * 111195 * cos(radians(at_lat)) as east_m,
    alt - lag(alt) over ride as climb_m
  from places window ride as (partition by id order by second)
)
select *, coalesce(sqrt(north_m ^ 2 + east_m ^ 2), 0) as way_m from moves;

insert into public.sessions (
  id, profile_id, motorcycle_id, type, started_at, finished_at, duration_sec, distance_m, max_speed_kmh,
  avg_speed_kmh, elevation_gain_m, status, sync_state, sync_expected_timestamps)
select id, rider, (select m.id from public.motorcycles m where m.profile_id = rider and m.is_primary),
  'enduro', started_at, started_at + minutes * interval '1 minute', minutes * 60, round(sum(way_m)),
  round((max(way_m) * 1.8)::numeric, 1), round((sum(way_m) / minutes * 0.06)::numeric, 1),
  round(sum(greatest(climb_m, 0))), 'completed', 'upload_complete', count(*)
from steps group by id, rider, started_at, minutes
on conflict (id) do nothing;

insert into public.track_points (
  session_id, recorded_at, lat, lng, alt, speed_kmh, bearing, accuracy, segment_start)
select id, started_at + second * interval '1 second', at_lat, at_lng, alt, way_m * 1.8,
  (degrees(atan2(coalesce(east_m, 0), coalesce(north_m, 0))) + 360)::numeric % 360, 4 + second % 3, second = 0
from steps order by id, second
on conflict do nothing;

select private.reward_ride(id) from loops;
select private.award_badges(rider) from (select distinct rider from loops) _;
