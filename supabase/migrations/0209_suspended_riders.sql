-- A suspended rider could still write to everybody, in listings and on the map.

create function private.check_may_reach_all() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- The project's own services act for nobody.
  if auth.uid() is not null then
    perform private.assert_may_gather(auth.uid());
  end if;
  return null;
end $$;
comment on function private.check_may_reach_all is
  'For tables whose texts all riders read, see `private.assert_may_gather`.';

-- Whatever is out there can still be taken back.
create trigger check_may_reach_all after insert or update of title on private.listings
  for each row execute function private.check_may_reach_all();
create trigger check_may_reach_all after insert or update on public.ride_searches
  for each row when (new.ended_at is null) execute function private.check_may_reach_all();
