-- A phone number can go to somebody else. Whoever has it next is kept out like the rider who was sent away, and
-- reads as little of a closed outing as any stranger.

create or replace function private.can_see_event(event uuid, viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  -- Every list of events asks this for each closed one, so that it calls a function for few of them.
  select exists (
    select from public.social_events e
    where e.id = event and (
      e.audience = 'everyone'
      or e.author_id = viewer
      or exists (
        select from public.social_participations
        where event_id = event and profile_id = viewer and status = 'going')
      or (
        e.audience = 'friends' and exists (
          select from public.friendships
          where user_low = least(e.author_id, viewer) and user_high = greatest(e.author_id, viewer)
            and status = 'accepted')
        -- Who was once invited, or went, reads why there is no joining.
        or exists (
          select from public.social_event_invitations
          where event_id = event and profile_id = viewer
            and (status in ('pending', 'accepted') or e.audience = 'invite'))
        -- As `private.removed_riders`.
        or e.audience = 'invite' and exists (
          select from private.event_removals join public.social_participations using (event_id, profile_id)
          where event_id = event and profile_id = viewer)
      ) and not private.is_blocked(e.author_id, viewer)))
$$;
