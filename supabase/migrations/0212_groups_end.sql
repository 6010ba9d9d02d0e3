-- Whoever is out of a group on the map is out: nothing that once led in leads in again, and an old position is
-- shown to nobody.

alter table private.recording_members add column is_leaving boolean not null default false;
comment on column private.recording_members.is_leaving is
  'Has left the event or was sent away, and stays until the own call for help has ended.';

create function private.end_recording_invitations(p_group uuid, p_rider uuid) returns void
language sql security definer set search_path = '' as $$
  delete from private.recording_invitations
    where group_id = p_group and (profile_id = p_rider or inviter_id = p_rider and status = 'pending')
$$;
comment on function private.end_recording_invitations is
  'Those of a rider who is out, and those that the rider has sent: others can invite the same people anew.';

create function private.end_recording_membership() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.end_recording_invitations(old.group_id, old.profile_id);
  return null;
end $$;
create trigger end_membership after delete on private.recording_members
  for each row execute function private.end_recording_membership();
delete from private.recording_invitations i
  where status = 'accepted' and not private.is_recording_member(group_id, profile_id)
    or status = 'pending' and not private.is_recording_member(group_id, inviter_id);

create or replace function private.part_from_recording() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  riding constant uuid := (select id from private.recording_groups where event_id = new.event_id);
begin
  perform private.end_recording_invitations(riding, new.profile_id);
  -- Nobody is left alone who needs help, or calls for it at this moment.
  perform from private.recording_members where group_id = riding and profile_id = new.profile_id for update;
  update private.recording_members m set is_leaving = true
    where group_id = riding and profile_id = new.profile_id and exists (
      select from private.recording_incidents i
      where i.group_id = riding and i.author_id = new.profile_id and i.closed_at is null);
  if not found then
    delete from private.recording_members where group_id = riding and profile_id = new.profile_id;
  end if;
  return null;
end $$;

create function private.let_go_of_recording(p_group uuid, p_rider uuid) returns void
language sql security definer set search_path = '' as $$
  delete from private.recording_members m using private.recording_groups g
    where g.id = p_group and m.group_id = p_group and m.profile_id = p_rider and m.is_leaving
      and not private.in_event_company(g.event_id, p_rider)
      and not exists (select from private.recording_invitations where group_id = p_group and profile_id = p_rider)
$$;
comment on function private.let_go_of_recording is
  'After the end of a call for help. Who was taken back meanwhile stays.';

create or replace function private.join_recording(p_group uuid, p_rider uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  event constant uuid := (select event_id from private.recording_groups where id = p_group);
begin
  -- Whoever is sent away at this moment is out by the time that the rights are asked for.
  perform from public.social_participations where event_id = event and profile_id = p_rider for share;
  perform from private.recording_invitations where group_id = p_group and profile_id = p_rider for update;
  -- It can't close before the new member is there.
  perform from private.recording_groups where id = p_group for key share;
  if not found or event is not null and not private.may_join_recording(p_group, p_rider)
    and (private.valid_recording_invitation(p_group, p_rider)).group_id is null
  then
    raise exception 'group_unavailable';
  end if;
  insert into private.recording_members (group_id, profile_id) values (p_group, p_rider)
    on conflict do nothing;
end $$;

create or replace function private.invite_to_recording(p_account uuid, p_action text, p_input jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  target uuid := (p_input ->> 'groupId')::uuid;
  invited uuid;
begin
  perform private.assert_may_gather(p_account);
  if not private.is_new_command(p_account, (p_input ->> 'commandId')::uuid,
    jsonb_build_array(p_action, target, p_input -> 'recipients'))
  then
    return;
  end if;
  perform private.assert_recording_recipients(p_account, p_input -> 'recipients');
  if p_action = 'create' then
    insert into private.recording_groups (id) values (target) on conflict do nothing;
    if found then
      perform private.join_recording(target, p_account);
    end if;
  end if;
  if not exists (
    select from private.recording_members where group_id = target and profile_id = p_account and not is_leaving)
  then
    raise exception 'group_unavailable';
  end if;
  for invited in
    insert into private.recording_invitations (group_id, profile_id, inviter_id)
      select target, id, p_account from jsonb_to_recordset(p_input -> 'recipients') as _ (id uuid)
      where not private.is_recording_member(target, id)
      order by id on conflict do nothing
      returning profile_id
  loop
    perform private.notify(invited, 'group_invitation', p_account, jsonb_build_object('group_id', target),
      name, 'Зовёт кататься вместе') from public.profiles where id = p_account;
  end loop;
end $$;

-- Calls for help ----------------------------------------------------------------------------------

create or replace function private.call_for_help(p_account uuid, p_group uuid, p_call jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  place private.recording_incidents;
begin
  -- Whoever is sent away at this moment either calls from outside, or stays for the call.
  perform from private.recording_members where group_id = p_group and profile_id = p_account for update;
  if not found then
    raise exception 'group_unavailable';
  end if;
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

create or replace function private.end_call_for_help(p_account uuid, p_group uuid, p_incident uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  riding constant jsonb := jsonb_build_object('group_id', p_group);
  called_at timestamptz;
begin
  update private.recording_incidents set closed_at = now()
    where id = p_incident and group_id = p_group and author_id = p_account and closed_at is null
    returning created_at into called_at;
  if found then
    perform private.tell_recording(p_account, p_group, 'group_resolved', 'Помощь больше не нужна');
    -- Who has left the group since then was worried, too.
    perform private.notify(recipient_id, 'group_resolved', p_account, riding, title, 'Помощь больше не нужна')
      from public.social_notifications
      where kind = 'group_sos' and actor_id = p_account and target = riding and created_at > called_at
        and not private.is_recording_member(p_group, recipient_id);
    update public.social_notifications set read_at = now()
      where kind = 'group_sos' and actor_id = p_account and target = riding and read_at is null;
  elsif not exists (select from private.recording_incidents where id = p_incident and author_id = p_account) then
    raise exception 'sos_of_another_rider';
  end if;
end $$;

create or replace function public.recording_group(p_action text, p_payload jsonb, p_expected_owner uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  target uuid := (p_payload ->> 'groupId')::uuid;
  answer jsonb;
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
  answer := private.recording_snapshot(target, account);
  if p_action = 'resolve' then
    -- Not before there is an answer: a refusal would take the end of the call back.
    perform private.let_go_of_recording(target, account);
  end if;
  return answer;
end $$;

-- Positions ---------------------------------------------------------------------------------------

create function private.is_old_position(p_member private.recording_members) returns boolean
language sql stable set search_path = '' as $$
  select coalesce(p_member.measured_at < now() - interval '24 hours', false)
$$;

create or replace function private.close_silent_recordings() returns void
language sql security definer set search_path = '' as $$
  delete from private.recording_groups g where not exists (
    select from private.recording_members
    where group_id = g.id and last_seen_at > now() - interval '24 hours');
  update private.recording_members m set sharing = false, lat = null, lng = null, measured_at = null
    where private.is_old_position(m);
$$;

create or replace function private.recording_snapshot(p_group uuid, p_viewer uuid) returns jsonb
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
        -- Once help isn't needed any more, nobody needs to know where it was.
        'lat', case when is_member and i.closed_at is null then i.lat end,
        'lng', case when is_member and i.closed_at is null then i.lng end))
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
    cross join lateral (
      select private.is_blocked(p_viewer, m.profile_id) or private.is_old_position(m) as is_hidden) _
    where m.group_id = g.id
  ) members
  where g.id = p_group;
  return answer;
end $$;
