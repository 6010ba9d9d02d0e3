-- Whatever makes a phone ring passes one limit, which also remembers what was taken back since. What one rider
-- writes to another rings before the news of crowds, however long those have waited.

alter table private.notification_kinds add column ring_counts interval default '1 day';
comment on column private.notification_kinds.ring_counts is
  'For how long a ring counts against further ones, see `private.who_heard_enough`. Null where riders meet a limit before: as they write, or publish for everybody.';
update private.notification_kinds set ring_counts = case when starts_with(kind, 'group_') then interval '15 minutes' end
  -- Who has called for help in vain may soon need it in earnest.
  where kind in ('group_sos', 'group_resolved', 'dm', 'event_chat', 'club_chat', 'discovery');

-- An outing that takes place after all is heard by all who know that it was called off, however often it was moved.
insert into private.notification_kinds (kind, push_type, target_fields, urgency, needs)
  select 'restored', push_type, target_fields, urgency, needs from private.notification_kinds where kind = 'changed';

create table private.rings (
  ringer text not null,
  kind text not null,
  listener uuid not null,
  about uuid not null,
  created_at timestamptz not null default now()
);
alter table private.rings enable row level security;
create index on private.rings (ringer, kind, listener);
create index on private.rings (created_at);
comment on table private.rings is
  'Who has lately rung at whose phone about what, by the ringer''s own phone as in `private.askings`. Of the others no id stays here.';

create or replace function private.forget_askings() returns void
language sql security definer set search_path = '' as $$
  delete from private.askings where created_at < now() - interval '1 day';
  delete from private.rings where created_at < now() - interval '1 day';
$$;

alter table private.news_due add column ringer text;
comment on column private.news_due.ringer is 'Who has caused the news, even if they come from nobody.';

create function private.who_heard_enough(p_news private.news_due) returns uuid[]
language plpgsql security definer set search_path = '' as $$
declare
  -- A request to be friends is about its sender, who may come with a new account each time. An outing that is
  -- moved again, "Новое время: …", is no other news than before.
  matter constant uuid := md5(
    replace(p_news.target::text, coalesce(p_news.actor_id::text, 'nobody'), '') || split_part(p_news.body, ': ', 1));
  counts constant interval := (select ring_counts from private.notification_kinds where kind = p_news.kind);
  enough uuid[];
begin
  if counts is null or p_news.ringer is null then
    return '{}';
  end if;
  with heard as (
    select rider, count(about) >= 20 or count(*) filter (where about = matter) >= 5 as is_enough
    from unnest(p_news.recipients) rider
    left join private.rings on ringer = p_news.ringer and kind = p_news.kind and listener = md5(rider::text)::uuid
      and created_at > now() - counts
    group by rider
  ), counted as (
    insert into private.rings (ringer, kind, listener, about)
      select p_news.ringer, p_news.kind, md5(rider::text)::uuid, matter from heard where not is_enough
  )
  select coalesce(array_agg(rider) filter (where is_enough), '{}') into enough from heard;
  return enough;
end $$;
comment on function private.who_heard_enough is
  'Counts a ring at each phone, and answers whose stay silent: one rider rings there five times with the same news about the same thing, and twenty times in all with news of one kind.';

alter table private.pushes
  add column for_many boolean not null default false,
  -- A push without its entry isn't wanted any more, as `private.is_push_wanted` finds. To look for it
  -- with each entry that goes would take longer than all else when an organiser leaves.
  drop constraint pushes_notification_id_fkey;
drop index private.pushes_urgency_due_at_idx;
create index on private.pushes (urgency desc, for_many, due_at);
comment on column private.pushes.for_many is 'Whether the news came by way of `private.news_due`.';
comment on table private.pushes is
  'Those that still have to go out. One whose entry gave way to a newer one doesn''t, so that after an hour without the push service a chat sends one push, not fifty.';

create or replace function private.write_news(p_news private.news_due) returns void
language plpgsql security definer set search_path = '' as $$
declare
  told private.notification_kinds;
  unheard constant uuid[] := private.who_heard_enough(p_news);
begin
  select * into told from private.notification_kinds where kind = p_news.kind;
  with replaced as (
    delete from public.social_notifications where id in (
      select id
      from (
        select id, body, row_number() over (partition by recipient_id order by created_at desc) as place
        from public.social_notifications
        where recipient_id = any (p_news.recipients) and kind = p_news.kind and target = p_news.target and read_at is null
          -- As "is not distinct from", but found by the index.
          and (actor_id = p_news.actor_id or p_news.actor_id is null and actor_id is null)
      ) earlier
      where place >= told.unread_kept or body = p_news.body)
      returning recipient_id
  )
  -- What isn't heard is still right in the inbox, where it takes the place of an earlier entry.
  delete from public.social_notifications where id in (
    select (
      select id from public.social_notifications
      where recipient_id = rider and kind = p_news.kind and actor_id is not distinct from p_news.actor_id
        and (actor_id is not null or target = p_news.target)
      order by target = p_news.target desc, body = p_news.body desc, created_at limit 1)
    from unnest(unheard) rider where rider not in (select recipient_id from replaced));
  with written as (
    insert into public.social_notifications (recipient_id, actor_id, kind, title, body, target, message_id)
      select id, p_news.actor_id, p_news.kind, p_news.title, p_news.body, p_news.target, p_news.message_id
      from public.profiles where id = any (p_news.recipients) and id is distinct from p_news.actor_id
      -- Whose account is being deleted at this moment needs no news, and nobody waits for it.
      for key share skip locked
      returning id, recipient_id
  )
  insert into private.pushes (notification_id, token, urgency, for_many, expires_at)
    select n.id, d.token, told.urgency, p_news.id is not null,
      -- Yesterday's cry for help only frightens.
      now() + case told.urgency when 2 then interval '1 hour' else interval '1 day' end
    from written n join private.devices d on d.profile_id = n.recipient_id
    where n.recipient_id <> all (unheard);
  if found then
    perform pg_notify('pushes', '');
  end if;
end $$;
comment on function private.write_news is 'The one place that fills inboxes and rings at phones.';
drop trigger queue_pushes on public.social_notifications;
drop function private.queue_pushes;

create or replace function private.notify_all(
  p_recipients uuid[], p_kind text, p_actor uuid, p_target jsonb, p_title text, p_body text, p_message uuid default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  expected text[] := (select target_fields from private.notification_kinds where kind = p_kind);
  news private.news_due := row(null, p_recipients, p_kind, p_actor, p_target,
    left(btrim(p_title), 200), coalesce(left(btrim(p_body), 500), ''), p_message,
    private.asker(coalesce(p_actor, auth.uid())));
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
  insert into private.news_due (recipients, kind, actor_id, target, title, body, message_id, ringer)
    select array_agg(rider), news.kind, news.actor_id, news.target, news.title, news.body, news.message_id,
      news.ringer
    from unnest(p_recipients) with ordinality _ (rider, place) group by place / 1000;
  perform pg_notify('pushes', '');
end $$;

create or replace function private.write_due_news() returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  news private.news_due;
begin
  delete from private.news_due where id = (
    select id from private.news_due d join private.notification_kinds using (kind)
    order by urgency desc, id limit 1 for update of d skip locked) returning * into news;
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
      order by urgency desc, for_many, due_at limit p_limit for update skip locked
    loop
      found_some := true;
      if private.is_push_wanted(push) then
        update private.pushes set due_at = now() + interval '2 minutes', attempts = attempts + 1
          where notification_id = push.notification_id and token = push.token;
        -- Its entry may go at this very moment.
        claimed := claimed || coalesce((
          select jsonb_build_object(
            'notification', n.id, 'token', push.token, 'title', n.title, 'body', n.body,
            'data', private.push_data(n), 'urgency', push.urgency, 'expires_at', push.expires_at)
          from public.social_notifications n where n.id = push.notification_id), '[]');
      else
        delete from private.pushes where notification_id = push.notification_id and token = push.token;
      end if;
    end loop;
    -- Where hardly anybody has the app on a phone, the next request goes on before this one takes too long.
    exit when claimed <> '[]' or not found_some or clock_timestamp() > now() + interval '2 seconds';
  end loop;
  return claimed;
end $$;

create or replace function private.edit_event(
  p_account uuid, p_id uuid, p_input jsonb, p_expected_revision integer
) returns public.social_events language plpgsql security definer set search_path = '' as $$
declare
  old public.social_events;
  old_meeting public.social_event_meetings;
  edited public.social_events;
  news text;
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
  news := concat_ws('. ',
    case when (edited.starts_at, edited.timezone) is distinct from (old.starts_at, old.timezone)
      then 'Новое время: ' || private.event_when(edited) end,
    case when (edited.city, edited.meeting_area, edited.public_lat, edited.public_lng)
        is distinct from (old.city, old.meeting_area, old.public_lat, old.public_lng)
      or old_meeting is distinct from (select m from public.social_event_meetings m where event_id = p_id)
      then 'Изменилось место встречи' end);
  if news <> '' then
    perform private.tell_event_company(edited, 'changed', news);
  end if;
  return edited;
end $$;

create or replace function public.social_restore_event(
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
  perform private.tell_event_company(event, 'restored', 'Снова в планах: ' || private.event_when(event));
  return to_jsonb(event);
end $$;

create or replace function private.request_friendship(p_account uuid, p_peer uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.assert_may_gather(p_account);
  if (select count(*) from public.friendships
    where requester_id = p_account and status = 'pending') >= 300
  then
    raise exception 'limit_exceeded';
  end if;
  insert into public.friendships (user_low, user_high, requester_id)
    values (least(p_account, p_peer), greatest(p_account, p_peer), p_account)
    on conflict do nothing;
  if found then
    perform private.tell_of_friendship(p_peer, 'friend_request', p_account, 'Хочет дружить');
  end if;
end $$;

create or replace function private.ask_to_join(p_club private.clubs, p_rider uuid, p_invited_by uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if private.club_role(p_club.id, p_rider) is not null then
    raise exception 'already_member';
  end if;
  insert into private.club_requests (club_id, profile_id, invited_by)
    values (p_club.id, p_rider, p_invited_by) on conflict do nothing;
  if not found then
    raise exception 'request_pending';
  end if;
  if p_invited_by is not null then
    perform private.tell_of_club(p_rider, 'club_invite', p_invited_by, p_club, '%s зовёт в клуб');
  else
    perform private.tell_of_club(profile_id, 'club_request', p_rider, p_club, '%s хочет вступить в клуб')
      from private.club_members where club_id = p_club.id and role in ('owner', 'admin');
  end if;
end $$;
