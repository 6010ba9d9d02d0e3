-- What hangs on an office, a friendship or a closed event, and ends or begins with it.

-- Clubs: an invitation is good for as long as its sender could still send it.
create function private.end_club_office() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.club_requests where club_id = old.club_id and invited_by = old.profile_id;
  return null;
end $$;
create trigger end_office after delete on private.club_members for each row
  when (old.role <> 'member') execute function private.end_club_office();
create trigger end_office_only after update of role on private.club_members for each row
  when (old.role <> 'member' and new.role = 'member') execute function private.end_club_office();
delete from private.club_requests
  where invited_by is not null and coalesce(private.club_role(club_id, invited_by), 'member') = 'member';

-- Guides: nobody leads a trip together with a rider whom one of the two has blocked.
create function private.part_leaders() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  trip record;
begin
  -- In the order in which everybody locks: the trip first.
  for trip in
    select t.event_id, pair.leader
    from (values (new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id)) pair (guide, leader)
    join private.guide_trips t on t.guide_id = pair.guide
    order by t.event_id for update of t
  loop
    update private.guide_leaders set status = 'revoked', revision = revision + 1
      where event_id = trip.event_id and profile_id = trip.leader and status in ('pending', 'accepted');
    if found then
      perform private.leave_event(trip.leader, trip.event_id);
    end if;
  end loop;
  return null;
end $$;
create trigger part_leaders after insert on public.rider_blocks
  for each row execute function private.part_leaders();

-- A closed trip is not for a former client whom its guide has blocked. What is agreed stays.
create or replace function private.can_see_trip(p_trip private.guide_trips, p_viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select private.can_see_event(p_trip.event_id, p_viewer)
    or exists (
      select from private.guide_applications
      where event_id = p_trip.event_id and profile_id = p_viewer
        and (active or not private.is_blocked(p_trip.guide_id, p_viewer)))
    or exists (
      select from private.guide_leaders
      where event_id = p_trip.event_id and profile_id = p_viewer and status in ('pending', 'accepted'))
$$;

-- Chats: friends write to each other, whatever became of a request from before.
create function private.open_conversation() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- The first message may be on its way at this moment, as that of a stranger.
  perform pg_advisory_xact_lock(hashtextextended(concat('conversation ', new.user_low, new.user_high), 0));
  update public.dm_conversations set status = 'accepted'
    where user_low = new.user_low and user_high = new.user_high and status <> 'accepted';
  return null;
end $$;
create trigger open_conversation after insert or update of status on public.friendships for each row
  when (new.status = 'accepted') execute function private.open_conversation();
update public.dm_conversations set status = 'accepted'
  where status <> 'accepted' and private.are_friends(user_low, user_high);

-- Rides: what a closed event is called is for those who see it, and for whoever once went.
create or replace function private.ride_link_snapshot(p_session uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'sessionId', p_session,
    'revision', coalesce(l.revision, 0),
    'initialized', l.session_id is not null,
    'target', case when is_known then
      jsonb_build_object('kind', t.kind, 'id', t.id, 'title', t.title, 'date', t.date) end,
    'unavailable', t.id is not null and not is_known)
  from (select) as one_row
  left join private.ride_links l on l.session_id = p_session
  left join private.recording_targets t on t.kind = l.target_kind and t.id = l.target_id
  left join public.sessions s on s.id = p_session
  cross join lateral (
    select t.removed_at is null and case t.kind
      when 'race' then true
      when 'event' then private.can_see_event(t.id::uuid, s.profile_id) or exists (
        select from public.social_participations where event_id = t.id::uuid and profile_id = s.profile_id)
      else false end
  ) _ (is_known)
$$;
