-- Hardly anyone rides alone: on some of the rides others came along, a little behind.

create temporary table companions on commit drop as
with rides as (
  select id as lead_id, profile_id as leader, row_number() over (order by started_at desc) as number
  from public.sessions where profile_id::text like '5eed0000-%' and status = 'completed'
), riders as (
  select p.id, m.id as motorcycle_id, row_number() over (order by p.id) as number
  from public.profiles p
  join public.social_preferences s on s.profile_id = p.id
  left join public.motorcycles m on m.profile_id = p.id and m.is_primary
  where p.id::text between '5eed0000-0000-4000-8000-000000000101' and '5eed0000-0000-4000-8000-000000000999'
    and s.profile_region in ('Санкт-Петербург', 'Ленинградская область')
)
select gen_random_uuid() as id, lead_id, riders.id as profile_id, motorcycle_id,
  (10 + riders.number % 50) * interval '1 second' as behind, riders.number % 5 * 0.00001 as beside
from riders join rides on (rides.number + 7 * riders.number) % 41 = 0
where riders.number <= 14 or riders.number % 12 = 0;

insert into public.sessions (
  id, profile_id, motorcycle_id, type, started_at, finished_at, duration_sec, distance_m, max_speed_kmh,
  avg_speed_kmh, elevation_gain_m, status, sync_state, sync_expected_timestamps)
select c.id, c.profile_id, c.motorcycle_id, s.type, s.started_at + behind, s.finished_at + behind,
  s.duration_sec, s.distance_m, s.max_speed_kmh, s.avg_speed_kmh, s.elevation_gain_m, s.status,
  s.sync_state, s.sync_expected_timestamps
from companions c join public.sessions s on s.id = c.lead_id;

insert into public.track_points (
  session_id, recorded_at, lat, lng, alt, speed_kmh, bearing, accuracy, segment_start)
select c.id, t.recorded_at + behind, t.lat + beside, t.lng, t.alt, t.speed_kmh, t.bearing, t.accuracy,
  t.segment_start
from companions c join public.track_points t on t.session_id = c.lead_id;

select private.reward_ride(s.id), private.award_badges(s.profile_id, s.finished_at)
from public.sessions s join companions c on c.id = s.id order by s.finished_at;
