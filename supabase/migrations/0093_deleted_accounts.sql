-- The token of a deleted account is valid for up to an hour, but opens nothing any more.

create function private.token_account() returns uuid
language plpgsql stable set search_path = '' as $$
begin
  if auth.uid() is null then
    raise exception 'unauthorized';
  end if;
  return auth.uid();
end $$;
comment on function private.token_account is
  'Whose token the caller has. The account may be deleted: all but its end asks private.account.';

create or replace function private.account() returns uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  if not exists (select from public.profiles where id = private.token_account()) then
    raise exception 'unauthorized';
  end if;
  return auth.uid();
end $$;
comment on function private.account() is
  'The signed-in account; fails with "unauthorized" without one, also when it has been deleted.';

create or replace function public.chat_get_state() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  -- Also of a deleted account: the rider's other phones learn of it here.
  return private.community_state(private.token_account());
end $$;

create or replace function public.chat_request_account_deletion() returns text
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.token_account();
begin
  insert into private.account_deletions (account_id) values (account) on conflict do nothing;
  -- All that belongs to the account goes with it: every table refers to it with a cascade.
  delete from auth.users where id = account;
  return (select reference::text from private.account_deletions where account_id = account);
end $$;

-- A photo that arrives after the account's files were removed would stay for ever.
alter policy "Riders add photos to their own folder" on storage.objects
  with check (bucket_id = 'rider-photos' and storage.foldername(name) = array[
    (select id::text from public.profiles where id = (select auth.uid()))]);
