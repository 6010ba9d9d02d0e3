-- Who may not come keeps nobody else from being invited, neither to an outing nor along on a ride.

create function private.removed_riders(p_event uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select profile_id from private.event_removals join public.social_participations using (event_id, profile_id)
  where event_id = p_event
$$;
comment on function private.removed_riders is
  'Whom the author knows to be sent away. An account that is kept out for its phone alone has never gone.';

create function private.invitation_refusal(
  p_event public.social_events, p_inviter uuid, p_rider uuid, p_club uuid, p_is_proposed boolean default false
) returns text language plpgsql stable security definer set search_path = '' as $$
declare
  is_author constant boolean := p_event.author_id = p_inviter;
  answer constant text := (
    select status from public.social_event_invitations where event_id = p_event.id and profile_id = p_rider);
  is_known constant boolean := p_is_proposed or private.are_friends(p_inviter, p_rider)
    -- An author may have sent away the wrong one. Whoever declines then is left alone.
    or is_author and answer is distinct from 'declined' and p_rider in (select private.removed_riders(p_event.id));
begin
  if p_event.audience = 'friends' and not private.are_friends(p_event.author_id, p_rider) then
    return 'friends_only';
  elsif not is_known and p_club is null then
    return 'invite_contacts_only';
  elsif not is_known and (private.club_role(p_club, p_inviter) is null or private.club_role(p_club, p_rider) is null) then
    return 'club_members_changed';
  end if;
  -- One answer for all of this: nobody learns who has blocked whom.
  return case when private.is_blocked(p_inviter, p_rider) or private.is_blocked(p_event.author_id, p_rider)
    or not is_author and (answer = 'revoked' or exists (
      select from private.event_removals where event_id = p_event.id and profile_id = p_rider))
    then 'rider_unavailable' end;
end $$;
comment on function private.invitation_refusal is
  'Why this inviter can''t invite a rider to the event; null if nothing speaks against it. Says nothing of who is there already.';

create or replace function private.invite_to_event(
  p_event public.social_events, p_inviter uuid, p_people jsonb, p_stranger uuid default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  inviter text := (select name from public.profiles where id = p_inviter);
  person record;
  is_somebody_free boolean := false;
begin
  -- In one order for all, so that two requests never wait for each other.
  for person in
    select distinct on (id) id,
      private.invitation_refusal(p_event, p_inviter, id, club_id, id is not distinct from p_stranger) as refusal
    from private.people_of(p_people) order by id
  loop
    continue when person.refusal is not null;
    is_somebody_free := true;
    continue when private.in_event_company(p_event.id, person.id);
    insert into public.social_event_invitations as i (event_id, profile_id)
      values (p_event.id, person.id)
      on conflict (event_id, profile_id) do update set status = 'pending', created_at = now()
        where i.status <> 'pending';
    if found then
      perform private.notify(
        person.id, 'invitation', p_inviter, jsonb_build_object('event_id', p_event.id), p_event.title,
        inviter || ' приглашает: ' || private.event_when(p_event));
    end if;
  end loop;
  if person.refusal is not null and not is_somebody_free then
    raise exception '%', person.refusal;
  end if;
  insert into private.event_clubs (event_id, club_id)
    select distinct p_event.id, club_id from private.people_of(p_people)
    where club_id is not null and private.club_role(club_id, p_inviter) is not null
    on conflict do nothing;
end $$;
comment on function private.invite_to_event is
  'Friends, members of own clubs, and one rider whom the inviter doesn''t know yet. Leaves out who can''t be invited, and refuses when that are all.';
drop function private.assert_invitable;

create or replace function public.club_invite_event(
  p_command uuid, p_event uuid, p_people jsonb, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  perform private.assert_may_gather(account);
  select * into event from public.social_events where id = p_event for share;
  if private.is_new_command(account, p_command, jsonb_build_array(p_event, p_people)) then
    if event.id is null or not private.may_bring_others(event, account) then
      raise exception 'forbidden';
    elsif event.status = 'cancelled' or event.closes_at <= now() then
      raise exception 'event_closed';
    end if;
    perform private.invite_to_event(event, account, p_people);
  end if;
  return jsonb_build_object('ok', true, 'left_out', array(
    select id from private.people_of(p_people)
    where private.invitation_refusal(event, account, id, club_id) is not null));
end $$;

create or replace function private.publish_event(p_account uuid, p_id uuid, p_input jsonb, p_people jsonb)
returns public.social_events language plpgsql security definer set search_path = '' as $$
declare
  published public.social_events;
  -- An outing can be proposed to a rider whom one would like to know.
  stranger constant uuid := (
    select min(id::text) from private.people_of(p_people)
    where club_id is null and p_input ->> 'audience' <> 'friends' and not private.are_friends(p_account, id)
    having count(distinct id) = 1);
  -- This one is among them, and so are those that are cancelled or deleted by now.
  of_today constant bigint := private.count_today(p_account, 'publish');
begin
  perform private.assert_may_gather(p_account);
  if (p_input ->> 'starts_at')::timestamptz <= now() then
    raise exception 'event_closed';
  elsif exists (select from public.social_events where id = p_id) then
    raise exception 'revision_conflict';
  elsif p_input ->> 'audience' = 'invite' and not exists (select from private.people_of(p_people)) then
    raise exception 'invitees_required';
  elsif of_today > 50 or private.has_enough_ahead(p_account) then
    raise exception 'event_limit';
  end if;
  if stranger is not null then
    perform private.count_asking(p_account, 'event ' || stranger);
  end if;
  published := private.write_event(p_id, p_account, 1, p_input);
  perform private.invite_to_event(published, p_account, p_people, stranger);
  -- Whoever publishes one after another doesn't ring at everybody's door each time.
  if published.audience = 'everyone' and published.kind = 'ride' and of_today <= 5 then
    perform private.announce_event(published);
  end if;
  return published;
end $$;

create or replace function private.save_event(
  p_account uuid, p_id uuid, p_input jsonb, p_expected_revision integer, p_people jsonb
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  saved jsonb;
begin
  if not private.is_repeated_save(p_account, p_id, coalesce(p_expected_revision, 0) + 1, p_input) then
    if p_expected_revision is null then
      perform private.publish_event(p_account, p_id, p_input, p_people);
    else
      perform private.edit_event(p_account, p_id, p_input, p_expected_revision);
    end if;
  end if;
  select to_jsonb(e) into saved from public.social_events e where id = p_id;
  if p_expected_revision is not null then
    return saved;
  end if;
  return saved || jsonb_build_object('left_out', array(
    select id from private.people_of(p_people)
    where id <> p_account and id not in (select profile_id from public.social_event_invitations where event_id = p_id)));
end $$;

create or replace function public.social_save_event_v2(
  p_id uuid, p_input jsonb, p_expected_revision integer
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
  people jsonb;
begin
  select coalesce(jsonb_agg(jsonb_build_object('id', id)), '[]') into people
    from jsonb_array_elements_text(coalesce(p_input -> 'invitees', '[]')) id;
  return private.save_event(account, p_id, p_input, p_expected_revision, people);
end $$;

create or replace function public.social_invite_person(
  p_event_id uuid, p_peer uuid, p_revoke boolean, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  select * into event from public.social_events where id = p_event_id for share;
  if event.author_id is distinct from account or event.management_kind = 'guide' then
    raise exception 'forbidden';
  elsif not p_revoke then
    perform private.assert_may_gather(account);
    if event.status = 'cancelled' or event.closes_at <= now() then
      raise exception 'event_closed';
    end if;
    perform private.invite_to_event(event, account, jsonb_build_array(jsonb_build_object('id', p_peer)));
  else
    update public.social_event_invitations set status = 'revoked'
      where event_id = p_event_id and profile_id = p_peer and status in ('pending', 'accepted');
    delete from public.social_notifications
      where recipient_id = p_peer and kind = 'invitation' and target = jsonb_build_object('event_id', p_event_id);
  end if;
  return '{"ok": true}';
end $$;

create or replace function public.social_remove_participant(p_event_id uuid, p_peer uuid, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  select * into event from public.social_events where id = p_event_id for no key update;
  if event.author_id is distinct from account or event.management_kind = 'guide' or p_peer = account then
    raise exception 'forbidden';
  end if;
  -- Who has left before isn't sent away, and so can't be asked back.
  insert into private.event_removals (event_id, profile_id)
    select event_id, profile_id from public.social_participations
    where event_id = p_event_id and profile_id = p_peer and status = 'going'
    on conflict do nothing;
  perform private.leave_event(p_peer, p_event_id);
  -- Who has declined isn't asked again by way of this.
  delete from public.social_event_invitations
    where event_id = p_event_id and profile_id = p_peer and status <> 'declined';
  return '{"ok": true}';
end $$;

create function public.social_removed_riders(p_event_id uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select private.removed_riders(id) from public.social_events
  where id = p_event_id and author_id = private.account()
$$;
grant execute on function public.social_removed_riders to authenticated;
comment on function public.social_removed_riders is 'Whom the caller has sent away from an own event, and may invite again.';

-- Groups on the map -------------------------------------------------------------------------------

-- An invitation of theirs stands for the group, which rides on. Who leaves the whole company takes it along.
create or replace function private.end_recording_membership() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.recording_invitations where group_id = old.group_id and profile_id = old.profile_id;
  return null;
end $$;

-- Who has come back to the company, or was called along again, is a companion like before.
create function private.stays_for_help_only(p_member private.recording_members) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_member.is_leaving
    and not exists (
      select from private.recording_groups
      where id = p_member.group_id and private.in_event_company(event_id, p_member.profile_id))
    and not exists (
      select from private.recording_invitations
      where group_id = p_member.group_id and profile_id = p_member.profile_id)
$$;

create or replace function private.let_go_of_recording(p_group uuid, p_rider uuid) returns void
language sql security definer set search_path = '' as $$
  delete from private.recording_members m
    where group_id = p_group and profile_id = p_rider and private.stays_for_help_only(m)
$$;

create function private.free_for_recording(p_account uuid, p_recipients jsonb) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  free uuid[];
begin
  if coalesce(jsonb_array_length(p_recipients), 0) not between 1 and 100
    or exists (select from jsonb_to_recordset(p_recipients) as _ (id uuid) where id is null or id = p_account)
  then
    raise exception 'invalid_recipients';
  elsif jsonb_array_length(p_recipients) + greatest(
    -- Rings remember what went with its group, invitations also those that nobody heard.
    (select count(*) from private.rings
      where ringer = private.asker(p_account) and kind = 'group_invitation' and created_at > now() - interval '1 hour'),
    (select count(*) from private.recording_invitations
      where inviter_id = p_account and created_at > now() - interval '1 hour')) > 300
  then
    raise exception 'rate_limited';
  end if;
  free := array(
    select id from jsonb_to_recordset(p_recipients) as _ (id uuid, source text, "clubId" uuid)
    where not private.is_blocked(p_account, id) and case source
      when 'friend' then private.are_friends(p_account, id)
      when 'club' then private.club_role("clubId", p_account) is not null and private.club_role("clubId", id) is not null
      else false end);
  if free = '{}' then
    raise exception 'recipient_unavailable';
  end if;
  return free;
end $$;
comment on function private.free_for_recording is 'Whom of these the rider can call along.';

create or replace function private.invite_to_recording(p_account uuid, p_action text, p_input jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  target uuid := (p_input ->> 'groupId')::uuid;
  invited uuid;
  free uuid[];
begin
  perform private.assert_may_gather(p_account);
  if not private.is_new_command(p_account, (p_input ->> 'commandId')::uuid,
    jsonb_build_array(p_action, target, p_input -> 'recipients'))
  then
    return;
  end if;
  free := private.free_for_recording(p_account, p_input -> 'recipients');
  if p_action = 'create' then
    insert into private.recording_groups (id) values (target) on conflict do nothing;
    if found then
      perform private.join_recording(target, p_account);
    end if;
  end if;
  if not exists (
    select from private.recording_members m
    where group_id = target and profile_id = p_account and not private.stays_for_help_only(m))
  then
    raise exception 'group_unavailable';
  end if;
  for invited in
    insert into private.recording_invitations (group_id, profile_id, inviter_id)
      select target, id, p_account from unnest(free) id
      where not private.is_recording_member(target, id)
      order by id on conflict do nothing
      returning profile_id
  loop
    perform private.notify(invited, 'group_invitation', p_account, jsonb_build_object('group_id', target),
      name, 'Зовёт кататься вместе') from public.profiles where id = p_account;
  end loop;
end $$;
drop function private.assert_recording_recipients;
