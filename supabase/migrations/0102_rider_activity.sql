-- What riders see of each other's riding: as much as each one allows, and nothing of a ride's track.

create table private.activity_privacy (
  profile_id uuid primary key references public.profiles on delete cascade,
  activity text not null default 'everyone' check (activity in ('everyone', 'friends', 'only')),
  rides text not null default 'everyone' check (rides in ('everyone', 'friends', 'only')),
  plans text not null default 'everyone' check (plans in ('everyone', 'friends', 'only'))
);
alter table private.activity_privacy enable row level security;
comment on table private.activity_privacy is
  'Who sees a rider''s totals, latest rides and plans. Without a row, every rider does.';

create function private.activity_audiences(p_rider uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'activity', coalesce(max(activity), 'everyone'),
    'rides', coalesce(max(rides), 'everyone'),
    'plans', coalesce(max(plans), 'everyone'))
  from private.activity_privacy where profile_id = p_rider
$$;

create function private.sees_activity(p_viewer uuid, p_rider uuid, p_section text) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_viewer = p_rider or not private.is_blocked(p_viewer, p_rider) and
    case private.activity_audiences(p_rider) ->> p_section
      when 'everyone' then true
      when 'friends' then private.are_friends(p_viewer, p_rider)
      else false
    end
$$;

create function public.rider_activity_privacy(
  p_expected_owner uuid, p_section text default null, p_audience text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if p_section is not null then
    if p_section not in ('activity', 'rides', 'plans') or p_audience is null then
      raise exception 'invalid_privacy';
    end if;
    insert into private.activity_privacy (profile_id) values (account) on conflict do nothing;
    execute format('update private.activity_privacy set %I = $1 where profile_id = $2', p_section)
      using p_audience, account;
  end if;
  return private.activity_audiences(account);
end $$;
comment on function public.rider_activity_privacy is
  'The caller''s three audiences, after a change when a section is named.';

-- Totals ------------------------------------------------------------------------------------------

create function private.activity_of(p_rider uuid, p_period text, p_timezone text) returns jsonb
language sql stable security definer set search_path = '' as $$
  with span as (
    select today, case p_period
        when 'month' then date_trunc('month', today)
        when 'season' then date_trunc('year', today)
        else '-infinity' end as begins
    from (select now() at time zone p_timezone as today) _
  ), rides as (
    select started_at at time zone p_timezone as started, distance_m, duration_sec
    from public.sessions
    where profile_id = p_rider and status = 'completed' and started_at <= now()
  )
  select jsonb_build_object(
    'visibility', 'visible', 'period', p_period, 'timezone', p_timezone, 'as_of', now(),
    'totals', (
      select jsonb_build_object('rides', count(*), 'distance_m', coalesce(sum(distance_m), 0),
        'duration_sec', coalesce(sum(duration_sec), 0))
      from rides where started >= begins),
    'weeks', (
      select jsonb_agg(jsonb_build_object(
        'start_date', week::date,
        'duration_sec', (
          select coalesce(sum(duration_sec), 0) from rides
          where started >= greatest(week, begins) and started < week + interval '7 days'))
        order by week)
      from generate_series(
        greatest(date_trunc('week', today) - interval '77 days', date_trunc('week', begins)),
        today, interval '7 days') week))
  from span
$$;
comment on function private.activity_of is
  'Totals of a month, a calendar year or all time, and the hours of its last twelve weeks.';

create function public.rider_activity_summary(p_id uuid, p_period text, p_timezone text)
returns jsonb language plpgsql stable security definer set search_path = '' as $$
begin
  if not private.sees_activity(private.account(), p_id, 'activity') then
    return jsonb_build_object('visibility', 'hidden');
  elsif p_period is null or p_period not in ('month', 'season', 'all') then
    raise exception 'invalid_period';
  end if;
  begin
    return private.activity_of(p_id, p_period, p_timezone);
  exception when invalid_parameter_value then
    -- A phone may know time zones that the database doesn't.
    return private.activity_of(p_id, p_period, 'UTC');
  end;
end $$;

-- Rides -------------------------------------------------------------------------------------------

create function public.rider_recent_rides(
  p_id uuid, p_before_time timestamptz, p_before_id uuid, p_limit integer
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  page_size integer := least(greatest(p_limit, 1), 50);
begin
  if not private.sees_activity(private.account(), p_id, 'rides') then
    return jsonb_build_object('visibility', 'hidden');
  end if;
  return (
    with found as (
      select *, row_number() over (order by started_at desc, id desc) as position
      from (
        select id, started_at, type, distance_m, duration_sec from public.sessions
        where profile_id = p_id and status = 'completed'
          and (p_before_time is null or (started_at, id) < (p_before_time, p_before_id))
        order by started_at desc, id desc limit page_size + 1
      ) _
    )
    select jsonb_build_object(
      'visibility', 'visible',
      'items', coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'started_at', started_at, 'type', type, 'distance_m', distance_m,
        'duration_sec', duration_sec, 'area', (
          select private.region_at(lat, lng) from public.track_points t
          where t.session_id = found.id order by recorded_at limit 1))
        order by position) filter (where position <= page_size), '[]'),
      'next', case when count(*) > page_size then (
        select jsonb_build_object('started_at', started_at, 'id', id) from found
        where position = page_size) end)
    from found);
end $$;
comment on function public.rider_recent_rides is
  'The rides before a moment, newest first. Of the place only the region is told.';

-- Plans -------------------------------------------------------------------------------------------

create type private.rider_plan as (
  kind text, id text, starts_at timestamptz, title text, date date, timezone text, city text,
  region text, role text, audience text
);
comment on type private.rider_plan is
  'Kind "event" or "race", a race without `starts_at`; role "organizer" or "going"; audience '
  '"everyone", "friends" or "invite".';

create table private.plan_sources (
  source text primary key
    check (to_regprocedure(format('private.%I(uuid, uuid)', source)) is not null)
);
alter table private.plan_sources enable row level security;
comment on table private.plan_sources is
  'Functions of the schema private that answer rows of the type rider_plan: what the first rider has '
  'ahead, as far as the second one may see it anyway.';

create function public.rider_upcoming_plans(p_id uuid, p_limit integer) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  page_size integer := least(greatest(p_limit, 1), 100);
  every_source text := (
    select string_agg(format('select * from private.%I($1, $2)', source), ' union all ')
    from private.plan_sources);
  plans private.rider_plan[] := '{}';
begin
  if not private.sees_activity(account, p_id, 'plans') then
    return jsonb_build_object('visibility', 'hidden');
  end if;
  if every_source is not null then
    execute format(
      'select array(select plan::private.rider_plan from (%s) plan
         order by coalesce(starts_at, date::timestamptz), id limit $3)', every_source)
      into plans using p_id, account, page_size + 1;
  end if;
  return jsonb_build_object(
    'visibility', 'visible',
    'has_more', cardinality(plans) > page_size,
    'items', to_jsonb(plans[:page_size]));
end $$;

grant execute on function public.rider_activity_privacy, public.rider_activity_summary,
  public.rider_recent_rides, public.rider_upcoming_plans to authenticated;

-- Badges and the directory know of blocks ---------------------------------------------------------

alter function public.rider_earned_badges set schema private;
revoke execute on function private.rider_earned_badges from authenticated;

create function public.rider_earned_badges(p_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select case when private.is_blocked(private.account(), p_id) then '[]'
    else private.rider_earned_badges(p_id) end
$$;
comment on function public.rider_earned_badges is 'The badges on a rider''s page, the newest first.';
grant execute on function public.rider_earned_badges to authenticated;

create index profiles_by_name on public.profiles (lower(name), id)
  where onboarding_completed and is_visible;

create or replace function public.rider_directory_v2(
  p_search text, p_region text, p_discipline text, p_experience text, p_offset integer, p_limit integer
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  search text := replace(lower(btrim(p_search)), 'ё', 'е');
  place text := private.search_text(p_region);
  hidden uuid[] := array(
    select blocked_id from public.rider_blocks where blocker_id = account
    union all select blocker_id from public.rider_blocks where blocked_id = account
    union all select account);
begin
  return coalesce((
    select jsonb_agg(private.rider_card(id) order by by_name, id)
    from (
      select p.id, lower(p.name) as by_name
      from public.profiles p left join public.social_preferences s on s.profile_id = p.id
      where p.onboarding_completed and p.is_visible and p.id <> all (hidden)
        and (p_search = '' or strpos(replace(lower(p.name), 'ё', 'е'), search) > 0
          or p.start_number = btrim(p_search))
        -- By whole words: "Омская область" is no part of "Томская область".
        and (p_region = ''
          or strpos(private.search_text(concat_ws(' ', p.city, s.profile_region)), place) > 0)
        and (p_discipline = '' or p_discipline = any (s.disciplines))
        and (p_experience = '' or s.experience = p_experience)
      order by lower(p.name), p.id
      offset greatest(p_offset, 0) limit least(greatest(p_limit, 1), 100)
    ) found
  ), '[]');
end $$;
