-- What the app itself has told the demo rider: the races of the coming weekend, and an idea from last week.

select private.notify(
  rider, 'weekend_races', null,
  jsonb_build_object('weekend_from', saturday, 'weekend_to', saturday + 1, 'weekend_scope', 'national'),
  'Гонки на выходных', titles[1] || case when cardinality(titles) > 1
    then ' и ещё ' || cardinality(titles) - 1 else '' end)
from (
  select '5eed0000-0000-4000-8000-000000000001'::uuid as rider, saturday,
    array(select concat_ws(', ', title, city) from private.races_between(saturday, saturday + 1)
      order by start_date, title) as titles
  from (select current_date + (6 - extract(dow from current_date))::integer) _ (saturday)
) _
where titles <> '{}';

select private.notify(
  '5eed0000-0000-4000-8000-000000000001', 'rider_recommendation', null,
  '{"recommendation": {"kind": "record_ride", "target": "once"}}',
  'Пора на тропу', 'Запишите заезд: маршрут, скорость и высота останутся с вами.');
update public.social_notifications
  set created_at = now() - interval '6 days', read_at = now() - interval '5 days'
  where kind = 'rider_recommendation';
