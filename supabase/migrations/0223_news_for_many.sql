-- Who publishes an outing in a big city, or writes to a club of thousands, doesn't wait until all of them
-- have it in their inboxes, and keeps nobody else waiting.

create table private.news_due (
  id bigint generated always as identity primary key,
  recipients uuid[] not null,
  kind text not null references private.notification_kinds,
  actor_id uuid references public.profiles on delete cascade,
  target jsonb not null,
  title text not null,
  body text not null,
  message_id uuid
);
alter table private.news_due enable row level security;
create index on private.news_due (actor_id);
comment on table private.news_due is 'News on their way to many inboxes. Whoever sends the pushes writes them.';

create function private.write_news(p_news private.news_due) returns void
language plpgsql security definer set search_path = '' as $$
declare
  kept constant integer := (select unread_kept from private.notification_kinds where kind = p_news.kind);
begin
  delete from public.social_notifications where id in (
    select id
    from (
      select id, body, row_number() over (partition by recipient_id order by created_at desc) as place
      from public.social_notifications
      where recipient_id = any (p_news.recipients) and kind = p_news.kind
        and actor_id is not distinct from p_news.actor_id and target = p_news.target and read_at is null
    ) earlier
    where place >= kept or body = p_news.body);
  insert into public.social_notifications (recipient_id, actor_id, kind, title, body, target, message_id)
    select id, p_news.actor_id, p_news.kind, p_news.title, p_news.body, p_news.target, p_news.message_id
    from public.profiles where id = any (p_news.recipients) and id is distinct from p_news.actor_id
    -- Whose account is being deleted at this moment needs no news, and nobody waits for it.
    for key share skip locked;
end $$;

create function private.notify_all(
  p_recipients uuid[], p_kind text, p_actor uuid, p_target jsonb, p_title text, p_body text, p_message uuid default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  expected text[] := (select target_fields from private.notification_kinds where kind = p_kind);
  news private.news_due := row(null, p_recipients, p_kind, p_actor, p_target,
    left(btrim(p_title), 200), coalesce(left(btrim(p_body), 500), ''), p_message);
begin
  if expected is null then
    raise exception 'unknown_notification_kind' using detail = p_kind;
  elsif not jsonb_strip_nulls(p_target) ?& expected
    or exists (select from jsonb_object_keys(p_target) key where key <> all (expected))
  then
    raise exception 'invalid_notification_target' using detail = p_kind;
  elsif cardinality(p_recipients) <= 100 then
    perform private.write_news(news);
    return;
  end if;
  insert into private.news_due (recipients, kind, actor_id, target, title, body, message_id)
    select array_agg(rider), news.kind, news.actor_id, news.target, news.title, news.body, news.message_id
    from unnest(p_recipients) with ordinality _ (rider, place) group by place / 1000;
  perform pg_notify('pushes', '');
end $$;
comment on function private.notify_all is 'Tells up to 100 riders at once. More of them hear of it within seconds.';

drop function private.notify(uuid, text, uuid, jsonb, text, text);
create function private.notify(
  p_recipient uuid, p_kind text, p_actor uuid, p_target jsonb, p_title text, p_body text, p_message uuid default null
) returns void language sql security definer set search_path = '' as $$
  select private.notify_all(array[p_recipient], p_kind, p_actor, p_target, p_title, p_body, p_message)
$$;
comment on function private.notify is
  'Tells a rider what another one did (or the system, without an actor). Nobody hears of their own acts. News without an actor outlive the account of whoever caused them.';

create function private.write_due_news() returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  news private.news_due;
begin
  delete from private.news_due where id = (
    select id from private.news_due order by id limit 1 for update skip locked) returning * into news;
  if not found then
    return false;
  end if;
  if news.message_id is not null then
    -- Its author may have changed or deleted it meanwhile.
    select private.message_news(m) into news.body
      from private.messages m where m.id = news.message_id and m.deleted_at is null;
  end if;
  -- So may their account be deleted.
  perform from public.profiles where id = news.actor_id for key share skip locked;
  if news.body is not null and (found or news.actor_id is null) then
    perform private.write_news(news);
  end if;
  return true;
end $$;
comment on function private.write_due_news is 'Brings the next news that wait to up to 1,000 riders. False when none do.';

create or replace function public.pushes_due(p_limit integer) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  push private.pushes;
  found_some boolean;
  claimed jsonb := '[]';
begin
  loop
    found_some := private.write_due_news();
    for push in
      select * from private.pushes where due_at <= now()
      order by urgency desc, due_at limit p_limit for update skip locked
    loop
      found_some := true;
      if private.is_push_wanted(push) then
        update private.pushes set due_at = now() + interval '2 minutes', attempts = attempts + 1
          where notification_id = push.notification_id and token = push.token;
        claimed := claimed || (
          select jsonb_build_object(
            'notification', n.id, 'token', push.token, 'title', n.title, 'body', n.body,
            'data', private.push_data(n), 'urgency', push.urgency, 'expires_at', push.expires_at)
          from public.social_notifications n where n.id = push.notification_id);
      else
        delete from private.pushes where notification_id = push.notification_id and token = push.token;
      end if;
    end loop;
    -- Where hardly anybody has the app on a phone, the next request goes on before this one takes too long.
    exit when claimed <> '[]' or not found_some or clock_timestamp() > now() + interval '2 seconds';
  end loop;
  return claimed;
end $$;

-- Both run once for all entries of a statement.
drop trigger keep_latest on public.social_notifications;
create or replace function private.keep_latest_notifications() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.social_notifications where id in (
    select n.id
    from (
      -- The times alone stand in an index: no entry has to be read.
      select recipient_id, (
        select created_at from public.social_notifications where recipient_id = r.recipient_id
        order by created_at desc offset 199 limit 1) as oldest
      from (select distinct recipient_id from added) r
    ) kept
    join public.social_notifications n on n.recipient_id = kept.recipient_id and n.created_at < kept.oldest
    -- Whoever else tells these riders something removes the same ones.
    for update of n skip locked);
  return null;
end $$;
create trigger keep_latest after insert on public.social_notifications
  referencing new table as added for each statement execute function private.keep_latest_notifications();

drop trigger queue_pushes on public.social_notifications;
create or replace function private.queue_pushes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.pushes (notification_id, token, urgency, expires_at)
    select n.id, d.token, k.urgency,
      -- Yesterday's cry for help only frightens.
      now() + case k.urgency when 2 then interval '1 hour' else interval '1 day' end
    from added n join private.devices d on d.profile_id = n.recipient_id
    join private.notification_kinds k on k.kind = n.kind
    -- An outing that is moved again and again is still right in every inbox, but rings no more. That one
    -- which was called off takes place after all is heard by everybody.
    where n.kind <> 'changed' or starts_with(n.body, 'Снова в планах') or private.asked_today(n.actor_id, 'move ' || (n.target ->> 'event_id')) <= 5;
  if found then
    perform pg_notify('pushes', '');
  end if;
  return null;
end $$;
create trigger queue_pushes after insert on public.social_notifications
  referencing new table as added for each statement execute function private.queue_pushes();

-- Who hears of it ---------------------------------------------------------------------------------

create or replace function private.tell_event_company(p_event public.social_events, p_kind text, p_body text)
returns void language sql security definer set search_path = '' as $$
  select private.notify_all(
    array(
      select profile_id from public.social_participations where event_id = p_event.id and status = 'going'
      union
      select profile_id from public.social_event_invitations where event_id = p_event.id and status = 'pending'
      except
      select p_event.author_id),
    p_kind, case when p_kind <> 'cancelled' then p_event.author_id end,
    jsonb_build_object('event_id', p_event.id), p_event.title, p_body)
$$;

create or replace function private.tell_of_message(p_message private.messages) returns void
language plpgsql security definer set search_path = '' as $$
declare
  entry text := case p_message.kind when 'direct' then 'dm' when 'event' then 'event_chat' else 'club_chat' end;
  target jsonb := jsonb_build_object(
    (select target_fields[1] from private.notification_kinds where kind = entry), p_message.chat_id);
  title text := case p_message.kind
    when 'direct' then (select name from public.profiles where id = p_message.profile_id)
    when 'event' then (select e.title from public.social_events e where e.id = p_message.chat_id)
    else (select name from private.clubs where id = p_message.chat_id) end;
  hidden uuid[] := private.blocks_around(p_message.profile_id);
begin
  perform private.notify_all(
    array(
      select member from private.chat_members(p_message.kind, p_message.chat_id) member
      where member <> all (hidden)
        and not exists (
          select from private.chat_settings s
          where s.kind = p_message.kind and s.chat_id = p_message.chat_id and s.profile_id = member and s.muted)),
    entry, p_message.profile_id, target, title, private.message_news(p_message), p_message.id);
end $$;

-- Functions that only `return` something need no path to be safe, and without one PostgreSQL works them out
-- in place: for all riders of a city that is a hundred times as fast as calls.
create or replace function private.distance_km(
  p_lat double precision, p_lng double precision, q_lat double precision, q_lng double precision
) returns double precision language sql immutable
  -- The sum may pass 1 by a rounding error.
  return 6371 * acos(least(1, sin(radians(p_lat)) * sin(radians(q_lat))
    + cos(radians(p_lat)) * cos(radians(q_lat)) * cos(radians(p_lng - q_lng))));
create or replace function private.is_near_home(
  p_home public.social_preferences, p_region text, p_lat double precision, p_lng double precision
) returns boolean language sql stable
  return case when p_home.ride_latitude is null or p_lat is null
    then p_home.region <> '' and lower(p_home.region) = lower(p_region)
    else private.distance_km(p_home.ride_latitude, p_home.ride_longitude, p_lat, p_lng)
      <= coalesce(p_home.ride_radius_km, 50) end;

create function private.home_area(p_lat double precision, p_lng double precision, p_radius_km integer) returns box
language sql immutable set search_path = '' as $$
  select box(point(p_lng - width, p_lat - height), point(p_lng + width, p_lat + height))
  from (select coalesce(p_radius_km, 50) / 111.0) _ (height)
  cross join lateral (
    -- Around a pole, and across the date line, every longitude may be near.
    select case when abs(p_lat) + height < 89 and abs(p_lng) + height / cos(radians(abs(p_lat) + height)) < 180
      then height / cos(radians(abs(p_lat) + height)) else 360 end) __ (width)
$$;
comment on function private.home_area is 'A box around all that private.is_near_home finds near, which an index can look for.';
-- Riders write their preferences themselves, and the index asks it then.
grant execute on function private.home_area to authenticated, service_role;
create index social_preferences_by_area on public.social_preferences
  using gist (private.home_area(ride_latitude, ride_longitude, ride_radius_km)) where ride_latitude is not null;
create index social_preferences_by_region on public.social_preferences (lower(region));

create function private.homes_near(p_region text, p_lat double precision, p_lng double precision)
returns setof public.social_preferences language sql stable security definer set search_path = '' as $$
  select * from public.social_preferences home
  where ride_latitude is not null and private.home_area(ride_latitude, ride_longitude, ride_radius_km) && box(point(p_lng, p_lat))
    and private.is_near_home(home, p_region, p_lat, p_lng)
  union all
  select * from public.social_preferences home
  where (ride_latitude is null or p_lat is null) and lower(region) = lower(p_region)
    and private.is_near_home(home, p_region, p_lat, p_lng)
$$;
comment on function private.homes_near is 'All for whom private.is_near_home holds, found by two indexes.';

create function private.wants_event_news(
  p_home public.social_preferences, p_wishes private.notification_preferences, p_discipline text
) returns boolean language sql immutable
  return coalesce(p_wishes.events_enabled, true)
    and p_discipline = any (coalesce(p_wishes.disciplines, nullif(p_home.disciplines, '{}'), '{enduro,mx}'));
drop function private.wants_event_news(uuid, text);

create or replace function private.announce_event(p_event public.social_events) returns void
language sql security definer set search_path = '' as $$
  select private.notify_all(
    array(
      select home.profile_id
      from private.homes_near(p_event.region, p_event.public_lat, p_event.public_lng) home
      left join private.notification_preferences wishes on wishes.profile_id = home.profile_id
      where home.discovery_enabled and home.nearby_ride_push
        and private.wants_event_news(home, wishes, p_event.discipline)
        and home.profile_id <> all ((select private.blocks_around(p_event.author_id))::uuid[])
        and home.profile_id not in (select profile_id from public.social_event_invitations where event_id = p_event.id)),
    'discovery', p_event.author_id, jsonb_build_object('event_id', p_event.id), p_event.title,
    p_event.city || ', ' || private.event_when(p_event))
$$;
