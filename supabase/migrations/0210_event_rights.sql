-- Who may do what with an event. Each right follows from how the rider stands to it now, so that it ends
-- with its reason, and whatever allows something asks here.

create table private.event_removals (
  event_id uuid not null references public.social_events on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  primary key (event_id, profile_id)
);
alter table private.event_removals enable row level security;
create index on private.event_removals (profile_id);
comment on table private.event_removals is
  'Whom the author has sent away: they come back by a new invitation only, also to an event for everyone.';

create function private.is_invited(p_event uuid, p_rider uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.social_event_invitations
    where event_id = p_event and profile_id = p_rider and status in ('pending', 'accepted'))
$$;

create or replace function private.can_see_event(event uuid, viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  -- Every list of events asks this for each closed one, so that it calls a function for few of them.
  select exists (
    select from public.social_events e
    where e.id = event and (
      e.audience = 'everyone'
      or e.author_id = viewer
      or exists (
        select from public.social_participations
        where event_id = event and profile_id = viewer and status = 'going')
      or (
        e.audience = 'friends' and exists (
          select from public.friendships
          where user_low = least(e.author_id, viewer) and user_high = greatest(e.author_id, viewer)
            and status = 'accepted')
        -- Who was once invited, or went, reads why there is no joining.
        or exists (
          select from public.social_event_invitations
          where event_id = event and profile_id = viewer
            and (status in ('pending', 'accepted') or e.audience = 'invite'))
        or e.audience = 'invite' and exists (
          select from private.event_removals where event_id = event and profile_id = viewer)
      ) and not private.is_blocked(e.author_id, viewer)))
$$;

create function private.may_join_event(p_event public.social_events, p_rider uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_event.management_kind is null and (
    private.in_event_company(p_event.id, p_rider)
    or not private.is_blocked(p_event.author_id, p_rider) and (
      exists (
        select from public.social_event_invitations
        where event_id = p_event.id and profile_id = p_rider
          and status in ('accepted', case when p_event.audience <> 'invite' then 'pending' end))
      or not exists (select from private.event_removals where event_id = p_event.id and profile_id = p_rider)
        and (p_event.audience = 'everyone'
          or p_event.audience = 'friends' and private.are_friends(p_event.author_id, p_rider))))
$$;
comment on function private.may_join_event is
  'Guides give the places of their trips themselves. Where an invitation is the only way in, it has to be accepted first.';

create function private.may_bring_others(p_event public.social_events, p_rider uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_event.management_kind is null and (
    p_event.author_id = p_rider
    or p_event.kind = 'ride' and (private.in_event_company(p_event.id, p_rider) or private.is_invited(p_event.id, p_rider)))
$$;

-- Coming and going --------------------------------------------------------------------------------

create or replace function private.join_event(p_account uuid, p_event uuid, p_public boolean) returns void
language plpgsql security definer set search_path = '' as $$
declare
  event public.social_events;
begin
  -- Whoever is sent away or blocked at this moment is out by the time that the next line asks.
  select * into event from public.social_events where id = p_event for share;
  if event.id is null or not private.may_join_event(event, p_account) then
    raise exception 'forbidden';
  elsif event.status = 'cancelled' or event.closes_at <= now() then
    raise exception 'event_closed';
  end if;
  insert into public.social_participations as p (event_id, profile_id, status, public_going)
    values (p_event, p_account, 'going', p_public)
    on conflict (event_id, profile_id) do update set
      status = 'going', public_going = p.public_going or excluded.public_going,
      joined_at = case p.status when 'left' then now() else p.joined_at end;
  update public.social_event_invitations set status = 'accepted'
    where event_id = p_event and profile_id = p_account and status in ('pending', 'declined');
  delete from private.event_removals where event_id = p_event and profile_id = p_account;
end $$;

create or replace function public.social_remove_participant(p_event_id uuid, p_peer uuid, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  select * into event from public.social_events where id = p_event_id for no key update;
  if event.author_id is distinct from account or event.management_kind = 'guide' or p_peer = account then
    raise exception 'forbidden';
  end if;
  perform private.leave_event(p_peer, p_event_id);
  insert into private.event_removals (event_id, profile_id)
    select event_id, profile_id from public.social_participations where event_id = p_event_id and profile_id = p_peer
    on conflict do nothing;
  delete from public.social_event_invitations where event_id = p_event_id and profile_id = p_peer;
  return '{"ok": true}';
end $$;

create or replace function private.part_from_event_company() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event record;
begin
  for event in
    select e.id, pair.rider
    from (values (new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id)) pair (author, rider)
    join public.social_events e on e.author_id = pair.author and e.closes_at > now()
    where e.management_kind is null
    order by e.id for no key update of e
  loop
    perform private.leave_event(event.rider, event.id);
    update public.social_event_invitations set status = 'revoked'
      where event_id = event.id and profile_id = event.rider and status in ('pending', 'accepted');
  end loop;
  return new;
end $$;

-- Inviting ----------------------------------------------------------------------------------------

create or replace function private.assert_invitable(
  p_event public.social_events, p_inviter uuid, p_rider uuid, p_club uuid
) returns void language plpgsql stable security definer set search_path = '' as $$
begin
  if private.is_blocked(p_inviter, p_rider) or private.is_blocked(p_event.author_id, p_rider) then
    raise exception 'blocked';
  elsif p_event.audience = 'friends' and not private.are_friends(p_event.author_id, p_rider) then
    raise exception 'friends_only';
  elsif p_inviter <> p_event.author_id and (
    exists (select from private.event_removals where event_id = p_event.id and profile_id = p_rider)
    or exists (
      select from public.social_event_invitations
      where event_id = p_event.id and profile_id = p_rider and status = 'revoked'))
  then
    raise exception 'forbidden' using detail = 'The author doesn''t want this rider to come.';
  elsif private.are_friends(p_inviter, p_rider) then
    return;
  elsif p_club is null then
    raise exception 'invite_contacts_only';
  elsif private.club_role(p_club, p_inviter) is null or private.club_role(p_club, p_rider) is null then
    raise exception 'club_members_changed';
  end if;
end $$;

create function private.people_of(p_people jsonb) returns table (id uuid, club_id uuid)
language plpgsql stable security definer set search_path = '' as $$
begin
  -- Each of them is looked up.
  if jsonb_array_length(p_people) > 100 then
    raise exception 'invitation_limit';
  end if;
  return query select * from jsonb_to_recordset(p_people) as _ (id uuid, club_id uuid);
end $$;
comment on function private.people_of is 'Whom a request invites, as friends or as members of a club.';

drop function private.invite_to_event(public.social_events, uuid, jsonb);
create function private.invite_to_event(
  p_event public.social_events, p_inviter uuid, p_people jsonb, p_stranger uuid default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  inviter text := (select name from public.profiles where id = p_inviter);
  person record;
begin
  -- In one order for all, so that two requests never wait for each other.
  for person in
    select distinct on (id) id, club_id from private.people_of(p_people) order by id
  loop
    continue when private.in_event_company(p_event.id, person.id);
    if person.id is distinct from p_stranger then
      perform private.assert_invitable(p_event, p_inviter, person.id, person.club_id);
    elsif private.is_blocked(p_inviter, person.id) then
      raise exception 'blocked';
    end if;
    insert into public.social_event_invitations as i (event_id, profile_id)
      values (p_event.id, person.id)
      on conflict (event_id, profile_id) do update set status = 'pending', created_at = now()
        where i.status <> 'pending';
    if found then
      perform private.count_asking(p_inviter, concat('event ', p_event.id, person.id));
      perform private.notify(
        person.id, 'invitation', p_inviter, jsonb_build_object('event_id', p_event.id), p_event.title,
        inviter || ' приглашает: ' || private.event_when(p_event));
    end if;
  end loop;
  insert into private.event_clubs (event_id, club_id)
    select distinct p_event.id, club_id from private.people_of(p_people)
    where club_id is not null and private.club_role(club_id, p_inviter) is not null
    on conflict do nothing;
end $$;
comment on function private.invite_to_event is
  'Friends, members of own clubs, and one rider whom the inviter doesn''t know yet.';

create or replace function public.club_invite_event(
  p_command uuid, p_event uuid, p_people jsonb, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  perform private.assert_may_gather(account);
  if not private.is_new_command(account, p_command, jsonb_build_array(p_event, p_people)) then
    return '{"ok": true}';
  end if;
  select * into event from public.social_events where id = p_event for share;
  if event.id is null or not private.may_bring_others(event, account) then
    raise exception 'forbidden';
  elsif event.status = 'cancelled' or event.closes_at <= now() then
    raise exception 'event_closed';
  end if;
  perform private.invite_to_event(event, account, p_people);
  return '{"ok": true}';
end $$;

create function private.has_enough_ahead(p_author uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  -- Every phone reads all that lie ahead.
  select 50 <= count(*) from public.social_events
    where author_id = p_author and status = 'published' and closes_at > now()
$$;

-- How many an author publishes on one day is now counted for the phone, see `private.count_today`.
alter table private.event_saves drop column created_at;
create or replace function private.publish_event(p_account uuid, p_id uuid, p_input jsonb, p_people jsonb)
returns public.social_events language plpgsql security definer set search_path = '' as $$
declare
  published public.social_events;
  -- An outing can be proposed to a rider whom one would like to know.
  stranger constant uuid := (
    select id from private.people_of(p_people)
    where club_id is null and p_input ->> 'audience' <> 'friends' and not private.are_friends(p_account, id)
    order by id limit 1);
  -- This one is among them, and so are those that are cancelled or deleted by now.
  of_today constant bigint := private.count_today(p_account, 'publish');
begin
  perform private.assert_may_gather(p_account);
  if (p_input ->> 'starts_at')::timestamptz <= now() then
    raise exception 'event_closed';
  elsif exists (select from public.social_events where id = p_id) then
    raise exception 'revision_conflict';
  elsif p_input ->> 'audience' = 'invite' and jsonb_array_length(p_people) = 0 then
    raise exception 'invitees_required';
  elsif of_today > 50 or private.has_enough_ahead(p_account) then
    raise exception 'event_limit';
  end if;
  if stranger is not null then
    perform private.count_asking(p_account, 'event ' || stranger);
  end if;
  published := private.write_event(p_id, p_account, 1, p_input);
  perform private.invite_to_event(published, p_account, p_people, stranger);
  -- Whoever publishes one after another doesn't ring at everybody's door each time.
  if published.audience = 'everyone' and published.kind = 'ride' and of_today <= 5 then
    perform private.announce_event(published);
  end if;
  return published;
end $$;

create or replace function public.social_save_event_v2(p_id uuid, p_input jsonb, p_expected_revision integer)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
  people jsonb;
begin
  select coalesce(jsonb_agg(jsonb_build_object('id', id)), '[]') into people
    from jsonb_array_elements_text(coalesce(p_input -> 'invitees', '[]')) id;
  if (case when p_input ->> 'audience' <> 'friends' then 1 else 0 end) < (
    select count(distinct id) from private.people_of(people) where not private.are_friends(account, id))
  then
    raise exception 'friends_only';
  end if;
  return private.save_event(account, p_id, p_input, p_expected_revision, people);
end $$;
