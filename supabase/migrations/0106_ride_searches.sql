-- "I want to ride here, who joins?": one pin on the map for each rider, for two hours at a time.

create table public.ride_searches (
  owner_id uuid primary key references public.profiles on delete cascade,
  latitude double precision not null check (latitude between -90 and 90),
  longitude double precision not null check (longitude between -180 and 180),
  audience text not null check (audience in ('everyone', 'friends')),
  comment text not null check (char_length(comment) <= 500),
  revision integer not null default 1,
  expires_at timestamptz not null,
  ended_at timestamptz,
  last_command uuid not null
);
alter table public.ride_searches enable row level security;
create index on public.ride_searches (expires_at) where ended_at is null;
comment on table public.ride_searches is
  'Written by ride_search_mutate only. A search stays after its end: the next one begins with its place.';
comment on column public.ride_searches.last_command is
  'The command that made the row what it is: when its answer was lost, it comes again.';

grant select (
  owner_id, latitude, longitude, audience, comment, revision, expires_at, ended_at
) on public.ride_searches to authenticated;
create policy "Riders see their own search" on public.ride_searches
  for select to authenticated using (owner_id = (select auth.uid()));

create trigger check_public_texts after insert or update on public.ride_searches
  for each row execute function private.check_public_texts('comment');

create function private.is_active(search public.ride_searches) returns boolean
language sql stable set search_path = '' as $$
  select search.ended_at is null and search.expires_at > now()
$$;

create function public.ride_search_list(p_offset integer) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return coalesce((
    select jsonb_agg(
      to_jsonb(s) - 'last_command' || jsonb_build_object('name', p.name, 'avatar_url', p.avatar_url)
      order by s.owner_id)
    from (
      select * from public.ride_searches s
      where private.is_active(s) and (owner_id = account or (
        (audience = 'everyone' or private.are_friends(account, owner_id))
        and not private.is_blocked(account, owner_id)))
      order by owner_id offset greatest(p_offset, 0) limit 500
    ) s
    join public.profiles p on p.id = s.owner_id
  ), '[]');
end $$;
comment on function public.ride_search_list is
  'Who looks for company now, as far as the caller may know. A page of less than 500 is the last.';

create function public.ride_search_mutate(
  p_command uuid, p_action text, p_input jsonb, p_revision integer, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  search public.ride_searches;
begin
  if p_command is null or p_action is null or p_action not in ('start', 'edit', 'extend', 'stop') then
    raise exception 'invalid_action';
  end if;
  -- Two phones of one rider take turns, also before there is a row to lock.
  perform pg_advisory_xact_lock(hashtextextended(concat('ride search ', account), 0));
  select * into search from public.ride_searches where owner_id = account;
  if search.last_command = p_command then
    return to_jsonb(search) - 'last_command';
  elsif search.revision is distinct from p_revision then
    raise exception 'revision_conflict';
  elsif p_action <> 'start' and private.is_active(search) is not true then
    raise exception 'search_expired';
  elsif p_action = 'extend' and search.expires_at > now() + interval '10 hours' then
    raise exception 'search_long_enough';
  end if;

  if p_action in ('start', 'edit') then
    search.latitude := (p_input ->> 'latitude')::double precision;
    search.longitude := (p_input ->> 'longitude')::double precision;
    search.audience := p_input ->> 'audience';
    search.comment := btrim(coalesce(p_input ->> 'comment', ''));
  end if;
  search.owner_id := account;
  search.revision := coalesce(search.revision, 0) + 1;
  search.last_command := p_command;
  search.expires_at := case p_action
    when 'start' then now() + interval '2 hours'
    when 'extend' then search.expires_at + interval '2 hours'
    else search.expires_at end;
  search.ended_at := case when p_action = 'stop' then now() end;

  insert into public.ride_searches select search.*
    on conflict (owner_id) do update set
      latitude = excluded.latitude, longitude = excluded.longitude, audience = excluded.audience,
      comment = excluded.comment, revision = excluded.revision, expires_at = excluded.expires_at,
      ended_at = excluded.ended_at, last_command = excluded.last_command;
  return to_jsonb(search) - 'last_command';
end $$;
comment on function public.ride_search_mutate is
  'Starts, edits, extends or stops the caller''s search and answers it. The same command acts once.';

create function private.forget_old_ride_searches() returns void
language sql security definer set search_path = '' as $$
  delete from public.ride_searches where expires_at < now() - interval '30 days'
$$;
insert into private.upkeep_steps values ('forget_old_ride_searches');

grant execute on function public.ride_search_list, public.ride_search_mutate to authenticated;
