-- That no help is needed any more still rang after a new call for it, when that came from the rider's next ride.

create or replace function private.is_push_wanted(p_push private.pushes) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_push.expires_at > now() and exists (
    select from public.social_notifications n
    join private.devices d on d.token = p_push.token and d.profile_id = n.recipient_id
    where n.id = p_push.notification_id and n.read_at is null and private.may_open(n) and private.is_signed_in(d)
      and not exists (
        select from public.social_notifications later
        where later.recipient_id = n.recipient_id and later.created_at > n.created_at
          and private.matter(later.kind, later.actor_id, later.body) = private.matter(n.kind, n.actor_id, n.body)
          -- At the first attempt all go out in their order, but a call for help overtakes the end of the one before.
          -- Phones show who needs help, not on which ride.
          and (n.kind = 'group_resolved' or later.target = n.target and p_push.attempts > 0))
      and not exists (
        select from private.notification_preferences s where s.profile_id = n.recipient_id and not s.push_enabled))
$$;

-- Moving an outing and ending a call for help read all that the rider had ever told anybody, 100,000 riders as well.
create index on public.social_notifications (actor_id, kind);
drop index public.social_notifications_actor_id_idx;
