-- Each push that fails waits for a time of its own, and so old news rang last: riders heard of the old time after the
-- new one, and that no help is needed any more after a new call for it.

create function private.matter(p_kind text, p_actor uuid, p_body text) returns text language sql stable
  return case
    when p_kind in ('group_sos', 'group_resolved') then concat('help', p_actor)
    -- Whether an outing takes place, and when. It is called off by nobody, see `private.tell_event_company`.
    when p_kind in ('invitation', 'changed', 'cancelled', 'restored') and p_body like '%: %' then 'time'
    else concat(p_kind, p_actor, split_part(p_body, ': ', 1)) end;
comment on function private.matter is
  'What an entry tells about its target. Of several with the same matter only the latest is still true.';

create or replace function private.is_push_wanted(p_push private.pushes) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_push.expires_at > now() and exists (
    select from public.social_notifications n
    join private.devices d on d.token = p_push.token and d.profile_id = n.recipient_id
    where n.id = p_push.notification_id and n.read_at is null and private.may_open(n) and private.is_signed_in(d)
      and not exists (
        select from public.social_notifications later
        where later.recipient_id = n.recipient_id and later.created_at > n.created_at and later.target = n.target
          and private.matter(later.kind, later.actor_id, later.body) = private.matter(n.kind, n.actor_id, n.body)
          -- At the first attempt all go out in their order, but a call for help overtakes the end of the one before.
          and (p_push.attempts > 0 or n.kind = 'group_resolved'))
      and not exists (
        select from private.notification_preferences s where s.profile_id = n.recipient_id and not s.push_enabled))
$$;

create or replace function private.tell_event_company(p_event public.social_events, p_kind text, p_body text)
returns void language sql security definer set search_path = '' as $$
  -- An earlier time gives way to this one. That the place has changed with it is still to be heard.
  update public.social_notifications set body = split_part(body, '. ', 2) where id in (
    select id from public.social_notifications n join private.pushes on notification_id = id
    where actor_id = p_event.author_id and kind = 'changed' and target = jsonb_build_object('event_id', p_event.id)
      and read_at is null and body like '%: %. %'
      and p_kind <> 'cancelled' and p_body like '%: %' and p_body not like '%. %'
    -- Whoever brings many riders earlier news of the outing at this moment changes the same ones.
    for update of n skip locked);
  select private.notify_all(
    array(
      select profile_id from public.social_participations where event_id = p_event.id and status = 'going'
      union
      select profile_id from public.social_event_invitations where event_id = p_event.id and status = 'pending'
      except
      select p_event.author_id),
    p_kind, case when p_kind <> 'cancelled' then p_event.author_id end,
    jsonb_build_object('event_id', p_event.id), p_event.title, p_body)
$$;
