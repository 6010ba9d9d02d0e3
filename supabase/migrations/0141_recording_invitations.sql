-- Friends and members of own clubs are asked to ride along.

create function private.valid_recording_invitation(p_group uuid, p_rider uuid)
returns private.recording_invitations language sql stable security definer set search_path = '' as $$
  select i from private.recording_invitations i
  where group_id = p_group and profile_id = p_rider and not private.is_blocked(inviter_id, p_rider)
    and (status = 'accepted' or expires_at > now())
$$;

create function private.recording_invitation_card(p_invitation private.recording_invitations) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', g.id, 'title', coalesce(e.title, 'Покатушка'), 'ownerName', p.name,
    'expiresAt', p_invitation.expires_at, 'status', p_invitation.status)
  from private.recording_groups g
  left join public.social_events e on e.id = g.event_id
  join public.profiles p on p.id = p_invitation.inviter_id
  where g.id = p_invitation.group_id
$$;

create function private.incoming_recording_invitations(p_rider uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(private.recording_invitation_card(i) order by created_at desc, group_id), '[]')
  from private.recording_invitations i
  where profile_id = p_rider and status = 'pending'
    and (private.valid_recording_invitation(group_id, p_rider)).group_id is not null
$$;

create function private.assert_recording_recipients(p_account uuid, p_recipients jsonb) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  recipient record;
begin
  if coalesce(jsonb_array_length(p_recipients), 0) not between 1 and 100 then
    raise exception 'invalid_recipients';
  elsif (select count(*) from private.recording_invitations
    where inviter_id = p_account and created_at > now() - interval '1 hour')
    + jsonb_array_length(p_recipients) > 300
  then
    raise exception 'rate_limited';
  end if;
  for recipient in select * from jsonb_to_recordset(p_recipients) as _ (id uuid, source text, "clubId" uuid) loop
    if recipient.id is null or recipient.id = p_account then
      raise exception 'invalid_recipients';
    elsif private.is_blocked(p_account, recipient.id) or not (case recipient.source
      when 'friend' then private.are_friends(p_account, recipient.id)
      when 'club' then private.club_role(recipient."clubId", p_account) is not null
        and private.club_role(recipient."clubId", recipient.id) is not null
      else false end)
    then
      raise exception 'recipient_unavailable';
    end if;
  end loop;
end $$;

create function private.invite_to_recording(p_account uuid, p_action text, p_input jsonb) returns void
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
  if not private.is_recording_member(target, p_account) then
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

create function private.answer_recording_invitation(p_account uuid, p_group uuid, p_accept boolean)
returns void language plpgsql security definer set search_path = '' as $$
declare
  invitation private.recording_invitations := private.valid_recording_invitation(p_group, p_account);
begin
  if not p_accept then
    update private.recording_invitations set status = 'declined'
      where group_id = p_group and profile_id = p_account and status = 'pending';
  elsif invitation.group_id is not null then
    perform private.join_recording(p_group, p_account);
    update private.recording_invitations set status = 'accepted'
      where group_id = p_group and profile_id = p_account;
  elsif not private.may_join_recording(p_group, p_account) then
    raise exception 'invitation_unavailable';
  end if;
  update public.social_notifications set read_at = now()
    where recipient_id = p_account and kind = 'group_invitation' and read_at is null
      and target = jsonb_build_object('group_id', p_group);
end $$;

create function public.recording_invitations(p_action text, p_payload jsonb, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  target uuid := (p_payload ->> 'groupId')::uuid;
  answer jsonb;
begin
  case p_action
    when 'incoming' then return private.incoming_recording_invitations(account);
    when 'create', 'add' then
      perform private.invite_to_recording(account, p_action, p_payload);
      return jsonb_build_object('group', private.recording_snapshot(target, account));
    when 'accept' then
      perform private.answer_recording_invitation(account, target, true);
      return private.recording_snapshot(target, account);
    when 'decline' then
      perform private.answer_recording_invitation(account, target, false);
      return null;
    when 'preview' then
      answer := private.recording_invitation_card(private.valid_recording_invitation(target, account));
      if answer is null then
        raise exception 'invitation_unavailable';
      end if;
      return answer;
    when 'receipt' then
      return (
        select jsonb_build_object('groupId', group_id, 'revision', revision)
        from private.recording_activations
        where profile_id = account and last_command = (p_payload ->> 'commandId')::uuid);
    else raise exception 'invalid_action';
  end case;
end $$;
comment on function public.recording_invitations is
  '"receipt" tells whether an activation of recording_activate_group has been carried out.';

create function public.recording_friends(p_action text, p_payload jsonb, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  target uuid := (p_payload ->> 'commandId')::uuid;
  friends uuid[] := array(select jsonb_array_elements_text(p_payload -> 'friends')::uuid);
begin
  if p_action = 'incoming' then
    return private.incoming_recording_invitations(account);
  elsif p_action is distinct from 'create' then
    raise exception 'invalid_action';
  -- A repeated command answers its group, whoever is a friend by now.
  elsif not private.is_recording_member(target, account) then
    if cardinality(friends) not between 1 and 100 then
      raise exception 'invalid_friends';
    elsif exists (select from unnest(friends) friend
      where not private.are_friends(account, friend) or private.is_blocked(account, friend))
    then
      raise exception 'friends_only';
    end if;
  end if;
  perform private.invite_to_recording(account, 'create', jsonb_build_object(
    'groupId', target, 'commandId', target, 'recipients', (
      select jsonb_agg(jsonb_build_object('id', friend, 'source', 'friend')) from unnest(friends) friend)));
  return private.recording_snapshot(target, account);
end $$;
comment on function public.recording_friends is
  'A group with friends before anybody rides. The command names it, so that a repeated one finds it.';

grant execute on function public.recording_invitations, public.recording_friends to authenticated;
