-- How authors publish and change their events, and how riders are invited.

create table private.event_saves (
  event_id uuid not null,
  revision integer not null,
  author_id uuid not null references public.profiles on delete cascade,
  request text not null,
  primary key (event_id, revision)
);
alter table private.event_saves enable row level security;
create index on private.event_saves (author_id);
comment on table private.event_saves is
  'What each revision was made of, so that a repeated save is known by its content. Stays when the event goes: its id never serves another one.';

create table private.event_clubs (
  event_id uuid not null references public.social_events on delete cascade,
  club_id uuid not null references private.clubs on delete cascade,
  primary key (event_id, club_id)
);
alter table private.event_clubs enable row level security;
create index on private.event_clubs (club_id);
comment on table private.event_clubs is 'Clubs whose members were invited to an event as such.';

create or replace function private.club_events(p_club uuid, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(
    jsonb_agg(jsonb_build_object('id', id, 'title', title, 'starts_at', starts_at) order by starts_at, id), '[]')
  from public.social_events
  where id in (select event_id from private.event_clubs where club_id = p_club)
    and status = 'published' and closes_at > now() and private.can_see_event(id, p_viewer)
$$;
comment on function private.club_events is
  'The coming outings of a club that this member may see: [{id, title, starts_at}], the next one first.';

-- Invitations -----------------------------------------------------------------------------------

create function private.assert_invitable(
  p_event public.social_events, p_inviter uuid, p_rider uuid, p_club uuid
) returns void language plpgsql stable security definer set search_path = '' as $$
begin
  if private.is_blocked(p_inviter, p_rider) or private.is_blocked(p_event.author_id, p_rider) then
    raise exception 'blocked';
  elsif p_event.audience = 'friends' and not private.are_friends(p_event.author_id, p_rider) then
    raise exception 'friends_only';
  elsif private.are_friends(p_inviter, p_rider) then
    return;
  elsif p_club is null then
    raise exception 'invite_contacts_only';
  elsif private.club_role(p_club, p_inviter) is null or private.club_role(p_club, p_rider) is null then
    raise exception 'club_members_changed';
  end if;
end $$;

create function private.invite_to_event(p_event public.social_events, p_inviter uuid, p_people jsonb)
returns void language plpgsql security definer set search_path = '' as $$
declare
  inviter text := (select name from public.profiles where id = p_inviter);
  person record;
begin
  if jsonb_array_length(p_people) > 100 then
    raise exception 'invitation_limit';
  end if;
  -- In one order for all, so that two requests never wait for each other.
  for person in
    select distinct on (id) id, club_id from jsonb_to_recordset(p_people) as _ (id uuid, club_id uuid) order by id
  loop
    continue when private.in_event_company(p_event.id, person.id);
    perform private.assert_invitable(p_event, p_inviter, person.id, person.club_id);
    if p_inviter <> p_event.author_id and exists (
      select from public.social_event_invitations
      where event_id = p_event.id and profile_id = person.id and status = 'revoked')
    then
      raise exception 'forbidden' using detail = 'The author has taken the invitation back.';
    end if;
    insert into public.social_event_invitations as i (event_id, profile_id)
      values (p_event.id, person.id)
      on conflict (event_id, profile_id) do update set status = 'pending', created_at = now()
        where i.status <> 'pending';
    if found then
      perform private.notify(
        person.id, 'invitation', p_inviter, jsonb_build_object('event_id', p_event.id), p_event.title,
        inviter || ' приглашает: ' || private.event_when(p_event));
    end if;
  end loop;
  insert into private.event_clubs (event_id, club_id)
    select distinct p_event.id, club_id from jsonb_to_recordset(p_people) as _ (club_id uuid)
    where club_id is not null and private.club_role(club_id, p_inviter) is not null
    on conflict do nothing;
end $$;

create function public.club_invite_event(p_command uuid, p_event uuid, p_people jsonb, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  perform private.assert_may_gather(account);
  if not private.is_new_command(account, p_command, jsonb_build_array(p_event, p_people)) then
    return '{"ok": true}';
  end if;
  select * into event from public.social_events where id = p_event for share;
  if event.author_id is distinct from account and (
    event.kind is distinct from 'ride' or event.management_kind = 'guide'
    or not private.in_event_company(p_event, account) and not exists (
      select from public.social_event_invitations
      where event_id = p_event and profile_id = account and status in ('pending', 'accepted')))
  then
    raise exception 'forbidden';
  elsif event.status = 'cancelled' or event.closes_at <= now() then
    raise exception 'event_closed';
  end if;
  perform private.invite_to_event(event, account, p_people);
  return '{"ok": true}';
end $$;
comment on function public.club_invite_event is
  'Invites friends and members of own clubs. On outings whoever goes or is invited may bring others.';

-- Publishing and editing ------------------------------------------------------------------------

create function private.write_event(
  p_id uuid, p_author uuid, p_revision integer, p_input jsonb
) returns public.social_events language plpgsql security definer set search_path = '' as $$
declare
  input public.social_events := jsonb_populate_record(null::public.social_events, p_input);
  saved public.social_events;
begin
  insert into public.social_events as e (
      id, author_id, revision, kind, audience, title, description, organizer, official_url, gpx_url,
      region, city, meeting_area, public_lat, public_lng, location_precision,
      starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain)
    values (
      p_id, p_author, p_revision, input.kind, input.audience, input.title, coalesce(input.description, ''),
      nullif(input.organizer, ''), nullif(input.official_url, ''), nullif(input.gpx_url, ''),
      input.region, input.city, input.meeting_area, input.public_lat, input.public_lng,
      coalesce(input.location_precision, 'area'), input.starts_at, input.duration_minutes,
      coalesce(input.timezone, 'Europe/Moscow'), input.discipline, input.experiences, input.pace, input.terrain)
    on conflict (id) do update set
      status = 'published', revision = excluded.revision, kind = excluded.kind, title = excluded.title,
      description = excluded.description, organizer = excluded.organizer,
      official_url = excluded.official_url, gpx_url = excluded.gpx_url, region = excluded.region,
      city = excluded.city, meeting_area = excluded.meeting_area, public_lat = excluded.public_lat,
      public_lng = excluded.public_lng, location_precision = excluded.location_precision,
      starts_at = excluded.starts_at, duration_minutes = excluded.duration_minutes,
      timezone = excluded.timezone, discipline = excluded.discipline, experiences = excluded.experiences,
      pace = excluded.pace, terrain = excluded.terrain
    returning * into saved;
  insert into public.social_event_meetings (event_id, meeting_details, latitude, longitude)
    values (p_id, coalesce(p_input ->> 'meeting_details', ''),
      (p_input ->> 'meeting_lat')::double precision, (p_input ->> 'meeting_lng')::double precision)
    on conflict (event_id) do update set
      meeting_details = excluded.meeting_details,
      latitude = excluded.latitude, longitude = excluded.longitude;
  return saved;
end $$;

create function private.is_repeated_save(
  p_account uuid, p_id uuid, p_revision integer, p_input jsonb
) returns boolean language plpgsql security definer set search_path = '' as $$
declare
  earlier private.event_saves;
begin
  -- Waits while the same save is being carried out by another request.
  insert into private.event_saves values (p_id, p_revision, p_account, md5(p_input::text))
    on conflict do nothing;
  if found then
    return false;
  end if;
  select * into earlier from private.event_saves where event_id = p_id and revision = p_revision;
  if earlier.author_id <> p_account then
    raise exception 'forbidden';
  elsif earlier.request <> md5(p_input::text)
    or not exists (select from public.social_events where id = p_id)
  then
    raise exception 'revision_conflict';
  end if;
  return true;
end $$;
comment on function private.is_repeated_save is
  'True when this very content has made this revision: its answer was lost. Other content is a conflict.';

create function private.assert_changeable(
  p_event public.social_events, p_account uuid, p_expected_revision integer
) returns void language plpgsql stable set search_path = '' as $$
begin
  if p_event.id is null then
    raise exception 'revision_conflict' using detail = 'The event has been deleted.';
  elsif p_event.author_id <> p_account or p_event.management_kind = 'guide' then
    raise exception 'forbidden';
  elsif p_event.revision is distinct from p_expected_revision then
    raise exception 'revision_conflict';
  end if;
end $$;

create function private.publish_event(p_account uuid, p_id uuid, p_input jsonb, p_people jsonb)
returns public.social_events language plpgsql security definer set search_path = '' as $$
declare
  published public.social_events;
begin
  perform private.assert_may_gather(p_account);
  if (p_input ->> 'starts_at')::timestamptz <= now() then
    raise exception 'event_closed';
  elsif exists (select from public.social_events where id = p_id) then
    raise exception 'revision_conflict';
  elsif p_input ->> 'audience' = 'invite' and jsonb_array_length(p_people) = 0 then
    raise exception 'invitees_required';
  elsif 50 <= (
    select count(*) from public.social_events
    where author_id = p_account and status = 'published' and closes_at > now())
  then
    -- Every phone reads all that lie ahead.
    raise exception 'event_limit';
  end if;
  published := private.write_event(p_id, p_account, 1, p_input);
  perform private.invite_to_event(published, p_account, p_people);
  -- Whoever publishes one after another doesn't ring at everybody's door each time.
  if published.audience = 'everyone' and published.kind = 'ride' and 5 >= (
    select count(*) from public.social_events
    where author_id = p_account and created_at > now() - interval '1 day')
  then
    perform private.announce_event(published);
  end if;
  return published;
end $$;

create function private.edit_event(p_account uuid, p_id uuid, p_input jsonb, p_expected_revision integer)
returns public.social_events language plpgsql security definer set search_path = '' as $$
declare
  old public.social_events;
  old_meeting public.social_event_meetings;
  edited public.social_events;
begin
  select * into old from public.social_events where id = p_id for update;
  perform private.assert_changeable(old, p_account, p_expected_revision);
  if old.status = 'cancelled' or old.closes_at <= now() then
    raise exception 'event_closed';
  elsif p_input ->> 'audience' <> old.audience then
    raise exception 'audience_immutable';
  end if;
  select * into old_meeting from public.social_event_meetings where event_id = p_id;
  edited := private.write_event(p_id, p_account, old.revision + 1, p_input);
  if edited.closes_at <= now() then
    raise exception 'event_closed';
  end if;
  if (edited.starts_at, edited.timezone) is distinct from (old.starts_at, old.timezone) then
    perform private.tell_event_company(edited, 'changed', 'Новое время: ' || private.event_when(edited));
  elsif (edited.city, edited.meeting_area, edited.public_lat, edited.public_lng)
      is distinct from (old.city, old.meeting_area, old.public_lat, old.public_lng)
    or old_meeting is distinct from (select m from public.social_event_meetings m where event_id = p_id)
  then
    perform private.tell_event_company(edited, 'changed', 'Изменилось место встречи');
  end if;
  return edited;
end $$;

create function private.save_event(
  p_account uuid, p_id uuid, p_input jsonb, p_expected_revision integer, p_people jsonb
) returns jsonb language plpgsql security definer set search_path = '' as $$
begin
  if private.is_repeated_save(p_account, p_id, coalesce(p_expected_revision, 0) + 1, p_input) then
    return (select to_jsonb(e) from public.social_events e where id = p_id);
  elsif p_expected_revision is null then
    return to_jsonb(private.publish_event(p_account, p_id, p_input, p_people));
  end if;
  return to_jsonb(private.edit_event(p_account, p_id, p_input, p_expected_revision));
end $$;

create function public.social_save_event_v2(p_id uuid, p_input jsonb, p_expected_revision integer)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
  people jsonb;
begin
  select coalesce(jsonb_agg(jsonb_build_object('id', id)), '[]') into people
    from jsonb_array_elements_text(coalesce(p_input -> 'invitees', '[]')) id;
  if exists (
    select from jsonb_to_recordset(people) as _ (id uuid) where not private.are_friends(account, id))
  then
    raise exception 'friends_only';
  end if;
  return private.save_event(account, p_id, p_input, p_expected_revision, people);
end $$;
comment on function public.social_save_event_v2 is
  'Publishes an event (without an expected revision) or changes it, and answers its row. Repeated, it answers the same.';

create function public.club_save_event(
  p_id uuid, p_input jsonb, p_expected_revision integer, p_people jsonb
) returns jsonb language sql security definer set search_path = '' as $$
  select private.save_event(private.account(), p_id, p_input, p_expected_revision, p_people)
$$;
comment on function public.club_save_event is 'As social_save_event_v2, also for members of own clubs.';

-- Cancelling, restoring, deleting ---------------------------------------------------------------

create function public.social_cancel_event(p_event_id uuid, p_expected_revision integer)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
  event public.social_events;
begin
  select * into event from public.social_events where id = p_event_id for update;
  -- The answer of the first call was lost.
  if event.author_id = account and event.status = 'cancelled' and event.revision = p_expected_revision + 1 then
    return to_jsonb(event);
  end if;
  perform private.assert_changeable(event, account, p_expected_revision);
  if event.status = 'cancelled' then
    return to_jsonb(event);
  end if;
  update public.social_events set status = 'cancelled', revision = revision + 1
    where id = p_event_id returning * into event;
  if event.closes_at > now() then
    perform private.tell_event_company(event, 'cancelled', 'Отменено: ' || private.event_when(event));
  end if;
  return to_jsonb(event);
end $$;
comment on function public.social_cancel_event is 'Answers the cancelled row, whose new revision a deletion needs.';

create function public.social_restore_event(
  p_id uuid, p_input jsonb, p_expected_revision integer, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  if private.is_repeated_save(account, p_id, p_expected_revision + 1, p_input) then
    return (select to_jsonb(e) from public.social_events e where id = p_id);
  end if;
  select * into event from public.social_events where id = p_id for update;
  perform private.assert_changeable(event, account, p_expected_revision);
  if event.status <> 'cancelled' or event.kind <> 'ride' then
    raise exception 'event_not_cancelled';
  elsif p_input ->> 'audience' <> event.audience then
    raise exception 'audience_immutable';
  end if;
  event := private.write_event(p_id, account, event.revision + 1, p_input);
  if event.closes_at <= now() then
    raise exception 'event_closed';
  end if;
  perform private.tell_event_company(event, 'changed', 'Снова в планах: ' || private.event_when(event));
  return to_jsonb(event);
end $$;
comment on function public.social_restore_event is 'A cancelled outing takes place after all: with its company, invitations and chat.';

create function public.social_delete_cancelled_event(
  p_event_id uuid, p_expected_revision integer, p_expected_owner uuid
) returns boolean language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  event public.social_events;
begin
  select * into event from public.social_events where id = p_event_id for update;
  if not found then
    -- The answer of the first call was lost.
    return exists (select from private.event_saves where event_id = p_event_id and author_id = account);
  end if;
  perform private.assert_changeable(event, account, p_expected_revision);
  if event.status <> 'cancelled' then
    raise exception 'event_not_cancelled';
  end if;
  delete from public.social_events where id = p_event_id;
  return true;
end $$;
comment on function public.social_delete_cancelled_event is
  'All that refers to the event goes with it. An area whose data can''t go yet adds a trigger "before delete" that refuses, as with "event_media_busy".';

create function private.drop_event_notifications() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Only news of a cancellation still tells something when the event is gone.
  delete from public.social_notifications
    where kind in ('discovery', 'invitation', 'changed') and target = jsonb_build_object('event_id', old.id);
  return old;
end $$;
create trigger drop_event_notifications after delete on public.social_events
  for each row execute function private.drop_event_notifications();

grant execute on function public.club_invite_event, public.social_save_event_v2, public.club_save_event,
  public.social_cancel_event, public.social_restore_event, public.social_delete_cancelled_event
  to authenticated;

-- Events and complaints -------------------------------------------------------------------------

create function private.reported_event(p_id text, out author_id uuid, out content text)
language sql stable security definer set search_path = '' as $$
  select e.author_id, concat_ws(E'\n', title, nullif(description, ''), meeting_area, terrain, pace, organizer)
  from public.social_events e where id::text = p_id
$$;

create function private.remove_reported_event(p_id text) returns void
language sql security definer set search_path = '' as $$
  delete from public.social_events where id::text = p_id
$$;
insert into private.reportable_kinds (kind, reader, remover) values
  ('event', 'reported_event', 'remove_reported_event');
