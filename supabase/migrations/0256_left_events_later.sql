-- An account goes without a look at all outings whose authors have left before.

create or replace function private.leave_events() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  left_events uuid[];
begin
  -- By now the own messages of the account are erased. The company knows the event by its title,
  -- time and place; all else that the author wrote goes.
  with events as (
    update public.social_events e set
      author_id = gen_random_uuid(), revision = revision + 1, audience = 'invite', management_kind = null,
      status = case when starts_at > now() then 'cancelled' else status end,
      description = '', terrain = ' ', organizer = null, official_url = null, gpx_url = null
    where author_id = old.id and private.has_chat_to_keep(e.id)
    returning id
  )
  select array_agg(id) into left_events from events;
  delete from public.social_event_meetings where event_id = any (left_events);
  delete from public.social_event_invitations where event_id = any (left_events);

  delete from public.social_events where author_id = old.id;
  return null;
end $$;

create function private.forget_left_events() returns void
language sql security definer set search_path = '' as $$
  -- Nobody is left who could read them.
  delete from public.social_events e
    where audience = 'invite' and terrain = ' '
      and not exists (select from public.profiles where id = e.author_id) and not private.has_chat_to_keep(e.id)
$$;
insert into private.upkeep_steps values ('forget_left_events');
