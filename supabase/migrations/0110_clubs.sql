-- Rider clubs: who belongs to them, who asks to, and who runs them.

create table private.clubs (
  id uuid primary key,
  name text not null check (private.visible_text(name) <> '' and char_length(name) <= 80),
  description text not null default '' check (char_length(description) <= 2000),
  city text not null default '' check (char_length(city) <= 100),
  location jsonb,
  discipline text not null check (discipline in ('enduro', 'mx', 'both')),
  admission text not null check (admission in ('request', 'invite')),
  avatar_path text,
  member_count integer not null default 0,
  revision integer not null default 1,
  created_at timestamptz not null default now()
);
alter table private.clubs enable row level security;
create index on private.clubs (member_count desc, id);
comment on table private.clubs is 'A club lives as long as it has members: see private.keep_club_led.';
comment on column private.clubs.revision is 'Counts the changes of what the club says about itself.';

create trigger check_public_texts after insert or update on private.clubs
  for each row execute function private.check_public_texts('name', 'description');

create table private.club_members (
  club_id uuid not null references private.clubs on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  role text not null default 'member' check (role in ('owner', 'admin', 'member')),
  joined_at timestamptz not null default clock_timestamp(),
  primary key (club_id, profile_id)
);
alter table private.club_members enable row level security;
create index on private.club_members (profile_id);
create unique index club_members_one_owner on private.club_members (club_id) where role = 'owner';

create table private.club_requests (
  club_id uuid not null references private.clubs on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  -- An invitation goes with the account that sent it: without a sender it would be a request.
  invited_by uuid references public.profiles on delete cascade,
  kind text not null generated always as (
    case when invited_by is null then 'request' else 'invite' end) stored,
  revision bigint not null generated always as identity,
  created_at timestamptz not null default clock_timestamp(),
  primary key (club_id, profile_id)
);
alter table private.club_requests enable row level security;
create index on private.club_requests (profile_id);
create index on private.club_requests (invited_by);
comment on table private.club_requests is
  'What waits for an answer: of the club when the rider asked, of the rider when the club invited.';

-- What other areas ask ----------------------------------------------------------------------------

create function private.club_role(club uuid, rider uuid) returns text
language sql stable security definer set search_path = '' as $$
  select role from private.club_members where club_id = club and profile_id = rider
$$;
comment on function private.club_role is '"owner", "admin", "member", or null for everybody else.';
-- Policies ask it too, and these run as the rider.
grant execute on function private.club_role to authenticated;

create function private.club_events(p_club uuid, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select '[]'::jsonb
$$;
comment on function private.club_events is
  'The coming outings of a club that this member may see: [{id, title, starts_at}], the next one first. Clubs know no events: the migration that brings those replaces this function.';

-- Commands that arrive twice ----------------------------------------------------------------------

create table private.commands (
  account_id uuid not null references public.profiles on delete cascade,
  command_id uuid not null,
  request text not null,
  created_at timestamptz not null default now(),
  primary key (account_id, command_id)
);
alter table private.commands enable row level security;
create index on private.commands (created_at);

create function private.is_new_command(p_account uuid, p_command uuid, p_request jsonb)
returns boolean language plpgsql security definer set search_path = '' as $$
begin
  -- Waits while the same command is being carried out by another request.
  insert into private.commands (account_id, command_id, request)
    values (p_account, p_command, md5(p_request::text)) on conflict do nothing;
  if found then
    return true;
  elsif not exists (
    select from private.commands
    where account_id = p_account and command_id = p_command and request = md5(p_request::text))
  then
    raise exception 'command_conflict';
  end if;
  return false;
end $$;
comment on function private.is_new_command is
  'False when this command has been carried out: its answer was lost, and the caller gets it again. A command that fails is forgotten with its transaction.';

create function private.forget_old_commands() returns void
language sql security definer set search_path = '' as $$
  delete from private.commands where created_at < now() - interval '7 days'
$$;
insert into private.upkeep_steps values ('forget_old_commands');

-- Clubs stay in order by themselves ---------------------------------------------------------------

create function private.keep_club_led() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  club uuid := case when tg_op = 'INSERT' then new.club_id else old.club_id end;
begin
  update private.clubs set member_count = member_count + case when tg_op = 'INSERT' then 1 else -1 end
    where id = club;
  if tg_op = 'DELETE' and found then
    delete from private.clubs where id = club and member_count = 0;
    -- Only the end of an account takes an owner away. The club goes on with whoever knows it best.
    if not found and old.role = 'owner' then
      update private.club_members set role = 'owner' where club_id = club and profile_id = (
        select profile_id from private.club_members where club_id = club
        order by role = 'admin' desc, joined_at, profile_id limit 1);
    end if;
  end if;
  return null;
end $$;
create trigger keep_club_led after insert or delete on private.club_members
  for each row execute function private.keep_club_led();

create function private.abandon_club_files() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.abandoned_folders (bucket_id, folder) values ('club-avatars', old.id::text)
    on conflict do nothing;
  return null;
end $$;
create trigger abandon_club_files after delete on private.clubs
  for each row execute function private.abandon_club_files();

create function private.settle_club_notifications() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.social_notifications set read_at = now()
    where read_at is null and target = jsonb_build_object('club_id', old.club_id)
      and (kind = 'club_request' and actor_id = old.profile_id
        or kind = 'club_invite' and recipient_id = old.profile_id);
  return null;
end $$;
comment on function private.settle_club_notifications is
  'Nobody is asked any more for an answer that has been given.';
create trigger settle_club_notifications after delete on private.club_requests
  for each row execute function private.settle_club_notifications();

create function private.end_club_requests_between() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.club_requests r
    using (values (new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id)) pair (rider, other)
    where r.profile_id = pair.rider
      and (r.invited_by = pair.other or private.club_role(r.club_id, pair.other) = 'owner');
  return null;
end $$;
create trigger end_club_requests after insert on public.rider_blocks
  for each row execute function private.end_club_requests_between();

-- What riders see ---------------------------------------------------------------------------------

create function private.barred_clubs(p_viewer uuid) returns uuid[]
language sql stable security definer set search_path = '' as $$
  select array(
    select o.club_id
    from public.rider_blocks b
    join private.club_members o on o.role = 'owner'
      and o.profile_id = case when b.blocker_id = p_viewer then b.blocked_id else b.blocker_id end
    where p_viewer in (b.blocker_id, b.blocked_id) and private.club_role(o.club_id, p_viewer) is null)
$$;
comment on function private.barred_clubs is
  'Clubs whose owner blocks the viewer, or is blocked by them. Members stay until they leave.';

create function private.club_row(p_club private.clubs, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', p_club.id, 'name', p_club.name, 'avatar_path', p_club.avatar_path, 'city', p_club.city,
    'location', p_club.location, 'member_count', p_club.member_count, 'admission', p_club.admission,
    'role', private.club_role(p_club.id, p_viewer),
    'request_status', case when r.kind is not null then 'pending' end, 'request_kind', r.kind)
  from (select) one_row
  left join private.club_requests r on r.club_id = p_club.id and r.profile_id = p_viewer
$$;

create function private.same_place(a text, b text) returns boolean
language sql immutable set search_path = '' as $$
  select private.search_text(a) = private.search_text(b)
$$;

create function private.find_clubs(
  p_viewer uuid, p_query text, p_mine boolean, p_city text, p_place jsonb, p_discipline text,
  p_offset integer
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  search text := btrim(private.search_text(coalesce(p_query, '')));
  barred uuid[] := private.barred_clubs(p_viewer);
begin
  return coalesce((
    select jsonb_agg(private.club_row(found.club, p_viewer) order by found.position)
    from (
      select c as club, row_number() over (order by c.member_count desc, c.id) as position
      from private.clubs c
      where c.id <> all (barred)
        and (search = '' or strpos(private.search_text(c.name), search) > 0)
        and (not coalesce(p_mine, false) or c.id in (
          select club_id from private.club_members where profile_id = p_viewer
          union all select club_id from private.club_requests where profile_id = p_viewer))
        and (coalesce(btrim(p_city), '') = '' or private.same_place(c.city, p_city))
        and (coalesce(p_discipline, '') = '' or c.discipline in (p_discipline, 'both'))
        -- A place without a town is a whole region.
        and (jsonb_typeof(p_place) is distinct from 'object' or c.location is not null
          and (coalesce(p_place ->> 'city', '') = ''
            or private.same_place(c.location ->> 'city', p_place ->> 'city'))
          and private.same_place(c.location ->> 'region', p_place ->> 'region')
          and coalesce(private.same_place(c.location ->> 'country', p_place ->> 'country'), true))
      order by position
      offset greatest(p_offset, 0) limit 30
    ) found
  ), '[]');
end $$;

create function public.club_directory(
  p_query text, p_mine boolean, p_city text, p_discipline text, p_offset integer
) returns jsonb language sql stable security definer set search_path = '' as $$
  select private.find_clubs(private.account(), p_query, p_mine, p_city, null, p_discipline, p_offset)
$$;

create function public.club_directory_v2(
  p_query text, p_mine boolean, p_place jsonb, p_discipline text, p_offset integer
) returns jsonb language sql stable security definer set search_path = '' as $$
  select private.find_clubs(private.account(), p_query, p_mine, null, p_place, p_discipline, p_offset)
$$;
comment on function public.club_directory_v2 is
  'Up to 30 clubs, the largest first; fewer are the last. "Mine" are also those that the rider may yet join.';

create function public.club_largest() returns jsonb
language sql stable security definer set search_path = '' as $$
  select private.find_clubs(private.account(), null, false, null, null, null, 0)
$$;

create function public.club_badges(p_profiles uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if cardinality(p_profiles) > 100 then
    raise exception 'limit_exceeded';
  end if;
  return coalesce((
    select jsonb_agg(
      jsonb_build_object(
        'profile_id', m.profile_id, 'id', c.id, 'name', c.name, 'avatar_path', c.avatar_path)
      order by m.profile_id, m.joined_at, c.id)
    from private.club_members m join private.clubs c on c.id = m.club_id
    where m.profile_id = any (p_profiles) and not private.is_blocked(account, m.profile_id)
  ), '[]');
end $$;

create function private.club_people(p_club uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_agg(
    jsonb_build_object('profile_id', p.id, 'name', p.name, 'avatar_url', p.avatar_url, 'role', m.role)
    order by array_position('{owner,admin,member}', m.role), m.joined_at, p.id)
  from private.club_members m join public.profiles p on p.id = m.profile_id
  where m.club_id = p_club
$$;

create function private.open_club_requests(p_club uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(
    jsonb_build_object('profile_id', p.id, 'name', p.name, 'avatar_url', p.avatar_url,
      'kind', r.kind, 'revision', r.revision)
    order by r.revision), '[]')
  from private.club_requests r join public.profiles p on p.id = r.profile_id
  where r.club_id = p_club
$$;

create function public.club_snapshot(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  club private.clubs;
  own_role text := private.club_role(p_id, account);
begin
  select * into club from private.clubs where id = p_id;
  if not found then
    raise exception 'club_not_found';
  elsif p_id = any (private.barred_clubs(account)) then
    raise exception 'forbidden';
  end if;
  return to_jsonb(club) - 'created_at'
    || jsonb_build_object(
      'role', own_role,
      'owner', (
        select jsonb_build_object('id', p.id, 'name', p.name, 'avatar_url', p.avatar_url)
        from private.club_members m join public.profiles p on p.id = m.profile_id
        where m.club_id = p_id and m.role = 'owner'),
      'request', (
        select jsonb_build_object('status', 'pending', 'kind', kind, 'revision', revision)
        from private.club_requests where club_id = p_id and profile_id = account))
    || case when own_role is null then '{}' else jsonb_build_object(
      'members', private.club_people(p_id), 'events', private.club_events(p_id, account)) end
    || case when own_role in ('owner', 'admin')
      then jsonb_build_object('requests', private.open_club_requests(p_id)) else '{}' end;
end $$;

-- What a club says about itself -------------------------------------------------------------------

create function private.assert_may_gather(p_account uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  state jsonb := private.community_state(p_account);
begin
  if not (state -> 'phone_verified')::boolean then
    raise exception 'phone_verification_required';
  elsif (state -> 'suspended')::boolean then
    raise exception 'forbidden';
  end if;
end $$;
comment on function private.assert_may_gather is
  'For acts that reach riders who didn''t ask for them: only with a confirmed phone, and not while suspended.';

create function private.club_location(p_input jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  place jsonb := p_input -> 'location';
begin
  if jsonb_typeof(place) is distinct from 'object' then
    return null;
  end if;
  if jsonb_typeof(place -> 'latitude') is distinct from 'number'
    or jsonb_typeof(place -> 'longitude') is distinct from 'number'
    or abs((place ->> 'latitude')::numeric) > 90 or abs((place ->> 'longitude')::numeric) > 180
    or coalesce(btrim(place ->> 'city'), '') = '' or coalesce(btrim(place ->> 'region'), '') = ''
    or place ->> 'city' is distinct from p_input ->> 'city'
    or not private.fits(array[place ->> 'city', place ->> 'region',
      coalesce(place ->> 'country', ''), coalesce(place ->> 'label', '')], 4, 200)
  then
    raise exception 'invalid_location';
  end if;
  return (
    select jsonb_object_agg(field, place -> field)
    from unnest('{latitude,longitude,city,region,country,label}'::text[]) field);
end $$;

create function private.assert_club_picture(p_club uuid, p_path text) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not exists (
    select from storage.objects
    where bucket_id = 'club-avatars' and name = p_path and starts_with(name, p_club || '/'))
  then
    raise exception 'invalid_avatar';
  end if;
end $$;

create function private.write_club(p_account uuid, p_id uuid, p_action text, p_input jsonb)
returns void language plpgsql security definer set search_path = '' as $$
declare
  place jsonb := private.club_location(p_input);
  -- A name is one line, whatever was pasted.
  new_name text := btrim(regexp_replace(p_input ->> 'name', '[[:cntrl:]\u2028\u2029]+', ' ', 'g'));
  club private.clubs;
begin
  if p_action = 'create' then
    if place is null then
      raise exception 'invalid_location';
    elsif (select count(*) from private.club_members where profile_id = p_account and role = 'owner') >= 20
    then
      raise exception 'club_limit';
    end if;
    insert into private.clubs (id, name, description, city, location, discipline, admission)
      values (p_id, new_name, coalesce(p_input ->> 'description', ''), place ->> 'city', place,
        p_input ->> 'discipline', p_input ->> 'admission')
      on conflict do nothing;
    if not found then
      raise exception 'club_conflict';
    end if;
    insert into private.club_members (club_id, profile_id, role) values (p_id, p_account, 'owner');
    return;
  end if;

  select * into club from private.clubs where id = p_id for update;
  if not found then
    raise exception 'club_not_found';
  elsif coalesce(private.club_role(p_id, p_account), 'member') = 'member' then
    raise exception 'forbidden';
  elsif p_input ->> 'revision' is distinct from club.revision::text then
    raise exception 'club_conflict';
  end if;
  if p_input ? 'avatar_path' then
    perform private.assert_club_picture(p_id, p_input ->> 'avatar_path');
  end if;
  update private.clubs set
      name = new_name, description = coalesce(p_input ->> 'description', ''), location = place,
      city = coalesce(p_input ->> 'city', ''), discipline = p_input ->> 'discipline',
      admission = p_input ->> 'admission',
      avatar_path = coalesce(p_input ->> 'avatar_path', avatar_path), revision = revision + 1
    where id = p_id;
end $$;

create function public.club_save_v2(
  p_command uuid, p_id uuid, p_action text, p_input jsonb, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if p_action not in ('create', 'edit') then
    raise exception 'invalid_action';
  end if;
  if private.is_new_command(account, p_command, jsonb_build_array(p_id, p_action, p_input)) then
    perform private.assert_may_gather(account);
    perform private.write_club(account, p_id, p_action, p_input);
  end if;
  return '{"ok": true}';
end $$;

-- Who belongs to a club ---------------------------------------------------------------------------

create function private.tell_of_club(
  p_recipient uuid, p_kind text, p_actor uuid, p_club private.clubs, p_body text
) returns void language sql security definer set search_path = '' as $$
  select private.notify(
    p_recipient, p_kind, p_actor, jsonb_build_object('club_id', p_club.id), p_club.name,
    format(p_body, name))
  from public.profiles where id = p_actor
$$;
comment on function private.tell_of_club is 'In the text, %s is the name of whoever acts.';

create function private.ask_to_join(p_club private.clubs, p_rider uuid, p_invited_by uuid)
returns void language plpgsql security definer set search_path = '' as $$
begin
  if private.club_role(p_club.id, p_rider) is not null then
    raise exception 'already_member';
  end if;
  insert into private.club_requests (club_id, profile_id, invited_by)
    values (p_club.id, p_rider, p_invited_by) on conflict do nothing;
  if not found then
    raise exception 'request_pending';
  elsif p_invited_by is not null then
    perform private.tell_of_club(p_rider, 'club_invite', p_invited_by, p_club, '%s зовёт в клуб');
  else
    perform private.tell_of_club(profile_id, 'club_request', p_rider, p_club, '%s хочет вступить в клуб')
      from private.club_members where club_id = p_club.id and role in ('owner', 'admin');
  end if;
end $$;

create function private.answer_club_request(
  p_club private.clubs, p_action text, p_account uuid, p_peer uuid, p_revision text
) returns void language plpgsql security definer set search_path = '' as $$
declare
  rider uuid := coalesce(p_peer, p_account);
  -- One takes back what one's own side has asked, and answers what the other side has.
  expected text := case when (p_peer is null) = (p_action = 'cancel') then 'request' else 'invite' end;
  request private.club_requests;
begin
  delete from private.club_requests
    where club_id = p_club.id and profile_id = rider and kind = expected
      and revision::text = p_revision
    returning * into request;
  if not found then
    raise exception 'request_conflict';
  elsif p_action = 'accept' then
    insert into private.club_members (club_id, profile_id) values (p_club.id, rider);
  end if;
  if p_peer is not null and p_action <> 'cancel' then
    perform private.tell_of_club(p_peer, 'club_decision', p_account, p_club,
      case p_action when 'accept' then 'Вас приняли в клуб' else 'Заявку в клуб отклонили' end);
  elsif p_action = 'accept' then
    perform private.tell_of_club(request.invited_by, 'club_decision', rider, p_club, '%s теперь в клубе');
  end if;
end $$;

create function private.change_club_member(
  p_club private.clubs, p_action text, p_account uuid, p_peer uuid
) returns void language plpgsql security definer set search_path = '' as $$
declare
  peer_role text := private.club_role(p_club.id, p_peer);
begin
  if peer_role is null then
    raise exception 'club_members_changed';
  elsif peer_role = 'owner'
    or peer_role = 'admin' and private.club_role(p_club.id, p_account) <> 'owner'
  then
    raise exception 'forbidden';
  end if;
  case p_action
    when 'remove' then
      delete from private.club_members where club_id = p_club.id and profile_id = p_peer;
    when 'transfer' then
      update private.club_members set role = 'admin' where club_id = p_club.id and profile_id = p_account;
      update private.club_members set role = 'owner' where club_id = p_club.id and profile_id = p_peer;
      perform private.tell_of_club(p_peer, 'club_decision', p_account, p_club, 'Теперь вы владелец клуба');
    else
      update private.club_members set role = case p_action when 'promote' then 'admin' else 'member' end
        where club_id = p_club.id and profile_id = p_peer;
  end case;
end $$;

create function private.may_command_club(p_role text, p_action text, p_for_peer boolean)
returns boolean language sql immutable set search_path = '' as $$
  select case
    when p_action in ('request', 'leave') then true
    when p_action in ('accept', 'decline', 'cancel') and not p_for_peer then true
    when p_action in ('accept', 'decline', 'cancel', 'invite', 'remove', 'avatar')
      then coalesce(p_role in ('owner', 'admin'), false)
    when p_action in ('promote', 'demote', 'transfer', 'archive') then coalesce(p_role = 'owner', false)
  end
$$;
comment on function private.may_command_club is 'Null for an action that there isn''t.';

create function private.carry_out_club_command(
  p_account uuid, p_id uuid, p_action text, p_input jsonb
) returns void language plpgsql security definer set search_path = '' as $$
declare
  peer uuid := p_input ->> 'peer';
  club private.clubs;
  own_role text;
  joining uuid := case p_action when 'request' then p_account else coalesce(peer, p_account) end;
begin
  -- Whatever happens to a club happens one after the other.
  select * into club from private.clubs where id = p_id for update;
  if not found then
    raise exception 'club_not_found';
  end if;
  own_role := private.club_role(p_id, p_account);
  if not private.may_command_club(own_role, p_action, peer is not null) then
    raise exception 'forbidden';
  end if;
  if p_action in ('request', 'invite', 'accept') then
    perform private.assert_may_gather(p_account);
    if p_id = any (private.barred_clubs(joining)) then
      raise exception 'blocked';
    end if;
  end if;

  case
    when p_action = 'request' then
      if club.admission <> 'request' then
        raise exception 'forbidden';
      end if;
      perform private.ask_to_join(club, p_account, null);
    when p_action = 'invite' then
      if not private.are_friends(p_account, peer) then
        raise exception 'invite_contacts_only';
      end if;
      perform private.ask_to_join(club, peer, p_account);
    when p_action in ('accept', 'decline', 'cancel') then
      perform private.answer_club_request(club, p_action, p_account, peer, p_input ->> 'revision');
    when p_action = 'leave' then
      if own_role = 'owner' then
        raise exception 'transfer_owner_first';
      end if;
      delete from private.club_members where club_id = p_id and profile_id = p_account;
    when p_action = 'archive' then
      if club.member_count > 1 then
        raise exception 'transfer_owner_first';
      end if;
      delete from private.clubs where id = p_id;
    when p_action = 'avatar' then
      perform private.assert_club_picture(p_id, p_input ->> 'path');
      update private.clubs set avatar_path = p_input ->> 'path', revision = revision + 1 where id = p_id;
    else
      perform private.change_club_member(club, p_action, p_account, peer);
  end case;
end $$;

create function public.club_command(
  p_command uuid, p_id uuid, p_action text, p_input jsonb, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if private.may_command_club('owner', p_action, true) is null then
    raise exception 'invalid_action';
  end if;
  if private.is_new_command(account, p_command, jsonb_build_array(p_id, p_action, p_input)) then
    perform private.carry_out_club_command(account, p_id, p_action, p_input);
  end if;
  return '{"ok": true}';
end $$;
comment on function public.club_command is
  'Joining, answering, leaving and running a club. Who may do what: private.may_command_club.';

grant execute on function public.club_snapshot, public.club_save_v2, public.club_command,
  public.club_directory, public.club_directory_v2, public.club_largest, public.club_badges
  to authenticated;

-- What riders hear of -----------------------------------------------------------------------------

insert into private.notification_kinds (kind, push_type, target_fields) values
  ('club_invite', 'club_invite', '{club_id}'),
  ('club_request', 'club_request', '{club_id}'),
  ('club_decision', 'club_decision', '{club_id}');

-- Pictures ----------------------------------------------------------------------------------------

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('club-avatars', 'club-avatars', true, 5242880, '{image/jpeg}');

create function private.runs_club(p_club text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from private.club_members
    where profile_id = auth.uid() and club_id::text = p_club and role in ('owner', 'admin'))
$$;
grant execute on function private.runs_club to authenticated;

create policy "Those who run a club add its pictures" on storage.objects
  for insert to authenticated with check (bucket_id = 'club-avatars'
    and cardinality(storage.foldername(name)) = 1 and private.runs_club((storage.foldername(name))[1]));
create policy "Those who run a club find its pictures" on storage.objects
  for select to authenticated
  using (bucket_id = 'club-avatars' and private.runs_club((storage.foldername(name))[1]));
