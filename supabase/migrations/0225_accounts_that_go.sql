-- An account goes within a moment, however many events and news there are, and whatever others are doing.

create or replace function public.chat_request_account_deletion() returns text
language plpgsql security definer set search_path = '' set lock_timeout = '300ms' as $$
declare
  account uuid := private.token_account();
begin
  insert into private.account_deletions (account_id) values (account) on conflict do nothing;
  for attempt in 1 .. 15 loop
    begin
      -- All that belongs to the account goes with it: every table refers to it with a cascade.
      delete from auth.users where id = account;
      return (select reference::text from private.account_deletions where account_id = account);
    exception when lock_not_available or deadlock_detected then
      -- It touches what belongs to others in an order of its own. So it steps aside before PostgreSQL
      -- finds that somebody else waits for it as well, and ends the other's request.
      perform pg_sleep(random() / 10);
    end;
  end loop;
  raise exception 'account_busy';
end $$;

-- Events whose author is gone are known by what leave_events makes of them.
create index social_events_left on public.social_events (id) where audience = 'invite' and terrain = ' ';
create index on private.recording_incidents (author_id);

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
  -- Also those of earlier authors, when this was the last rider who could read them.
  delete from public.social_events e
    where audience = 'invite' and terrain = ' '
      and not exists (select from public.profiles where id = e.author_id) and not private.has_chat_to_keep(e.id);
  return null;
end $$;
