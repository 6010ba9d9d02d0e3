-- Who goes: to events with their company, transport and meeting point, and to the races of the calendar.

create table private.calendar_races (
  id text primary key,
  title text not null,
  start_date date not null,
  city text,
  region text,
  is_cancelled boolean not null
);
alter table private.calendar_races enable row level security;
create index on private.calendar_races (start_date);
comment on table private.calendar_races is
  'The races of the catalog in force, and earlier ones that riders may have marked.';

create table private.race_marks (
  race_id text not null,
  profile_id uuid not null references public.profiles on delete cascade,
  going boolean not null default false,
  saved boolean not null default false,
  primary key (race_id, profile_id)
);
alter table private.race_marks enable row level security;
create index on private.race_marks (profile_id);

create function private.is_race_closed(p_race private.calendar_races) returns boolean
language sql stable set search_path = '' as $$
  -- The calendar knows days, no hours: it may begin until the day is over.
  select p_race.is_cancelled or p_race.start_date < (now() at time zone 'Europe/Moscow')::date
$$;

insert into private.notification_kinds (kind, push_type, target_fields) values
  ('race_cancelled', 'race_cancelled', '{race_id}')
  on conflict do nothing;

create function private.keep_calendar_races() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.notify(
    m.profile_id, 'race_cancelled', null, jsonb_build_object('race_id', r.id), r.title,
    coalesce(race -> 'cancellation' ->> 'reason', 'Гонка отменена'))
  from json_array_elements(new.entries) race
  join private.calendar_races r on r.id = race ->> 'id' and not private.is_race_closed(r)
  join private.race_marks m on m.race_id = r.id and (m.going or m.saved)
  where race ->> 'status' = 'cancelled';

  insert into private.calendar_races (id, title, start_date, city, region, is_cancelled)
    select race ->> 'id', race ->> 'title', (race ->> 'start_date')::date, race ->> 'city',
      race ->> 'region', race ->> 'status' = 'cancelled'
    from json_array_elements(new.entries) race
    on conflict (id) do update set
      title = excluded.title, start_date = excluded.start_date, city = excluded.city,
      region = excluded.region, is_cancelled = excluded.is_cancelled;
  return new;
end $$;
create trigger keep_calendar_races after insert or update on private.catalogs for each row
  when (new.kind = 'races') execute function private.keep_calendar_races();
-- What had been published before.
update private.catalogs set revision = revision where kind = 'races';

-- Going -----------------------------------------------------------------------------------------

create function private.join_event(p_account uuid, p_event uuid, p_public boolean) returns void
language plpgsql security definer set search_path = '' as $$
declare
  event public.social_events;
  invitation text := (
    select status from public.social_event_invitations where event_id = p_event and profile_id = p_account);
begin
  select * into event from public.social_events where id = p_event for share;
  if event.id is null or event.management_kind = 'guide' or not private.can_see_event(p_event, p_account)
    or private.is_blocked(event.author_id, p_account)
  then
    raise exception 'forbidden';
  elsif event.status = 'cancelled' or event.closes_at <= now() then
    raise exception 'event_closed';
  elsif event.audience = 'invite' and invitation is distinct from 'accepted'
    and not private.in_event_company(p_event, p_account)
  then
    raise exception 'forbidden';
  end if;
  insert into public.social_participations as p (event_id, profile_id, status, public_going)
    values (p_event, p_account, 'going', p_public)
    on conflict (event_id, profile_id) do update set
      status = 'going', public_going = p.public_going or excluded.public_going,
      joined_at = case p.status when 'left' then now() else p.joined_at end;
  update public.social_event_invitations set status = 'accepted'
    where event_id = p_event and profile_id = p_account and status in ('pending', 'declined');
end $$;

create function private.leave_event(p_rider uuid, p_event uuid) returns void
language sql security definer set search_path = '' as $$
  update public.social_participations set status = 'left', public_going = false
    where event_id = p_event and profile_id = p_rider and status = 'going';
  delete from public.social_transport where event_id = p_event and profile_id = p_rider;
$$;

create function private.set_participation(p_account uuid, p_event uuid, p_going boolean, p_public boolean)
returns void language plpgsql security definer set search_path = '' as $$
begin
  if p_going then
    perform private.join_event(p_account, p_event, p_public);
  elsif exists (select from public.social_events where id = p_event and management_kind = 'guide') then
    raise exception 'forbidden' using detail = 'The guide keeps the list of places.';
  else
    perform private.leave_event(p_account, p_event);
  end if;
end $$;

create function public.social_set_participation(p_event_id uuid, p_going boolean) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  perform private.set_participation(account, p_event_id, p_going, false);
  return (
    select to_jsonb(p) from public.social_participations p
    where event_id = p_event_id and profile_id = account);
end $$;
comment on function public.social_set_participation is
  'Into the company of an event, without a public mark, or out of it. Answers the participation.';

create function public.calendar_set_going(p_kind text, p_id text, p_going boolean) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
  race private.calendar_races;
begin
  if p_kind = 'event' then
    perform private.set_participation(account, p_id::uuid, p_going, true);
  else
    select * into race from private.calendar_races where id = p_id;
    if race.id is null then
      raise exception 'race_not_found';
    elsif p_going and private.is_race_closed(race) then
      raise exception 'event_closed';
    end if;
    insert into private.race_marks (race_id, profile_id, going) values (p_id, account, p_going)
      on conflict (race_id, profile_id) do update set going = excluded.going;
  end if;
  return jsonb_build_object('going', p_going);
end $$;
comment on function public.calendar_set_going is
  '"Поеду" and "Не поеду". Who doesn''t go any more may say so at any time.';

create function public.calendar_save_race(p_id text, p_saved boolean) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if not exists (select from private.calendar_races where id = p_id) then
    raise exception 'race_not_found';
  end if;
  insert into private.race_marks (race_id, profile_id, saved) values (p_id, account, p_saved)
    on conflict (race_id, profile_id) do update set saved = excluded.saved;
  return jsonb_build_object('saved', p_saved);
end $$;

create function public.social_decide_invitation(p_event_id uuid, p_accept boolean, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  update public.social_event_invitations set status = case when p_accept then 'accepted' else 'declined' end
    where event_id = p_event_id and profile_id = account and status = 'pending';
  if not found then
    raise exception 'invitation_unavailable';
  elsif p_accept then
    perform private.join_event(account, p_event_id, false);
  end if;
  return '{"ok": true}';
end $$;
comment on function public.social_decide_invitation is
  'Whoever accepts joins the company; others learn of it only from a public mark.';

create function public.social_invite_person(
  p_event_id uuid, p_peer uuid, p_revoke boolean, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  select * into event from public.social_events where id = p_event_id for share;
  if event.author_id is distinct from account or event.management_kind = 'guide' then
    raise exception 'forbidden';
  elsif not p_revoke then
    perform private.assert_may_gather(account);
    if event.status = 'cancelled' or event.closes_at <= now() then
      raise exception 'event_closed';
    elsif not private.are_friends(account, p_peer) then
      raise exception 'friends_only';
    end if;
    perform private.invite_to_event(event, account, jsonb_build_array(jsonb_build_object('id', p_peer)));
  else
    update public.social_event_invitations set status = 'revoked'
      where event_id = p_event_id and profile_id = p_peer and status in ('pending', 'accepted');
    delete from public.social_notifications
      where recipient_id = p_peer and kind = 'invitation' and target = jsonb_build_object('event_id', p_event_id);
  end if;
  return '{"ok": true}';
end $$;

create function public.social_remove_participant(p_event_id uuid, p_peer uuid, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  select * into event from public.social_events where id = p_event_id for share;
  if event.author_id is distinct from account or event.management_kind = 'guide' or p_peer = account then
    raise exception 'forbidden';
  end if;
  perform private.leave_event(p_peer, p_event_id);
  -- Where an invitation is the way in, it leads back as well.
  update public.social_event_invitations set status = 'revoked'
    where event_id = p_event_id and profile_id = p_peer and event.audience = 'invite';
  return '{"ok": true}';
end $$;

create function public.social_set_transport(p_event_id uuid, p_input jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if not private.in_event_company(p_event_id, account) then
    raise exception 'forbidden';
  end if;
  insert into public.social_transport (event_id, profile_id, mode, bike_spaces, passenger_spaces, note)
    values (p_event_id, account, p_input ->> 'mode', (p_input ->> 'bike_spaces')::integer,
      (p_input ->> 'passenger_spaces')::integer, p_input ->> 'note')
    on conflict (event_id, profile_id) do update set
      mode = excluded.mode, bike_spaces = excluded.bike_spaces,
      passenger_spaces = excluded.passenger_spaces, note = excluded.note, updated_at = clock_timestamp();
  return '{"ok": true}';
end $$;

create function private.part_from_event_company() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.leave_event(rider, id)
  from (values (new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id)) _ (author, rider)
  join public.social_events on author_id = author and closes_at > now()
  where management_kind is null;
  update public.social_event_invitations i set status = 'revoked'
    from public.social_events e
    where e.id = i.event_id and e.closes_at > now() and i.status in ('pending', 'accepted')
      and (e.author_id, i.profile_id) in (
        (new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  return new;
end $$;
comment on function private.part_from_event_company is
  'Whoever blocks the author, or is blocked, no longer rides with them.';
create trigger part_from_event_company after insert on public.rider_blocks
  for each row execute function private.part_from_event_company();

-- Reading ---------------------------------------------------------------------------------------

create function public.social_event_members(p_event_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if not exists (select from public.social_events where id = p_event_id) then
    raise exception 'event_not_found';
  elsif not private.in_event_company(p_event_id, account) then
    raise exception 'forbidden';
  end if;
  return coalesce((
    select jsonb_agg(
      jsonb_build_object('profile_id', r.id, 'name', r.name, 'avatar_url', r.avatar_url)
      order by p.joined_at, r.id)
    from public.social_participations p join public.profiles r on r.id = p.profile_id
    where p.event_id = p_event_id and p.status = 'going'
  ), '[]');
end $$;
comment on function public.social_event_members is 'Who goes, in the order of joining, for the company and the author.';

create view private.calendar_marks as
  select race_id, null::uuid as event_id, profile_id, true as is_public from private.race_marks where going
  union all
  select null, event_id, profile_id, public_going from public.social_participations where status = 'going';
comment on view private.calendar_marks is 'Who goes where, to a race or an event.';

create function private.friends_of(p_account uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select user_high from public.friendships where user_low = p_account and status = 'accepted'
  union all
  select user_low from public.friendships where user_high = p_account and status = 'accepted'
$$;

create function public.calendar_attendance(p_targets jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  race_ids text[];
  event_ids uuid[];
begin
  if jsonb_array_length(p_targets) > 200 then
    raise exception 'limit_exceeded';
  end if;
  select array_agg(id) filter (where kind = 'race'),
      array_agg(id::uuid) filter (where
        case kind when 'event' then private.can_see_event(id::uuid, account) end)
    into race_ids, event_ids
    from jsonb_to_recordset(p_targets) as _ (kind text, id text);

  return coalesce((
    with targets as (
      select 'race' as kind, r.id, private.is_race_closed(r) as closed, false as managed,
        exists (
          select from private.race_marks m
          where m.race_id = r.id and m.profile_id = account and m.saved) as saved
      from private.calendar_races r where r.id = any (race_ids)
      union all
      select 'event', e.id::text, e.status = 'cancelled' or e.closes_at <= now(),
        coalesce(e.management_kind = 'guide', false),
        exists (select from public.event_bookmarks b where b.event_id = e.id and b.profile_id = account)
      from public.social_events e where e.id = any (event_ids)
    ), friends as materialized (
      select r.id, jsonb_build_object('profile_id', r.id, 'name', r.name, 'avatar_url', r.avatar_url) as friend
      from private.friends_of(account) id join public.profiles r using (id)
    ), marks as (
      select coalesce(race_id, event_id::text) as id,
        bool_or(profile_id = account) as going,
        bool_or(profile_id = account and is_public) as public_going,
        count(*) as confirmed_count,
        count(*) filter (where is_public) as public_count,
        count(f.id) as friend_count,
        jsonb_agg(friend order by friend ->> 'name', f.id) filter (where f.id is not null) as friends
      from private.calendar_marks left join friends f on f.id = profile_id and is_public
      where race_id = any (race_ids) or event_id = any (event_ids)
      group by race_id, event_id
    )
    select jsonb_agg(jsonb_build_object(
      'kind', t.kind, 'id', t.id, 'going', coalesce(m.going, false),
      'public_going', coalesce(m.public_going, false), 'saved', t.saved, 'closed', t.closed,
      -- Of a guided trip every place counts that the guide has confirmed.
      'count', coalesce(case when t.managed then m.confirmed_count else m.public_count end, 0),
      'friend_count', coalesce(m.friend_count, 0),
      'friends', coalesce(m.friends, '[]'), 'managed', t.managed))
    from targets t left join marks m using (id)
  ), '[]');
end $$;
comment on function public.calendar_attendance is
  'How many go to up to 200 races and events, which friends, and what the caller has marked. What the caller can''t see is left out.';

create function public.social_event_count(p_event_id uuid) returns integer
language sql stable security definer set search_path = '' as $$
  select (public.calendar_attendance(
    jsonb_build_array(jsonb_build_object('kind', 'event', 'id', p_event_id))) -> 0 ->> 'count')::integer
$$;
comment on function public.social_event_count is
  'How many go to an event, as its attendance counts them; null when the caller can''t see it.';

create function public.calendar_members(p_kind text, p_id text, p_offset integer) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if p_kind = 'event' and not private.can_see_event(p_id::uuid, account) then
    raise exception 'forbidden';
  end if;
  return coalesce((
    select jsonb_agg(to_jsonb(page) order by is_friend desc, name, profile_id)
    from (
      select r.id as profile_id, r.name, r.avatar_url,
        r.id in (select private.friends_of(account)) as is_friend
      from private.calendar_marks m join public.profiles r on r.id = m.profile_id
      where m.is_public and (
        m.race_id = case p_kind when 'race' then p_id end
        or m.event_id = case p_kind when 'event' then p_id::uuid end)
      order by is_friend desc, r.name, r.id limit 50 offset greatest(p_offset, 0)
    ) page
  ), '[]');
end $$;
comment on function public.calendar_members is 'Whoever goes and says so in public, friends first; 50 at a time.';

grant execute on function public.calendar_set_going, public.calendar_save_race, public.calendar_attendance,
  public.calendar_members, public.social_decide_invitation, public.social_invite_person,
  public.social_remove_participant, public.social_set_transport, public.social_event_members,
  public.social_set_participation, public.social_event_count to authenticated;

-- What a rider has ahead ------------------------------------------------------------------------

create function private.event_plans(p_rider uuid, p_viewer uuid) returns setof private.rider_plan
language sql stable security definer set search_path = '' as $$
  select 'event', e.id::text, e.starts_at, e.title, (e.starts_at at time zone e.timezone)::date, e.timezone,
    e.city, e.region, case e.author_id when p_rider then 'organizer' else 'going' end, e.audience
  from public.social_events e
  left join public.social_participations p
    on p.event_id = e.id and p.profile_id = p_rider and p.status = 'going'
  where e.status = 'published' and e.closes_at > now()
    and private.can_see_event(e.id, p_viewer)
    -- Who goes without a public mark is known to the company only.
    and (e.author_id = p_rider or p.public_going
      or p.profile_id is not null and (p_viewer = p_rider or private.in_event_company(e.id, p_viewer)))
$$;

create function private.race_plans(p_rider uuid, p_viewer uuid) returns setof private.rider_plan
language sql stable security definer set search_path = '' as $$
  select 'race', r.id, null::timestamptz, r.title, r.start_date, null, r.city, r.region, 'going', 'everyone'
  from private.race_marks m join private.calendar_races r on r.id = m.race_id
  where m.profile_id = p_rider and m.going and not private.is_race_closed(r)
$$;
insert into private.plan_sources values ('event_plans'), ('race_plans');
