-- As with outings: one clubmate who may not be called along keeps nobody else from the ride.

create function private.free_for_recording(p_account uuid, p_recipients jsonb) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  free uuid[];
begin
  if coalesce(jsonb_array_length(p_recipients), 0) not between 1 and 100
    or exists (select from jsonb_to_recordset(p_recipients) as _ (id uuid) where id is null or id = p_account)
  then
    raise exception 'invalid_recipients';
  elsif (select count(*) from private.rings
    where ringer = private.asker(p_account) and kind = 'group_invitation' and created_at > now() - interval '1 hour')
    + jsonb_array_length(p_recipients) > 300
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
