-- An author could invite strangers who had left an outing on their own, by sending them away afterwards, and saw which
-- new account belongs to a rider who had been sent away with an earlier one.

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

create function private.riders_sent_away(p_event uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select profile_id from private.event_removals join public.social_participations using (event_id, profile_id)
  where event_id = p_event
$$;
comment on function private.riders_sent_away is
  'Whom the author knows to be sent away. An account that is kept out for its phone alone has never gone.';

create or replace function public.social_removed_riders(p_event_id uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select private.riders_sent_away(id) from public.social_events
  where id = p_event_id and author_id = private.account()
$$;

create or replace function private.invitation_refusal(
  p_event public.social_events, p_inviter uuid, p_rider uuid, p_club uuid, p_is_proposed boolean default false
) returns text language plpgsql stable security definer set search_path = '' as $$
declare
  is_author constant boolean := p_event.author_id = p_inviter;
  answer constant text := (
    select status from public.social_event_invitations where event_id = p_event.id and profile_id = p_rider);
  is_known constant boolean := p_is_proposed or private.are_friends(p_inviter, p_rider)
    -- An author may have sent away the wrong one. Whoever declines then is left alone.
    or is_author and answer is distinct from 'declined' and p_rider in (select private.riders_sent_away(p_event.id));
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
