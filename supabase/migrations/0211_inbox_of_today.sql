-- An inbox holds what still is so: neither what the rider can't open any more nor words that their author has
-- taken back. News don't push each other out before they are read.

alter table private.notification_kinds
  add column needs text check (needs in (
    'event', 'event_invitation', 'event_company', 'club', 'club_membership', 'club_office', 'group', 'group_invitation')),
  add column unread_kept smallint not null default 5 check (unread_kept > 0);
comment on column private.notification_kinds.needs is
  'What the rider must have for an entry to be shown and pushed, see `private.may_open`. Null for news that tell all by themselves.';
comment on column private.notification_kinds.unread_kept is
  'So many unread ones about the same thing. Of a chat the latest message stands for all.';
update private.notification_kinds set needs = case kind
    when 'discovery' then 'event' when 'changed' then 'event' when 'invitation' then 'event_invitation'
    when 'event_chat' then 'event_company'
    when 'club_invite' then 'club' when 'club_decision' then 'club' when 'club_chat' then 'club_membership'
    when 'club_request' then 'club_office'
    when 'group_sos' then 'group' when 'group_invitation' then 'group_invitation' end,
  unread_kept = case when kind in ('dm', 'event_chat', 'club_chat', 'app_support') then 1 else 5 end;

create function private.may_open(p_entry public.social_notifications) returns boolean
language sql stable security definer set search_path = '' as $$
  select case needs
    when 'event' then private.can_see_event(event, rider)
    when 'event_invitation' then exists (
      select from public.social_event_invitations
      where event_id = event and profile_id = rider and status <> 'revoked')
    when 'event_company' then private.in_event_company(event, rider)
    when 'club' then exists (select from private.clubs where id = club) and club <> all (private.barred_clubs(rider))
    when 'club_membership' then private.club_role(club, rider) is not null
    when 'club_office' then coalesce(private.club_role(club, rider) in ('owner', 'admin'), false)
    when 'group' then private.may_join_recording(riding, rider)
    when 'group_invitation' then private.may_join_recording(riding, rider)
      or (private.valid_recording_invitation(riding, rider)).group_id is not null
    else true end
  from private.notification_kinds, (select p_entry.recipient_id, (p_entry.target ->> 'event_id')::uuid,
    (p_entry.target ->> 'club_id')::uuid, (p_entry.target ->> 'group_id')::uuid) _ (rider, event, club, riding)
  where kind = p_entry.kind
$$;
grant execute on function private.may_open to authenticated;

alter policy "Riders read their own notifications" on public.social_notifications
  using (recipient_id = (select auth.uid()) and private.may_open(social_notifications));
-- Its entries went one by one before. Now they are out of sight as soon as the event is gone.
drop trigger drop_event_notifications on public.social_events;
drop function private.drop_event_notifications;

create or replace function public.social_notification_inbox() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return coalesce((
    select jsonb_agg(
      jsonb_build_object(
        'event_id', null, 'club_id', null, 'group_id', null, 'peer_id', null, 'race_id', null,
        'conversation_id', null, 'guide_target_type', null, 'guide_target_id', null,
        'weekend_from', null, 'weekend_to', null, 'weekend_scope', null)
      || n.target
      || jsonb_build_object(
        'id', n.id, 'recipient_id', n.recipient_id, 'actor_id', n.actor_id, 'kind', n.kind,
        'title', n.title, 'body', n.body, 'created_at', n.created_at, 'read_at', n.read_at,
        'avatar_url', p.avatar_url)
      order by n.created_at desc, n.id)
    from (
      select * from public.social_notifications entry
      where recipient_id = account and private.may_open(entry)
      order by created_at desc, id limit 200
    ) n
    -- Who called something off isn't named, so that the news outlives the account.
    left join public.social_events e on e.id = coalesce(n.target ->> 'event_id',
      case n.target ->> 'guide_target_type' when 'trip' then n.target ->> 'guide_target_id' end)::uuid
    left join public.profiles p on p.id = coalesce(n.actor_id,
      case n.target ->> 'guide_target_type' when 'profile' then (n.target ->> 'guide_target_id')::uuid end,
      e.author_id)
  ), '[]');
end $$;

create or replace function private.is_push_wanted(p_push private.pushes) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_push.expires_at > now() and exists (
    select from public.social_notifications n
    join private.devices d on d.token = p_push.token and d.profile_id = n.recipient_id
    where n.id = p_push.notification_id and n.read_at is null and private.may_open(n) and private.is_signed_in(d)
      and not exists (
        select from private.notification_preferences s where s.profile_id = n.recipient_id and not s.push_enabled))
$$;

-- Telling -----------------------------------------------------------------------------------------

alter table public.social_notifications add column message_id uuid;
create index on public.social_notifications (message_id) where message_id is not null;
comment on column public.social_notifications.message_id is 'The message whose words the entry repeats.';

drop function private.notify(uuid, text, uuid, jsonb, text, text);
create function private.notify(
  p_recipient uuid, p_kind text, p_actor uuid, p_target jsonb, p_title text, p_body text, p_message uuid default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  rule private.notification_kinds;
  words constant text := coalesce(left(btrim(p_body), 500), '');
begin
  select * into rule from private.notification_kinds where kind = p_kind;
  if not found then
    raise exception 'unknown_notification_kind' using detail = p_kind;
  elsif not jsonb_strip_nulls(p_target) ?& rule.target_fields
    or exists (select from jsonb_object_keys(p_target) key where key <> all (rule.target_fields))
  then
    raise exception 'invalid_notification_target' using detail = p_kind;
  elsif p_recipient = p_actor then
    return;
  end if;
  delete from public.social_notifications n
    using (
      select id, row_number() over (order by created_at desc) as place from public.social_notifications
      where recipient_id = p_recipient and kind = p_kind and actor_id is not distinct from p_actor
        and target = p_target and read_at is null
    ) earlier
    where n.id = earlier.id and (place >= rule.unread_kept or body = words);
  insert into public.social_notifications (recipient_id, actor_id, kind, title, body, target, message_id)
    select id, p_actor, p_kind, left(btrim(p_title), 200), words, p_target, p_message
    from public.profiles where id = p_recipient;
end $$;
comment on function private.notify is
  'Tells a rider what another one did (or the system, without an actor). Nobody hears of their own acts. News without an actor outlive the account of whoever caused them.';

create or replace function private.tell_event_company(p_event public.social_events, p_kind text, p_body text)
returns void language sql security definer set search_path = '' as $$
  select private.notify(
    profile_id, p_kind, case when p_kind <> 'cancelled' then p_event.author_id end,
    jsonb_build_object('event_id', p_event.id), p_event.title, p_body)
  from (
    select profile_id from public.social_participations where event_id = p_event.id and status = 'going'
    union
    select profile_id from public.social_event_invitations where event_id = p_event.id and status = 'pending'
  ) _
  where profile_id is distinct from p_event.author_id
$$;
update public.social_notifications set actor_id = null where kind = 'cancelled';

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

-- Words that are taken back -----------------------------------------------------------------------

create function private.message_news(p_message private.messages) returns text
language sql stable security definer set search_path = '' as $$
  select left(concat(
    case when p_message.kind <> 'direct' then (select name || ': ' from public.profiles where id = p_message.profile_id) end,
    private.message_preview(p_message)), 500)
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
  words text := private.message_news(p_message);
begin
  perform private.notify(member, entry, p_message.profile_id, target, title, words, p_message.id)
    from private.chat_members(p_message.kind, p_message.chat_id) member
    where member <> p_message.profile_id and not private.is_blocked(member, p_message.profile_id)
      and not exists (
        select from private.chat_settings s
        where s.kind = p_message.kind and s.chat_id = p_message.chat_id and s.profile_id = member and s.muted);
end $$;

create function private.retell_message() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  message private.messages;
  entry public.social_notifications;
  earlier private.messages;
begin
  select * into message from private.messages where id = new.id;
  if message.deleted_at is null then
    update public.social_notifications set body = private.message_news(message) where message_id = new.id;
    return null;
  end if;
  for entry in select * from public.social_notifications where message_id = new.id loop
    -- It stood for all that this rider had written since the other one last looked.
    select * into earlier from private.messages m
      where m.kind = message.kind and m.chat_id = message.chat_id and m.profile_id = message.profile_id
        and m.deleted_at is null and m.seq < message.seq and entry.read_at is null and m.seq > coalesce((
          select last_read_seq from private.chat_settings
          where kind = m.kind and chat_id = m.chat_id and profile_id = entry.recipient_id), 0)
      order by m.seq desc limit 1;
    if found then
      update public.social_notifications set message_id = earlier.id, body = private.message_news(earlier)
        where id = entry.id;
    else
      delete from public.social_notifications where id = entry.id;
    end if;
  end loop;
  return null;
end $$;
comment on function private.retell_message is
  'What its author has changed or deleted, or a moderator removed, changes and goes in the inboxes of the others, too.';
create trigger retell_message after update of body, deleted_at on public.dm_messages for each row
  when (old.body <> new.body or old.deleted_at is distinct from new.deleted_at) execute function private.retell_message();
create trigger retell_message after update of body, deleted_at on public.social_messages for each row
  when (old.body <> new.body or old.deleted_at is distinct from new.deleted_at) execute function private.retell_message();
create trigger retell_message after update of body, deleted_at on public.club_messages for each row
  when (old.body <> new.body or old.deleted_at is distinct from new.deleted_at) execute function private.retell_message();

-- What was told before.
update public.social_notifications n set message_id = (
    select id from private.messages m
    where m.chat_id = coalesce(n.target ->> 'conversation_id', n.target ->> 'event_id', n.target ->> 'club_id')::uuid
      and m.profile_id = n.actor_id and m.created_at <= n.created_at
    order by m.created_at desc limit 1)
  where kind in ('dm', 'event_chat', 'club_chat');
delete from public.social_notifications n using private.messages m
  where m.id = n.message_id and m.deleted_at is not null;
update public.social_notifications n set body = private.message_news(m)
  from private.messages m where m.id = n.message_id and n.body <> private.message_news(m);
