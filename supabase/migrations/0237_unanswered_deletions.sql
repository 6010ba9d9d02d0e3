-- The answer to a deletion can get lost, and an hour later the old token opens nothing any more: the
-- phone that must still delete the account's data asks without one.

create function public.account_is_gone(p_account uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (select from public.profiles where id = p_account);
$$;
grant execute on function public.account_is_gone to anon, authenticated;
