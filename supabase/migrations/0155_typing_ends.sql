-- Phones don't say that a rider has stopped writing: the message itself does.

create function private.end_typing() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.typing_riders where profile_id = new.profile_id;
  return null;
end $$;
create trigger end_typing after insert on public.dm_messages
  for each row execute function private.end_typing();
create trigger end_typing after insert on public.social_messages
  for each row execute function private.end_typing();
create trigger end_typing after insert on public.club_messages
  for each row execute function private.end_typing();
