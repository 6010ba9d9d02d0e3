-- Rides: the finished ones that phones have sent, their tracks, and what riders earn with them.

create table public.sessions (
  id uuid primary key,
  profile_id uuid not null references public.profiles on delete cascade,
  motorcycle_id uuid references public.motorcycles on delete set null,
  type text not null check (type in ('free', 'enduro')),
  recording_context jsonb not null default '{"kind": "personal"}',
  started_at timestamptz not null,
  finished_at timestamptz,
  duration_sec integer not null default 0,
  distance_m integer not null default 0,
  max_speed_kmh double precision,
  avg_speed_kmh double precision,
  elevation_gain_m integer not null default 0,
  status text not null check (status in ('recording', 'completed', 'invalid')),
  sync_state text not null check (sync_state in ('upload_pending', 'upload_complete')),
  sync_expected_timestamps integer not null default 0,
  sync_source_finished_at timestamptz,
  sync_validation_codes text[] not null default '{}',
  created_at timestamptz not null default now()
);
alter table public.sessions enable row level security;
create index on public.sessions (profile_id, started_at desc, id desc);
create index on public.sessions (motorcycle_id);
comment on column public.sessions.status is
  '"recording" while a phone sends the ride by table writes; nobody but the sender reads it then.';

create table public.track_points (
  id bigint generated always as identity primary key,
  session_id uuid not null references public.sessions on delete cascade,
  recorded_at timestamptz not null,
  lat double precision not null,
  lng double precision not null,
  alt double precision,
  speed_kmh double precision,
  bearing double precision,
  accuracy double precision,
  segment_start boolean not null default false,
  unique (session_id, recorded_at)
);
alter table public.track_points enable row level security;

create table public.session_deletions (
  profile_id uuid not null references public.profiles on delete cascade,
  session_id uuid not null,
  deleted_at timestamptz not null default now(),
  primary key (profile_id, session_id)
);
alter table public.session_deletions enable row level security;
comment on table public.session_deletions is
  'Tells other devices of a rider what was deleted, and keeps late uploads of it out.';

grant select, insert, update on public.sessions to authenticated;
grant select on public.track_points, public.session_deletions to authenticated;
grant insert (session_id, recorded_at, lat, lng, alt, speed_kmh, bearing, accuracy, segment_start)
  on public.track_points to authenticated;

create policy "Riders read their own rides" on public.sessions
  for select to authenticated using (profile_id = (select auth.uid()));
create policy "Riders send their own rides" on public.sessions
  for insert to authenticated with check (profile_id = (select auth.uid()));
create policy "Riders complete their own rides" on public.sessions
  for update to authenticated using (profile_id = (select auth.uid()));
create policy "Riders read the tracks of their own rides" on public.track_points
  for select to authenticated
  using (session_id in (select id from public.sessions where profile_id = (select auth.uid())));
create policy "Riders send points of a ride that is under way" on public.track_points
  for insert to authenticated with check (session_id in (
    select id from public.sessions
    where profile_id = (select auth.uid()) and sync_state = 'upload_pending'));
create policy "Riders learn what they deleted elsewhere" on public.session_deletions
  for select to authenticated using (profile_id = (select auth.uid()));

-- What a ride can be linked to ------------------------------------------------------------------

create table private.recording_targets (
  kind text not null check (kind in ('event', 'race')),
  id text not null,
  title text not null,
  date text,
  removed_at timestamptz,
  primary key (kind, id)
);
alter table private.recording_targets enable row level security;
comment on table private.recording_targets is
  'Events and races that rides can belong to. Whoever keeps events and races keeps this up to date.';

create function private.assert_recording_target(p_kind text, p_id text) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  target private.recording_targets;
begin
  select * into target from private.recording_targets where kind = p_kind and id = p_id;
  if target.removed_at is not null then
    raise exception 'recording_target_deleted';
  elsif target.id is null then
    raise exception 'recording_target_unavailable';
  end if;
end $$;

-- Rides by table writes -------------------------------------------------------------------------

create table private.ride_settings (
  id boolean primary key default true check (id),
  accepting_uploads boolean not null default true
);
alter table private.ride_settings enable row level security;
comment on column private.ride_settings.accepting_uploads is
  'Off: phones send new rides by table writes.';
insert into private.ride_settings default values;

create table private.ride_uploads (
  id uuid primary key,
  profile_id uuid not null references public.profiles on delete cascade,
  session_id uuid not null unique,
  manifest_sha256 text not null,
  metadata jsonb not null,
  point_count integer not null,
  chunk_count integer not null,
  unique_times integer not null,
  receipt jsonb,
  created_at timestamptz not null default now()
);
alter table private.ride_uploads enable row level security;
create index on private.ride_uploads (profile_id);

create function private.own_motorcycle(p_id uuid, p_owner uuid) returns uuid
language sql stable security definer set search_path = '' as $$
  select id from public.motorcycles where id = p_id and profile_id = p_owner
$$;
comment on function private.own_motorcycle is 'Null when it is gone: it takes no ride with it.';

create function private.check_sent_session() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  context jsonb := new.recording_context;
  known public.sessions;
begin
  if exists (select from public.session_deletions d
    where d.profile_id = new.profile_id and d.session_id = new.id)
  then
    raise exception 'session_deleted';
  elsif exists (select from private.ride_uploads u where u.session_id = new.id) then
    raise exception 'session_protocol_locked';
  end if;
  new.motorcycle_id := private.own_motorcycle(new.motorcycle_id, new.profile_id);

  select * into known from public.sessions s where s.id = new.id;
  if context ->> 'kind' in ('event', 'race') and context is distinct from known.recording_context then
    begin
      perform private.assert_recording_target(context ->> 'kind', context ->> 'id');
    exception when raise_exception then
      raise exception 'recording_target_unavailable';
    end;
  end if;
  return new;
end $$;
-- Only for what phones write. The server's own changes pass: it publishes frozen rides, and takes a
-- deleted motorcycle off the rides that were ridden with it.
create trigger check_sent_session before insert or update on public.sessions
  for each row when (current_user = 'authenticated') execute function private.check_sent_session();

-- Experience ------------------------------------------------------------------------------------

create table private.ride_rewards (
  session_id uuid primary key,
  profile_id uuid not null references public.profiles on delete cascade,
  xp integer not null,
  granted_at timestamptz not null default now()
);
alter table private.ride_rewards enable row level security;
create index on private.ride_rewards (profile_id);
comment on table private.ride_rewards is
  'Outlives a deleted ride, so that nothing is granted twice.';

create function private.rider_level(p_xp integer) returns text
language sql immutable set search_path = '' as $$
  select case
    when p_xp >= 6000 then 'pro' when p_xp >= 3000 then 'expert' when p_xp >= 1500 then 'advanced'
    when p_xp >= 500 then 'amateur' else 'novice' end
$$;

create function private.reward_ride(p_session uuid) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  ride public.sessions;
  granted integer;
begin
  select * into ride from public.sessions where id = p_session;
  if ride.status is distinct from 'completed' then
    return 0;
  end if;
  insert into private.ride_rewards as r (session_id, profile_id, xp)
    values (ride.id, ride.profile_id,
      least(10 + ride.distance_m / 1000 + ride.duration_sec / 600 + ride.elevation_gain_m / 100, 500))
    on conflict (session_id) do nothing returning r.xp into granted;
  if granted is not null then
    update public.profiles p
      set xp = p.xp + granted, level = private.rider_level(p.xp + granted)
      where p.id = ride.profile_id;
  end if;
  return coalesce(granted, (select xp from private.ride_rewards where session_id = ride.id));
end $$;
comment on function private.reward_ride is
  'Grants a ride''s experience points once; answers the same number when asked again.';

create function public.award_session_xp(target_session_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if not exists (select from public.sessions where id = target_session_id and profile_id = account) then
    raise exception 'session_not_found';
  end if;
  return private.reward_ride(target_session_id);
end $$;

-- Deletion --------------------------------------------------------------------------------------

create function public.delete_own_session(p_session_id uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  delete from private.ride_uploads where session_id = p_session_id and profile_id = account;
  delete from public.sessions where id = p_session_id and profile_id = account;
  insert into public.session_deletions (profile_id, session_id) values (account, p_session_id)
    on conflict do nothing;
  return (
    select jsonb_build_object('session_id', session_id, 'deleted_at', deleted_at)
    from public.session_deletions where profile_id = account and session_id = p_session_id);
end $$;
comment on function public.delete_own_session is
  'Confirms also a ride that never arrived: it was deleted on the phone before its upload.';

grant execute on function public.award_session_xp, public.delete_own_session to authenticated;
