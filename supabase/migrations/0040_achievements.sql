-- Achievements: series of badges with rising targets, counted from the rides on the server.

create table private.badge_series (
  id text primary key,
  name text not null,
  description text not null,
  metric text not null,
  unit text not null check (unit in ('rides', 'km', 'hours', 'days', 'weeks')),
  icon text not null,
  sort_order integer not null
);
alter table private.badge_series enable row level security;
comment on column private.badge_series.metric is 'What private.riding_results counts.';
comment on column private.badge_series.sort_order is
  'Riders see the first two at once and the others on demand.';
comment on column private.badge_series.icon is
  'One that the app knows: award, zap, map-pin, target, clock or sun.';

create table private.badges (
  id text primary key,
  series_id text not null references private.badge_series on delete cascade,
  tier_order integer not null check (tier_order > 0),
  target numeric not null check (target > 0),
  name text not null,
  description text not null,
  unique (series_id, tier_order)
);
alter table private.badges enable row level security;

create table private.earned_badges (
  profile_id uuid not null references public.profiles on delete cascade,
  badge_id text not null references private.badges on delete cascade,
  earned_at timestamptz not null,
  primary key (profile_id, badge_id)
);
alter table private.earned_badges enable row level security;
comment on table private.earned_badges is 'A badge stays, also when its rides are deleted later.';

insert into private.badge_series (sort_order, id, metric, unit, icon, name, description) values
  (1, 'streak', 'streak_weeks', 'weeks', 'zap', 'Без простоя', 'Недели подряд хотя бы с одним заездом'),
  (2, 'rides', 'rides', 'rides', 'award', 'Выезды', 'Все завершённые заезды'),
  (3, 'climb', 'climb_km', 'km', 'target', 'Набор высоты', 'Подъёмы всех заездов, сложенные вместе'),
  (4, 'distance', 'total_km', 'km', 'map-pin', 'Километры', 'Дистанция всех заездов'),
  (5, 'longest', 'longest_km', 'km', 'target', 'Дальний круг', 'Самый длинный заезд'),
  (6, 'hours', 'total_hours', 'hours', 'clock', 'Часы в седле', 'Время записи всех заездов'),
  (7, 'week', 'weekly_days', 'days', 'sun', 'Неделя на колёсах', 'Дни катания за одну неделю'),
  (8, 'month', 'monthly_days', 'days', 'sun', 'Горячий месяц', 'Дни катания за один месяц');

insert into private.badges (series_id, tier_order, id, target, name, description) values
  ('week', 1, 'week-2', 2, 'Одного дня мало', 'Катайтесь 2 дня за одну неделю'),
  ('week', 2, 'week-3', 3, 'Через день', 'Катайтесь 3 дня за одну неделю'),
  ('week', 3, 'week-5', 5, 'Грязь не сохнет', 'Катайтесь 5 дней за одну неделю'),
  ('streak', 1, 'streak-4', 4, 'Цепь не ржавеет', 'Выезжайте каждую неделю 4 недели подряд'),
  ('streak', 2, 'streak-12', 12, 'Три месяца в колее', 'Выезжайте каждую неделю 12 недель подряд'),
  ('streak', 3, 'streak-26', 26, 'Полгода без выходных', 'Выезжайте каждую неделю 26 недель подряд'),
  ('rides', 1, 'rides-1', 1, 'Первый след', 'Завершите первый заезд'),
  ('rides', 2, 'rides-25', 25, 'Лес узнаёт вас', 'Завершите 25 заездов'),
  ('rides', 3, 'rides-100', 100, 'Сотня', 'Завершите 100 заездов'),
  ('longest', 1, 'longest-30', 30, 'Полбака', 'Проедьте 30 км за один заезд'),
  ('longest', 2, 'longest-70', 70, 'Полный бак', 'Проедьте 70 км за один заезд'),
  ('longest', 3, 'longest-150', 150, 'С канистрой', 'Проедьте 150 км за один заезд'),
  ('distance', 1, 'distance-100', 100, 'Разминка', 'Проедьте 100 км'),
  ('distance', 2, 'distance-1000', 1000, 'Первая тысяча', 'Проедьте 1000 км'),
  ('distance', 3, 'distance-5000', 5000, 'До Байкала', 'Проедьте 5000 км, столько от Москвы до Байкала'),
  ('climb', 1, 'climb-1', 1, 'Выше леса', 'Наберите 1 км высоты'),
  ('climb', 2, 'climb-9', 8.8, 'Эверест', 'Наберите 8,8 км высоты: это Эверест от уровня моря'),
  ('climb', 3, 'climb-25', 25, 'Стратосфера', 'Наберите 25 км высоты'),
  ('hours', 1, 'hours-10', 10, 'Руки привыкают', 'Проведите в седле 10 часов'),
  ('hours', 2, 'hours-50', 50, 'Руки помнят', 'Проведите в седле 50 часов'),
  ('hours', 3, 'hours-200', 200, 'Одно целое', 'Проведите в седле 200 часов'),
  ('month', 1, 'month-4', 4, 'Каждые выходные', 'Катайтесь 4 дня за один месяц'),
  ('month', 2, 'month-8', 8, 'Плотный график', 'Катайтесь 8 дней за один месяц'),
  ('month', 3, 'month-15', 15, 'Дома не ждите', 'Катайтесь 15 дней за один месяц');

create function private.riding_results(p_profile uuid, p_at timestamptz default now())
returns table (metric text, best numeric, current numeric)
language sql stable security definer set search_path = '' as $$
  with rides as (
    select (started_at at time zone 'Europe/Moscow')::date as day, distance_m, duration_sec, elevation_gain_m
    from public.sessions
    where profile_id = p_profile and status = 'completed' and started_at <= p_at
      and duration_sec >= 600 and distance_m >= 1000
  ), weeks as (
    select date_trunc('week', day::timestamp) as week, count(distinct day) as days from rides group by week
  ), months as (
    select date_trunc('month', day::timestamp) as month, count(distinct day) as days from rides group by month
  ), streaks as (
    -- Weeks in a row are all equally far from their place in the list.
    select max(week) as last_week, count(*) as weeks
    from (select week, week - row_number() over (order by week) * interval '7 days' as streak from weeks) _
    group by streak
  ), today as (
    select date_trunc('week', p_at at time zone 'Europe/Moscow') as this_week,
      date_trunc('month', p_at at time zone 'Europe/Moscow') as this_month
  ), total as (
    select count(*) as rides, max(distance_m) / 1000.0 as longest_km, sum(distance_m) / 1000.0 as total_km,
      sum(elevation_gain_m) / 1000.0 as climb_km, sum(duration_sec) / 3600.0 as total_hours
    from rides
  )
  select metric, coalesce(best, 0), coalesce(current, 0) from (
    select 'weekly_days' as metric, max(days) as best, max(days) filter (where week = this_week) as current
    from weeks, today
    union all
    select 'monthly_days', max(days), max(days) filter (where month = this_month) from months, today
    union all
    -- A streak lives until a whole week has passed without a ride.
    select 'streak_weeks', max(weeks), max(weeks) filter (where last_week >= this_week - interval '7 days')
    from streaks, today
    union all
    select key, value::numeric, value::numeric from total, jsonb_each_text(to_jsonb(total))
  ) _
$$;
comment on function private.riding_results is
  'A rider''s best results until a moment, and those of the period that it lies in. Only rides of at least 10 minutes and 1 km count; days and weeks are those of Moscow.';

create function private.award_badges(p_profile uuid, p_at timestamptz default now()) returns void
language sql security definer set search_path = '' as $$
  insert into private.earned_badges (profile_id, badge_id, earned_at)
  select p_profile, b.id, p_at
  from private.badges b
  join private.badge_series s on s.id = b.series_id
  join private.riding_results(p_profile, p_at) r on r.metric = s.metric
  where r.best >= b.target
  on conflict do nothing
$$;

create function public.refresh_profile_badges(target_profile_id uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  perform private.account(target_profile_id);
  perform private.award_badges(target_profile_id);
  return coalesce((
    select jsonb_agg(jsonb_build_object(
      'id', b.id, 'name', b.name, 'description', b.description, 'earned_at', e.earned_at)
      order by e.earned_at, b.id)
    from private.earned_badges e join private.badges b on b.id = e.badge_id
    where e.profile_id = target_profile_id
  ), '[]');
end $$;
comment on function public.refresh_profile_badges is 'Awards what is due and lists all that is earned.';

create function public.get_profile_achievements(target_profile_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account(target_profile_id);
begin
  return (
    with results as (select * from private.riding_results(account)),
    tiers as (
      select b.series_id, jsonb_agg(jsonb_build_object(
        'id', b.id, 'tier_order', b.tier_order, 'target', b.target, 'name', b.name,
        'description', b.description, 'earned', e.badge_id is not null,
        'earned_at', date_trunc('second', e.earned_at)) order by b.tier_order) as list
      from private.badges b
      left join private.earned_badges e on e.badge_id = b.id and e.profile_id = account
      group by b.series_id
    )
    select jsonb_build_object(
      'version', 1, 'timezone', 'Europe/Moscow', 'as_of', date_trunc('second', now()),
      'weekly_days', (select current from results where metric = 'weekly_days'),
      'current_streak', (select current from results where metric = 'streak_weeks'),
      'series', coalesce(jsonb_agg(jsonb_build_object(
        'id', s.id, 'name', s.name, 'description', s.description, 'metric', s.metric, 'unit', s.unit,
        'icon', s.icon, 'sort_order', s.sort_order, 'value', r.best, 'current_value', r.current,
        'tiers', t.list) order by s.sort_order), '[]'))
    from private.badge_series s
    join results r on r.metric = s.metric
    join tiers t on t.series_id = s.id
  );
end $$;

grant execute on function public.refresh_profile_badges, public.get_profile_achievements to authenticated;
