-- Nobody waits at the meeting point for a rider whose account is deleted.

create function private.call_off_events() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.social_events;
begin
  for event in
    select * from public.social_events
    where author_id = old.id and status = 'published' and starts_at > now()
  loop
    -- What a rider has done to others is forgotten with the account, so this news comes from nobody.
    event.author_id := null;
    if event.management_kind = 'guide' then
      perform private.tell_trip_riders(event.id, null, 'Поездка отменена');
    else
      perform private.tell_event_company(event, 'cancelled', 'Отменено: ' || private.event_when(event));
    end if;
  end loop;
  return old;
end $$;
create trigger call_off_events before delete on public.profiles
  for each row execute function private.call_off_events();
