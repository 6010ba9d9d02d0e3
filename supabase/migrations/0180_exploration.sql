-- The land that riders have explored. Phones show what they have computed themselves; the server comes
-- to the same with the same code: a job beside the database reads rides and writes what they open.

create table private.exploration_catalog (
  only_one boolean primary key default true check (only_one),
  version text not null,
  content json not null
);
alter table private.exploration_catalog enable row level security;
comment on table private.exploration_catalog is 'The places in which progress is measured.';

create table private.exploration_accounts (
  profile_id uuid primary key references public.profiles on delete cascade,
  revision bigint not null default 1,
  confirmed_revision bigint not null default 0,
  health_consent boolean not null default false,
  snapshot json,
  again_at timestamptz,
  error text check (char_length(error) < 2000)
);
alter table private.exploration_accounts enable row level security;
comment on table private.exploration_accounts is
  'Riders whose phones have asked for their explored land. Nothing is computed for others.';
comment on column private.exploration_accounts.revision is
  'Grows with every change of the activities, so that a phone notices one while it reads them.';
comment on column private.exploration_accounts.again_at is
  'When to try again what failed, or a ride that ends in the future by its phone''s clock.';

create table private.exploration_activities (
  profile_id uuid references public.profiles on delete cascade,
  id text collate "C" check (char_length(id) < 200),
  revision bigint,
  deleted boolean not null default false,
  deleted_reason text check (deleted_reason in ('source', 'consent')),
  activity json check (octet_length(activity::text) <= 12000000),
  derived json,
  updated_at timestamptz not null default now(),
  primary key (profile_id, id)
);
alter table private.exploration_activities enable row level security;
comment on column private.exploration_activities.revision is
  'That of the account when it changed last; null until phones may see it.';
comment on column private.exploration_activities.derived is
  'What the job has made of a ride. All of an account''s appear at once, together with the snapshot.';

-- What riders' phones ask ------------------------------------------------------------------------

create function private.exploration_account() returns private.exploration_accounts
language plpgsql security definer set search_path = '' as $$
declare
  account private.exploration_accounts;
begin
  insert into private.exploration_accounts (profile_id) values (private.account())
    on conflict do nothing;
  if found then
    notify exploration_due;
  end if;
  select * into account from private.exploration_accounts where profile_id = private.account();
  return account;
end $$;

create function private.change_exploration(p_account uuid) returns bigint
language plpgsql security definer set search_path = '' as $$
declare
  changed bigint;
begin
  update private.exploration_accounts set revision = revision + 1, again_at = null
    where profile_id = p_account
    returning revision into changed;
  notify exploration_due;
  return changed;
end $$;
comment on function private.change_exploration is
  'Counts a change of the activities, so that the job looks at them. Null for riders who never asked.';

create function public.exploration_get_state() returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account private.exploration_accounts := private.exploration_account();
begin
  return jsonb_build_object(
    'revision', account.revision, 'confirmedRevision', account.confirmed_revision,
    'healthConsent', account.health_consent, 'snapshot', account.snapshot,
    'progress', (select count(*) from private.exploration_activities a
      where a.profile_id = account.profile_id and not a.deleted),
    'error', account.error);
end $$;

create function public.exploration_get_catalog() returns json
language sql stable security definer set search_path = '' as $$
  select content from private.exploration_catalog
$$;

create function public.exploration_list_activities(after_id text, page_size integer) returns json
language sql stable security definer set search_path = '' as $$
  select coalesce(json_agg(json_build_object(
      'id', id, 'deleted', deleted, 'revision', revision, 'activity', activity,
      'updatedAt', updated_at, 'deletedReason', deleted_reason) order by id), '[]')
  from (
    select * from private.exploration_activities
    where profile_id = private.account() and revision is not null and id > after_id collate "C"
    order by id limit least(greatest(page_size, 1), 100)
  ) page
$$;

create function public.exploration_put_health(
  activity_id text, expected_revision bigint, payload json, restore boolean
) returns bigint language plpgsql security definer set search_path = '' as $$
declare
  account private.exploration_accounts := private.exploration_account();
  held private.exploration_activities;
  changed bigint;
begin
  perform from private.exploration_accounts where profile_id = account.profile_id for update;
  select * into held from private.exploration_activities
    where profile_id = account.profile_id and id = activity_id;
  if activity_id !~ '^apple_health:.' or payload ->> 'id' <> activity_id
      or payload ->> 'source' <> 'apple_health' then
    raise exception 'exploration_invalid_data';
  elsif coalesce(held.revision, 0) <> expected_revision then
    raise exception 'exploration_revision_conflict';
  elsif payload is not null and not account.health_consent then
    raise exception 'exploration_consent_required';
  elsif payload is not null and held.deleted and not restore then
    raise exception 'exploration_activity_deleted';
  end if;
  changed := private.change_exploration(account.profile_id);
  insert into private.exploration_activities as a
      (profile_id, id, revision, deleted, deleted_reason, activity)
    values (account.profile_id, activity_id, changed, payload is null,
      case when payload is null then 'source' end, payload)
    on conflict (profile_id, id) do update set
      revision = excluded.revision, deleted = excluded.deleted, updated_at = now(),
      deleted_reason = excluded.deleted_reason, activity = excluded.activity;
  return changed;
end $$;

create function public.exploration_set_health_consent(enabled boolean) returns void
language plpgsql security definer set search_path = '' as $$
declare
  account private.exploration_accounts := private.exploration_account();
  changed bigint;
begin
  if account.health_consent = enabled then
    return;
  end if;
  changed := private.change_exploration(account.profile_id);
  update private.exploration_accounts set health_consent = enabled
    where profile_id = account.profile_id;
  update private.exploration_activities
    set deleted = true, deleted_reason = 'consent', activity = null, revision = changed,
      updated_at = now()
    where profile_id = account.profile_id and id like 'apple_health:%' and not deleted
      and not enabled;
end $$;

grant execute on function public.exploration_get_state, public.exploration_get_catalog,
  public.exploration_list_activities, public.exploration_put_health,
  public.exploration_set_health_consent to authenticated;

-- Rides that come and go -------------------------------------------------------------------------

create function private.ride_explores() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.status = 'completed' and new.sync_state = 'upload_complete' then
    perform private.change_exploration(new.profile_id);
  end if;
  return null;
end $$;
create trigger ride_explores after insert or update of status, sync_state on public.sessions
  for each row execute function private.ride_explores();

create function private.deleted_ride_explores() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  changed bigint := private.change_exploration(old.profile_id);
begin
  update private.exploration_activities
    set deleted = true, deleted_reason = 'source', activity = null, derived = null,
      revision = changed, updated_at = now()
    where profile_id = old.profile_id and id = 'velq:' || old.id;
  return null;
end $$;
create trigger deleted_ride_explores after delete on public.sessions
  for each row execute function private.deleted_ride_explores();

-- What the job asks ------------------------------------------------------------------------------

create function public.exploration_publish_catalog(p_catalog text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.exploration_catalog as c (version, content)
    values (p_catalog::json ->> 'version', p_catalog::json)
    on conflict (only_one) do update set version = excluded.version, content = excluded.content
      where c.version <> excluded.version;
  if found then
    perform private.change_exploration(profile_id) from private.exploration_accounts;
  end if;
end $$;

create function public.exploration_next_account() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', profile_id, 'revision', revision, 'healthConsent', health_consent, 'snapshot', snapshot)
  from private.exploration_accounts
  where again_at <= now() or (again_at is null and revision <> confirmed_revision)
  order by revision limit 1
$$;
comment on function public.exploration_next_account is 'A rider whose explored land is out of date.';

create function public.exploration_missing_rides(p_account uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object(
      'id', s.id, 'startedAt', s.started_at, 'endedAt', s.finished_at) order by s.started_at), '[]')
  from public.sessions s
  left join private.exploration_activities a
    on a.profile_id = s.profile_id and a.id = 'velq:' || s.id
  where s.profile_id = p_account and s.status = 'completed' and s.sync_state = 'upload_complete'
    and s.finished_at is not null and not coalesce(a.deleted, false)
    and coalesce(a.derived, a.activity) ->> 'catalogVersion' is distinct from
      (select version from private.exploration_catalog)
$$;
comment on function public.exploration_missing_rides is
  'Finished rides that the job hasn''t looked at, or only with other places.';

create function public.exploration_ride_track(p_ride uuid) returns json
language sql stable security definer set search_path = '' as $$
  select coalesce(json_agg(json_build_array(
      extract(epoch from recorded_at) * 1000, lat, lng, speed_kmh, accuracy, segment_start::int)
      order by recorded_at), '[]')
  from public.track_points where session_id = p_ride
$$;

create function public.exploration_keep_activity(p_account uuid, p_activity json) returns void
language sql security definer set search_path = '' as $$
  -- The ride may have been deleted meanwhile.
  insert into private.exploration_activities as a (profile_id, id, derived)
    select profile_id, p_activity ->> 'id', p_activity from public.sessions
    where profile_id = p_account and 'velq:' || id = p_activity ->> 'id'
    on conflict (profile_id, id) do update set derived = excluded.derived where not a.deleted
$$;

create function public.exploration_account_activities(p_account uuid, p_after text) returns json
language sql stable security definer set search_path = '' as $$
  select coalesce(json_agg(coalesce(derived, activity) order by id), '[]')
  from (
    select id, activity, derived from private.exploration_activities
    where profile_id = p_account and not deleted and id > p_after collate "C"
    order by id limit 25
  ) page
$$;

create function public.exploration_confirm(
  p_account uuid, p_revision bigint, p_snapshot json, p_again_at timestamptz
) returns boolean language plpgsql security definer set search_path = '' as $$
declare
  confirmed bigint;
  -- Without any, a phone that is just reading the activities needn't begin anew.
  news constant int := exists (select from private.exploration_activities
    where profile_id = p_account and derived is not null)::int;
begin
  update private.exploration_accounts
    set revision = revision + news, confirmed_revision = revision + news, snapshot = p_snapshot,
      again_at = p_again_at, error = null
    where profile_id = p_account and revision = p_revision
    returning revision into confirmed;
  update private.exploration_activities
    set activity = derived, derived = null, revision = confirmed, updated_at = now()
    where profile_id = p_account and derived is not null and confirmed is not null;
  return confirmed is not null;
end $$;
comment on function public.exploration_confirm is
  'Shows phones what the job has computed, unless the activities have changed meanwhile.';

create function public.exploration_postpone(p_account uuid, p_error text) returns void
language sql security definer set search_path = '' as $$
  update private.exploration_accounts
    set again_at = now() + interval '1 hour', error = p_error
    where profile_id = p_account
$$;

grant execute on function public.exploration_publish_catalog, public.exploration_next_account,
  public.exploration_missing_rides, public.exploration_ride_track,
  public.exploration_keep_activity, public.exploration_account_activities,
  public.exploration_confirm, public.exploration_postpone to service_role;
