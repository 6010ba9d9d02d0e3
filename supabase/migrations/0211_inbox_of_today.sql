-- An inbox holds what still is so: neither what the rider can't open any more nor words that their author has
-- taken back. News don't push each other out before they are read.

alter table private.notification_kinds
  add column needs text check (needs in (
    'event', 'event_invitation', 'event_company', 'club', 'club_membership', 'club_office', 'group', 'group_invitation',
    'trip')),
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
    when 'group_sos' then 'group' when 'group_invitation' then 'group_invitation'
    when 'guide' then 'trip' end,
  unread_kept = case when kind in ('dm', 'event_chat', 'club_chat', 'app_support') then 1 else 5 end;

-- Every look at the bell asks this for each entry, so that only the question of its kind is put.
create function private.may_open(p_entry public.social_notifications) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  rider constant uuid := p_entry.recipient_id;
  event constant uuid := p_entry.target ->> 'event_id';
  club constant uuid := p_entry.target ->> 'club_id';
  riding constant uuid := p_entry.target ->> 'group_id';
begin
  case (select needs from private.notification_kinds where kind = p_entry.kind)
    when 'event' then return private.can_see_event(event, rider);
    when 'event_invitation' then return private.can_see_event(event, rider) and exists (
      select from public.social_event_invitations
      where event_id = event and profile_id = rider and status <> 'revoked');
    when 'event_company' then return private.in_event_company(event, rider);
    when 'club' then return exists (select from private.clubs where id = club) and club <> all (private.barred_clubs(rider));
    when 'club_membership' then return private.club_role(club, rider) is not null;
    when 'club_office' then return coalesce(private.club_role(club, rider) in ('owner', 'admin'), false);
    when 'group' then return private.may_join_recording(riding, rider);
    when 'group_invitation' then return private.may_join_recording(riding, rider)
      or (private.valid_recording_invitation(riding, rider)).group_id is not null;
    -- Guides also tell of profiles and requests, and that somebody is out: the latter comes from nobody.
    when 'trip' then return p_entry.actor_id is null or p_entry.target ->> 'guide_target_type' <> 'trip' or exists (
      select from private.guide_trips t
      where event_id = (p_entry.target ->> 'guide_target_id')::uuid and private.can_see_trip(t, rider));
    else return true;
  end case;
end $$;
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
    -- So that phones don't ring each time, see `private.queue_pushes`.
    perform private.count_today(p_account, 'move ' || p_id);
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

create function private.retell_message() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  message private.messages;
  news text;
begin
  select * into message from private.messages where id = new.id;
  if message.deleted_at is not null then
    -- An entry stands for all that this rider had written since the other one last looked.
    select * into message from private.messages m
      where m.kind = message.kind and m.chat_id = message.chat_id and m.profile_id = message.profile_id
        and m.deleted_at is null and m.seq < message.seq
      order by m.seq desc limit 1;
    delete from public.social_notifications n where message_id = new.id and (
      message.id is null or read_at is not null or message.seq <= (
        select last_read_seq from private.chat_settings
        where kind = message.kind and chat_id = message.chat_id and profile_id = n.recipient_id));
  end if;
  news := private.message_news(message);
  update public.social_notifications set message_id = message.id, body = news where message_id = new.id;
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

create function private.retell_name() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.social_notifications set
      title = case title when old.name then new.name else title end,
      body = case when starts_with(body, old.name) then new.name || substr(body, length(old.name) + 1) else body end
    where actor_id = new.id and (title = old.name or starts_with(body, old.name));
  return null;
end $$;
-- Nobody but moderators gives a rider this name again.
create trigger retell_name after update of name on public.profiles for each row
  when (new.name = 'Райдер' and old.name <> new.name) execute function private.retell_name();
