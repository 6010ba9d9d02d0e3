-- Who wrote in the chat of an outing keeps it when the author's account is deleted.

alter table public.social_events drop constraint social_events_author_id_fkey;
comment on column public.social_events.author_id is
  'Without a profile once the account is deleted: then this is an id that nobody ever had.';

create function private.has_chat_to_keep(p_event uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.social_messages where event_id = p_event and deleted_at is null)
    and exists (select from public.social_participations where event_id = p_event and status = 'going')
$$;

create function private.leave_events() returns trigger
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

  -- Also those of earlier authors, when this was the last rider who could read them.
  delete from public.social_events e
    where not exists (select from public.profiles where id = e.author_id) and not private.has_chat_to_keep(e.id);
  return null;
end $$;
create trigger leave_events after delete on public.profiles
  for each row execute function private.leave_events();

create or replace function private.chat_members(p_kind text, p_chat uuid) returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    when 'direct' then return query
      select unnest(array[user_low, user_high]) from public.dm_conversations where id = p_chat;
    when 'event' then return query
      select p.id from public.social_events e join public.profiles p on p.id = e.author_id where e.id = p_chat
      union
      select profile_id from public.social_participations where event_id = p_chat and status = 'going';
    else return query select profile_id from private.club_members where club_id = p_chat;
  end case;
end $$;

create or replace function private.reported_event(p_id text, out author_id uuid, out content text)
language sql stable security definer set search_path = '' as $$
  select p.id, concat_ws(E'\n', title, nullif(description, ''), meeting_area, terrain, pace, organizer)
  from public.social_events e left join public.profiles p on p.id = e.author_id where e.id::text = p_id
$$;
