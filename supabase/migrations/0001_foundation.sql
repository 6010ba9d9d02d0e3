-- Rights start at nothing: every migration grants what its tables and functions need by name.
alter default privileges in schema public revoke all on tables from anon, authenticated;
alter default privileges in schema public revoke all on sequences from anon, authenticated;
alter default privileges in schema public revoke all on functions from anon, authenticated;
alter default privileges revoke execute on functions from public;

create schema private;
comment on schema private is 'What clients never reach: helpers of functions and policies, rules, secrets.';
grant usage on schema private to authenticated, service_role;

create function private.account() returns uuid
language plpgsql stable set search_path = '' as $$
begin
  if auth.uid() is null then
    raise exception 'unauthorized';
  end if;
  return auth.uid();
end $$;
comment on function private.account is 'The signed-in account; fails with "unauthorized" without one.';

create function private.account(p_expected uuid) returns uuid
language plpgsql stable set search_path = '' as $$
begin
  if private.account() is distinct from p_expected then
    raise exception 'account_changed';
  end if;
  return p_expected;
end $$;
comment on function private.account(uuid) is
  'The signed-in account, which must be the one that the caller works for: on a phone another rider may have signed in since a command was stored.';

create function private.touch_updated_at() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.updated_at := now();
  return new;
end $$;
