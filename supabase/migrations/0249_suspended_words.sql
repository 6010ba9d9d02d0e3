-- A suspended rider could still write to others on the own page and as a note about transport, show a
-- club's new picture, put a listing back on the board, and appear on everybody's map.

create or replace function private.check_may_reach_all() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  earlier constant jsonb := case tg_op when 'UPDATE' then to_jsonb(old) else '{}' end;
begin
  -- The project's own services act for nobody.
  if auth.uid() is not null and (tg_nargs = 0 or exists (
    select from unnest(tg_argv) field
    where coalesce(to_jsonb(new) ->> field, '') not in ('', '[]', coalesce(earlier ->> field, ''))))
  then
    perform private.assert_may_gather(auth.uid());
  end if;
  return null;
end $$;
comment on function private.check_may_reach_all is
  'For tables that others read, see `private.assert_may_gather`. With names of columns, only what is new there counts.';

create trigger check_may_reach_all after update on public.profiles
  for each row execute function private.check_may_reach_all('bio', 'preferred_pace', 'avatar_url', 'social_links');
-- The app leads a rider without a name nowhere, also not to support or the end of the account. New riders have none,
-- and those whose name a moderator has taken away.
create trigger check_may_be_renamed after update of name on public.profiles
  for each row when (old.name <> 'Райдер')
  execute function private.check_may_reach_all('name');
create trigger check_may_reach_all after insert or update on public.social_transport
  for each row execute function private.check_may_reach_all('note');
create trigger check_may_reach_all after update of avatar_path on private.clubs
  for each row execute function private.check_may_reach_all('avatar_path');
create trigger check_may_show_again after update of status on private.listings
  for each row when (new.status = 'active') execute function private.check_may_reach_all();
create trigger check_may_reach_all after insert or update of audience on private.geo_sessions
  for each row when (new.audience = 'everyone') execute function private.check_may_reach_all();
