-- Whoever cancelled or deleted events could publish others without end: each rang at the phones of all
-- riders nearby, and cancelled ones stay in everybody's list.

alter table private.event_saves add column created_at timestamptz;
alter table private.event_saves alter column created_at set default now();
comment on column private.event_saves.created_at is 'Null for those before this was counted.';

create or replace function private.publish_event(p_account uuid, p_id uuid, p_input jsonb, p_people jsonb)
returns public.social_events language plpgsql security definer set search_path = '' as $$
declare
  published public.social_events;
  -- This one is among them, and so are those that are cancelled or deleted by now.
  of_today constant integer := (
    select count(*) from private.event_saves
    where author_id = p_account and revision = 1 and created_at > now() - interval '1 day');
begin
  perform private.assert_may_gather(p_account);
  if (p_input ->> 'starts_at')::timestamptz <= now() then
    raise exception 'event_closed';
  elsif exists (select from public.social_events where id = p_id) then
    raise exception 'revision_conflict';
  elsif p_input ->> 'audience' = 'invite' and jsonb_array_length(p_people) = 0 then
    raise exception 'invitees_required';
  elsif of_today > 50 or 50 <= (
    select count(*) from public.social_events
    where author_id = p_account and status = 'published' and closes_at > now())
  then
    -- Every phone reads all that lie ahead.
    raise exception 'event_limit';
  end if;
  published := private.write_event(p_id, p_account, 1, p_input);
  perform private.invite_to_event(published, p_account, p_people);
  -- Whoever publishes one after another doesn't ring at everybody's door each time.
  if published.audience = 'everyone' and published.kind = 'ride' and of_today <= 5 then
    perform private.announce_event(published);
  end if;
  return published;
end $$;
