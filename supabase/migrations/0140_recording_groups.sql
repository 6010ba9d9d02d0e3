-- Riders who record together: they see where everybody is and hear it when one of them needs help.

create table private.recording_groups (
  id uuid primary key,
  event_id uuid unique references public.social_events on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
alter table private.recording_groups enable row level security;
comment on table private.recording_groups is
  'A group is open while it has members; the last one takes it along. An event has one at a time.';

create table private.recording_members (
  group_id uuid not null references private.recording_groups on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  joined_at timestamptz not null default clock_timestamp(),
  activity text not null default 'ready'
    check (activity in ('ready', 'recording', 'paused', 'finished')),
  last_seen_at timestamptz not null default now(),
  sharing boolean not null default false,
  lat double precision check (lat between -90 and 90),
  lng double precision check (lng between -180 and 180),
  measured_at timestamptz,
  primary key (group_id, profile_id),
  -- What a rider hides is gone, not only unseen.
  constraint recording_members_position_check check (
    num_nonnulls(lat, lng, measured_at) = 0 or sharing and num_nonnulls(lat, lng, measured_at) = 3)
);
alter table private.recording_members enable row level security;
create index on private.recording_members (profile_id);
comment on column private.recording_members.joined_at is 'Whoever has been there longest owns the group.';

create table private.recording_incidents (
  id uuid primary key,
  group_id uuid not null references private.recording_groups on delete cascade,
  author_id uuid not null references public.profiles on delete cascade,
  responders uuid[] not null default '{}',
  lat double precision check (lat between -90 and 90),
  lng double precision check (lng between -180 and 180),
  measured_at timestamptz,
  created_at timestamptz not null default clock_timestamp(),
  closed_at timestamptz
);
alter table private.recording_incidents enable row level security;
create index on private.recording_incidents (group_id);
create unique index recording_incidents_open on private.recording_incidents (author_id, group_id)
  where closed_at is null;
comment on table private.recording_incidents is
  'Calls for help. Closed ones stay: by them a phone learns that its next call is a new one.';

create table private.recording_invitations (
  group_id uuid not null references private.recording_groups on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  inviter_id uuid not null references public.profiles on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  created_at timestamptz not null default clock_timestamp(),
  expires_at timestamptz not null default now() + interval '24 hours',
  primary key (group_id, profile_id)
);
alter table private.recording_invitations enable row level security;
create index on private.recording_invitations (profile_id);
create index on private.recording_invitations (inviter_id, created_at);

create table private.recording_activations (
  profile_id uuid primary key references public.profiles on delete cascade,
  group_id uuid,
  revision integer not null default 0,
  last_command uuid
);
alter table private.recording_activations enable row level security;
comment on table private.recording_activations is
  'The group that a rider rides with, whatever phone says so. It may have closed since.';
comment on column private.recording_activations.last_command is
  'The command that made the row what it is: when its answer was lost, it comes again.';

-- Who sees what ---------------------------------------------------------------------------------

create function private.is_recording_member(p_group uuid, p_rider uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.recording_members where group_id = p_group and profile_id = p_rider)
$$;

create function private.may_join_recording(p_group uuid, p_rider uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select private.is_recording_member(p_group, p_rider) or exists (
    select from private.recording_groups
    where id = p_group and private.in_event_company(event_id, p_rider))
$$;
comment on function private.may_join_recording is
  'Whoever goes to an event may ride with its group, and see beforehand who is there, but not where.';

create function private.recording_snapshot(p_group uuid, p_viewer uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  is_member boolean := private.is_recording_member(p_group, p_viewer);
  answer jsonb;
begin
  if not is_member and not private.may_join_recording(p_group, p_viewer) then
    raise exception 'group_unavailable';
  end if;
  select jsonb_build_object(
    'id', g.id,
    'title', coalesce(e.title, 'Покатушка'),
    'eventId', g.event_id,
    'ownerId', members.ids[1],
    'members', members.list,
    'incidents', coalesce((
      select jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
        'id', i.id, 'authorId', i.author_id, 'responders', i.responders, 'closedAt', i.closed_at,
        'measuredAt', i.measured_at,
        'lat', case when is_member then i.lat end, 'lng', case when is_member then i.lng end))
        order by i.created_at, i.id)
      from private.recording_incidents i where i.group_id = g.id), '[]'),
    'invitations', coalesce((
      select jsonb_agg(jsonb_build_object(
        'id', p.id, 'name', p.name,
        'status', case when i.status = 'pending' and i.expires_at <= now() then 'expired' else i.status end)
        order by i.created_at, p.id)
      from private.recording_invitations i join public.profiles p on p.id = i.profile_id
      where i.group_id = g.id and is_member), '[]'))
    into answer
  from private.recording_groups g
  left join public.social_events e on e.id = g.event_id
  cross join lateral (
    select array_agg(p.id order by m.joined_at, p.id) as ids,
      jsonb_agg(jsonb_build_object(
        'id', p.id, 'name', p.name, 'activity', m.activity, 'lastSeenAt', m.last_seen_at,
        'sharing', m.sharing and not is_hidden, 'measuredAt', case when not is_hidden then m.measured_at end,
        'lat', case when is_member and not is_hidden then m.lat end,
        'lng', case when is_member and not is_hidden then m.lng end)
        order by m.joined_at, p.id) as list
    from private.recording_members m
    join public.profiles p on p.id = m.profile_id
    -- Who wants nothing to do with each other still hears a call for help.
    cross join lateral (select private.is_blocked(p_viewer, m.profile_id) as is_hidden) _
    where m.group_id = g.id
  ) members
  where g.id = p_group;
  return answer;
end $$;

create function private.recording_groups_of(p_rider uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select group_id from private.recording_members where profile_id = p_rider
  union
  select g.id from private.recording_groups g
  join (
    select event_id from public.social_participations where profile_id = p_rider and status = 'going'
    union all
    select id from public.social_events where author_id = p_rider
  ) company using (event_id)
$$;
comment on function private.recording_groups_of is 'All that may_join_recording allows.';

-- Coming and going ------------------------------------------------------------------------------

create function private.close_empty_recording() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Two who leave at the same moment would each count on the other.
  perform from private.recording_groups where id = old.group_id for update;
  delete from private.recording_groups g where id = old.group_id
    and not exists (select from private.recording_members where group_id = g.id);
  return null;
end $$;
create trigger close_empty_recording after delete on private.recording_members
  for each row execute function private.close_empty_recording();

create function private.join_recording(p_group uuid, p_rider uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- It can't close before the new member is there.
  perform from private.recording_groups where id = p_group for key share;
  if not found then
    raise exception 'group_unavailable';
  end if;
  insert into private.recording_members (group_id, profile_id) values (p_group, p_rider)
    on conflict do nothing;
end $$;

create function private.open_event_recording(p_account uuid, p_command uuid, p_event uuid) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  known uuid;
begin
  if p_event is not null and not private.in_event_company(p_event, p_account) then
    raise exception 'event_membership_required';
  end if;
  -- The command names the new group, so that a repeated one finds it.
  insert into private.recording_groups (id, event_id) values (p_command, p_event) on conflict do nothing;
  if found then
    perform private.join_recording(p_command, p_account);
    return p_command;
  end if;
  select id into known from private.recording_groups where event_id = p_event;
  return coalesce(known, p_command);
end $$;
comment on function private.open_event_recording is
  'The group of an event, a new one when there is none; without an event always a new one.';

create function private.leave_recording(p_account uuid, p_group uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from private.recording_incidents
    where group_id = p_group and author_id = p_account and closed_at is null)
  then
    raise exception 'open_sos';
  end if;
  update private.recording_activations
    set group_id = null, revision = revision + 1, last_command = null
    where profile_id = p_account and group_id = p_group;
  delete from private.recording_members where group_id = p_group and profile_id = p_account;
end $$;

create function private.close_recording(p_account uuid, p_group uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform from private.recording_groups where id = p_group for update;
  if not found then
    return;
  elsif p_account is distinct from (
    select profile_id from private.recording_members where group_id = p_group
    order by joined_at, profile_id limit 1)
  then
    raise exception 'owner_required';
  elsif exists (select from private.recording_incidents where group_id = p_group and closed_at is null) then
    raise exception 'open_sos';
  end if;
  delete from private.recording_groups where id = p_group;
end $$;

create function private.part_from_recording() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.recording_members m using private.recording_groups g
    where g.id = m.group_id and g.event_id = new.event_id and m.profile_id = new.profile_id
      and not exists (select from private.recording_incidents i
        where i.group_id = g.id and i.author_id = new.profile_id and i.closed_at is null);
  return null;
end $$;
comment on function private.part_from_recording is
  'Whoever leaves the company of an event, or is sent away, no longer follows it on the map. Nobody is left alone who needs help.';
create trigger part_from_recording after update on public.social_participations for each row
  when (old.status = 'going' and new.status = 'left') execute function private.part_from_recording();

create function private.close_silent_recordings() returns void
language sql security definer set search_path = '' as $$
  delete from private.recording_groups g where not exists (
    select from private.recording_members
    where group_id = g.id and last_seen_at > now() - interval '24 hours')
$$;
insert into private.upkeep_steps values ('close_silent_recordings');

-- Positions and calls for help ------------------------------------------------------------------

create function private.share_recording(p_account uuid, p_group uuid, p_enabled boolean) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- A late request of a phone must not show the rider to a group that was left for another.
  if p_enabled and exists (
    select from private.recording_activations where profile_id = p_account and group_id <> p_group)
  then
    raise exception 'group_conflict';
  end if;
  update private.recording_members set sharing = p_enabled,
      lat = case when p_enabled then lat end, lng = case when p_enabled then lng end,
      measured_at = case when p_enabled then measured_at end
    where group_id = p_group and profile_id = p_account;
end $$;

create function private.place_in_recording(p_account uuid, p_group uuid, p_position jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  -- A phone whose clock runs ahead would otherwise freeze its marker.
  measured timestamptz := least((p_position ->> 'measuredAt')::timestamptz, now());
begin
  update private.recording_members set
      lat = (p_position ->> 'lat')::double precision, lng = (p_position ->> 'lng')::double precision,
      measured_at = measured
    where group_id = p_group and profile_id = p_account and sharing
      and (measured_at is null or measured_at < measured);
  if not found and not exists (
    select from private.recording_members where group_id = p_group and profile_id = p_account and sharing)
  then
    raise exception 'sharing_off';
  end if;
end $$;
comment on function private.place_in_recording is
  'Answers may overtake each other: the newest position stays.';

insert into private.notification_kinds (kind, push_type, target_fields) values
  ('group_sos', 'group_sos', '{group_id}'),
  ('group_resolved', 'group_resolved', '{group_id}'),
  ('group_invitation', 'group_invitation', '{group_id}')
  on conflict do nothing;

create function private.tell_recording(p_account uuid, p_group uuid, p_kind text, p_body text) returns void
language sql security definer set search_path = '' as $$
  select private.notify(
    m.profile_id, p_kind, p_account, jsonb_build_object('group_id', p_group), author.name, p_body)
  from private.recording_members m join public.profiles author on author.id = p_account
  where m.group_id = p_group
$$;

create function private.call_for_help(p_account uuid, p_group uuid, p_call jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  place private.recording_incidents;
begin
  place.lat := (p_call ->> 'lat')::double precision;
  place.lng := (p_call ->> 'lng')::double precision;
  place.measured_at := least((p_call ->> 'measuredAt')::timestamptz, now());
  insert into private.recording_incidents (id, group_id, author_id, lat, lng, measured_at)
    values ((p_call ->> 'commandId')::uuid, p_group, p_account, place.lat, place.lng, place.measured_at)
    on conflict do nothing;
  if found then
    perform private.tell_recording(p_account, p_group, 'group_sos', 'Нужна помощь на заезде');
    return;
  end if;
  -- The rider tries again and was told that the others get the place of this try.
  update private.recording_incidents set lat = coalesce(place.lat, lat), lng = coalesce(place.lng, lng),
      measured_at = coalesce(place.measured_at, measured_at)
    where group_id = p_group and author_id = p_account and closed_at is null;
  if not found then
    raise exception 'sos_closed';
  end if;
end $$;

create function private.end_call_for_help(p_account uuid, p_group uuid, p_incident uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update private.recording_incidents set closed_at = now()
    where id = p_incident and group_id = p_group and author_id = p_account and closed_at is null;
  if found then
    update public.social_notifications set read_at = now()
      where recipient_id in (select profile_id from private.recording_members where group_id = p_group)
        and kind = 'group_sos' and actor_id = p_account and read_at is null;
    perform private.tell_recording(p_account, p_group, 'group_resolved', 'Помощь больше не нужна');
  elsif not exists (select from private.recording_incidents where id = p_incident and author_id = p_account) then
    raise exception 'sos_of_another_rider';
  end if;
end $$;

create function private.answer_call_for_help(
  p_account uuid, p_group uuid, p_incident uuid, p_comes boolean
) returns void language sql security definer set search_path = '' as $$
  update private.recording_incidents
    set responders = array_remove(responders, p_account) || case when p_comes then array[p_account] else '{}' end
    where id = p_incident and group_id = p_group and author_id <> p_account and closed_at is null
$$;

-- What the app calls ----------------------------------------------------------------------------

create function public.recording_group(p_action text, p_payload jsonb, p_expected_owner uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  target uuid := (p_payload ->> 'groupId')::uuid;
begin
  if p_action in ('sharing', 'position', 'sos', 'resolve') and not private.is_recording_member(target, account)
    or p_action = 'help' and not private.may_join_recording(target, account)
  then
    raise exception 'group_unavailable';
  end if;
  case p_action
    when 'list' then
      return coalesce((
        select jsonb_agg(private.recording_snapshot(id, account))
        from private.recording_groups_of(account) id), '[]');
    when 'snapshot' then null;
    when 'create' then
      target := private.open_event_recording(
        account, (p_payload ->> 'commandId')::uuid, (p_payload ->> 'eventId')::uuid);
    when 'sharing' then
      perform private.share_recording(account, target, (p_payload -> 'enabled')::boolean);
    when 'position' then
      perform private.place_in_recording(account, target, p_payload);
      return null;
    when 'leave' then
      perform private.leave_recording(account, target);
      return null;
    when 'close' then
      perform private.close_recording(account, target);
      return null;
    when 'sos' then perform private.call_for_help(account, target, p_payload);
    when 'resolve' then
      perform private.end_call_for_help(account, target, (p_payload ->> 'incidentId')::uuid);
    when 'help' then
      perform private.answer_call_for_help(
        account, target, (p_payload ->> 'incidentId')::uuid, (p_payload -> 'enabled')::boolean);
    else raise exception 'invalid_action';
  end case;
  return private.recording_snapshot(target, account);
end $$;
comment on function public.recording_group is
  'Carries out an action and answers the group as it is then. Repeated, it changes nothing more.';

create function public.recording_group_presence(p_group_id uuid, p_activity text, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  update private.recording_members set last_seen_at = now(), activity = p_activity
    where group_id = p_group_id and profile_id = account;
  return private.recording_snapshot(p_group_id, account);
end $$;
comment on function public.recording_group_presence is
  'Every member calls it every five seconds: keep it cheap.';

create function public.recording_activate_group(p_action text, p_payload jsonb, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  target uuid := (p_payload ->> 'groupId')::uuid;
  command uuid := (p_payload ->> 'commandId')::uuid;
  active private.recording_activations;
begin
  if p_action = 'activate' then
    insert into private.recording_activations (profile_id) values (account) on conflict do nothing;
    select * into active from private.recording_activations where profile_id = account for update;
    -- Any refusal but these three would leave the phone trying this command for ever.
    if not private.may_join_recording(target, account) then
      raise exception 'group_unavailable';
    elsif active.last_command is distinct from command then
      if active.group_id is distinct from (p_payload ->> 'expectedPreviousGroupId')::uuid
        or active.revision is distinct from (p_payload ->> 'expectedRevision')::integer
      then
        raise exception 'group_conflict';
      elsif exists (select from private.recording_incidents
        where author_id = account and group_id <> target and closed_at is null)
      then
        raise exception 'open_sos';
      end if;
      update private.recording_members set sharing = false, lat = null, lng = null, measured_at = null
        where profile_id = account and group_id <> target and sharing;
      update private.recording_activations
        set group_id = target, revision = revision + 1, last_command = command
        where profile_id = account;
    end if;
    perform private.join_recording(target, account);
  elsif p_action is distinct from 'state' then
    raise exception 'invalid_action';
  end if;
  select * into active from private.recording_activations where profile_id = account;
  return jsonb_build_object('groupId', active.group_id, 'revision', coalesce(active.revision, 0));
end $$;
comment on function public.recording_activate_group is
  'A rider rides with one group at a time: "activate" joins it and hides the rider from all others.';

grant execute on function public.recording_group, public.recording_group_presence,
  public.recording_activate_group to authenticated;
