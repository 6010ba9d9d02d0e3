-- The app leads a rider without a name nowhere. Suspended riders whose name a moderator had taken away could choose
-- no other one, and so reached neither support nor the end of their account.

drop trigger check_may_be_renamed on public.profiles;
create trigger check_may_be_renamed after update of name on public.profiles
  for each row when (old.name <> 'Райдер')
  execute function private.check_may_reach_all('name');
