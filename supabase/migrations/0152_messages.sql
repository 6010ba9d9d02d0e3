-- Reading and writing messages, the same way in all kinds of chats.

insert into private.notification_kinds (kind, push_type, target_fields) values
  ('dm', 'direct_message', '{conversation_id}'),
  ('event_chat', 'event_chat', '{event_id}'),
  ('club_chat', 'club_chat', '{club_id}');

create function private.message_json(p_message private.messages) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', p_message.id, 'seq', p_message.seq,
    'context', jsonb_build_object('kind', p_message.kind, 'id', p_message.chat_id),
    'author', private.rider_label(p_message.profile_id),
    'payload', p_message.content || jsonb_build_object('text', p_message.body),
    'attachments', private.attachments(p_message),
    'reactions', p_message.reactions,
    'reply', (
      select jsonb_build_object(
        'id', r.id, 'text', private.message_preview(r), 'author', private.rider_label(r.profile_id) ->> 'name')
      from private.messages r
      where r.kind = p_message.kind and r.id = (p_message.content ->> 'replyToId')::uuid),
    'created_at', p_message.created_at, 'deleted_at', p_message.deleted_at)
$$;

-- Writing ---------------------------------------------------------------------------------------

create function private.checked_point(p_point jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  source jsonb := p_point -> 'sourceRef';
begin
  if not coalesce((p_point ->> 'latitude')::float8 between -90 and 90
    and (p_point ->> 'longitude')::float8 between -180 and 180
    and coalesce(char_length(p_point ->> 'label') <= 200, true)
    and coalesce((p_point ->> 'accuracyM')::float8 between 0 and 100000, true)
    and coalesce(char_length(p_point ->> 'capturedAt') <= 40, true), false)
  then
    raise exception 'invalid_location';
  elsif source is not null and not exists (
    select from private.catalogs, json_array_elements(entries) place
    where kind = 'places' and place ->> 'id' = source ->> 'id')
  then
    raise exception 'invalid_location_source';
  end if;
  return jsonb_strip_nulls(jsonb_build_object(
    'latitude', p_point -> 'latitude', 'longitude', p_point -> 'longitude', 'label', p_point -> 'label',
    'accuracyM', p_point -> 'accuracyM', 'capturedAt', p_point -> 'capturedAt',
    'sourceRef', case when source is not null
      then jsonb_build_object('kind', source -> 'kind', 'id', source -> 'id') end));
end $$;

create function private.message_content(
  p_kind text, p_chat uuid, p_account uuid, p_message uuid, p_payload jsonb
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  kind text := p_payload ->> 'kind';
  body text := p_payload ->> 'text';
  attached uuid[] := array(
    select value::uuid from jsonb_array_elements_text(coalesce(nullif(p_payload -> 'attachmentIds', 'null'), '[]')));
begin
  if p_payload ->> 'v' is distinct from '2' or not coalesce(kind in ('text', 'media', 'voice', 'location'), false) then
    raise exception 'invalid_message';
  elsif body is null or char_length(body) > 2000 or kind = 'text' and body !~ '\S' then
    raise exception 'invalid_body';
  elsif cardinality(attached) not between (case when kind in ('media', 'voice') then 1 else 0 end)
    and (case kind when 'media' then 10 when 'voice' then 1 else 0 end)
  then
    raise exception 'invalid_attachments';
  elsif p_payload ->> 'replyToId' is not null and not exists (
    select from private.messages m
    where m.kind = p_kind and m.chat_id = p_chat and m.id = (p_payload ->> 'replyToId')::uuid)
  then
    raise exception 'invalid_reply';
  end if;
  update private.message_media m set message_id = p_message
    where m.id = any (attached) and m.owner_id = p_account and m.kind = p_kind and m.chat_id = p_chat
      and m.state = 'ready' and m.message_id is null;
  if (select count(*) from private.message_media where message_id = p_message) <> cardinality(attached) then
    raise exception '%', case when exists (
      select from unnest(attached) id where id not in (select m.id from private.message_media m))
      then 'attachment_archive_expired' else 'attachment_not_ready' end;
  elsif (select sum(bytes) from private.message_media where message_id = p_message) > 209715200 then
    raise exception 'media_too_large';
  end if;
  return jsonb_strip_nulls(jsonb_build_object(
    'v', 2, 'kind', kind, 'replyToId', p_payload -> 'replyToId',
    'attachmentIds', case when cardinality(attached) > 0 then to_jsonb(attached) end,
    'location', case when kind = 'location' then private.checked_point(p_payload -> 'location') end));
end $$;
comment on function private.message_content is
  'What is kept of a message besides its text. Files that it names belong to it from now on.';

create function private.tell_of_message(p_message private.messages) returns void
language plpgsql security definer set search_path = '' as $$
declare
  author text := (select name from public.profiles where id = p_message.profile_id);
  entry text := case p_message.kind when 'direct' then 'dm' when 'event' then 'event_chat' else 'club_chat' end;
  target jsonb := jsonb_build_object(
    (select target_fields[1] from private.notification_kinds where kind = entry), p_message.chat_id);
  title text := case p_message.kind
    when 'direct' then author
    when 'event' then (select e.title from public.social_events e where e.id = p_message.chat_id)
    else (select name from private.clubs where id = p_message.chat_id) end;
  preview text := private.message_preview(p_message);
begin
  perform private.notify(member, entry, p_message.profile_id, target, title,
      case p_message.kind when 'direct' then preview else author || ': ' || preview end)
    from private.chat_members(p_message.kind, p_message.chat_id) member
    where member <> p_message.profile_id and not private.is_blocked(member, p_message.profile_id)
      and not exists (
        select from private.chat_settings s
        where s.kind = p_message.kind and s.chat_id = p_message.chat_id and s.profile_id = member and s.muted);
end $$;

create function private.is_new_message(
  p_account uuid, p_kind text, p_chat uuid, p_id uuid, p_payload jsonb
) returns boolean language plpgsql security definer set search_path = '' as $$
declare
  known private.messages;
  is_new boolean;
begin
  begin
    is_new := private.is_new_command(p_account, p_id, jsonb_build_array(p_kind, p_chat, p_payload));
  exception when raise_exception then
    raise exception 'message_id_conflict';
  end;
  -- Commands are forgotten after some days, but a phone may have been off for weeks.
  select * into known from private.messages where id = p_id;
  if found and (known.kind, known.chat_id, known.profile_id) is distinct from (p_kind, p_chat, p_account) then
    raise exception 'message_id_conflict';
  end if;
  return is_new and not found;
end $$;
comment on function private.is_new_message is 'False when the message has arrived before and only the answer was lost.';

create function private.add_message(
  p_account uuid, p_kind text, p_chat uuid, p_id uuid, p_payload jsonb
) returns void language plpgsql security definer set search_path = '' as $$
declare
  details jsonb := private.message_content(p_kind, p_chat, p_account, p_id, p_payload);
  added private.messages;
begin
  if (select count(*) from private.commands
    where account_id = p_account and created_at > now() - interval '1 minute') > 60
  then
    raise exception 'rate_limit' using detail = 'retry_after=30';
  end if;
  insert into private.messages (kind, chat_id, id, seq, profile_id, body, content)
    select p_kind, p_chat, p_id, coalesce(max(seq), 0) + 1, p_account, p_payload ->> 'text', details
    from private.messages where kind = p_kind and chat_id = p_chat;
  if p_kind = 'direct' then
    update public.dm_conversations set updated_at = clock_timestamp() where id = p_chat;
  end if;
  select * into added from private.messages where kind = p_kind and id = p_id;
  perform private.save_chat_settings(p_kind, p_chat, p_account, added.seq, null);
  perform private.tell_of_message(added);
end $$;

create function private.assert_may_write(p_kind text, p_chat uuid, p_account uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  refusal text := private.chat_refusal(p_kind, p_chat, p_account);
begin
  perform private.assert_may_chat(p_account);
  if refusal is not null then
    raise exception '%', refusal;
  end if;
end $$;
comment on function private.assert_may_write is
  'For whatever others then see in a chat: a new message, other words in an old one, a reaction.';

create function private.send_message(
  p_account uuid, p_kind text, p_chat uuid, p_id uuid, p_payload jsonb
) returns private.messages language plpgsql security definer set search_path = '' as $$
declare
  sent private.messages;
begin
  perform private.assert_in_chat(p_kind, p_chat, p_account);
  perform private.take_chat_turn(p_kind, p_chat);
  if private.is_new_message(p_account, p_kind, p_chat, p_id, p_payload) then
    perform private.assert_may_write(p_kind, p_chat, p_account);
    perform private.add_message(p_account, p_kind, p_chat, p_id, p_payload);
  end if;
  select * into sent from private.messages where kind = p_kind and id = p_id;
  return sent;
end $$;

create function public.messenger_send(
  p_kind text, p_id uuid, p_message_id uuid, p_payload jsonb, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
begin
  return private.message_json(private.send_message(
    private.account(p_expected_owner), p_kind, p_id, p_message_id, p_payload));
end $$;
comment on function public.messenger_send is
  'Sends a message once, however often it is called with the same id, and answers the stored one.';

create function public.social_send_message(p_event_id uuid, p_id uuid, p_body text)
returns public.social_messages language plpgsql security definer set search_path = '' as $$
declare
  stored public.social_messages;
begin
  perform private.send_message(private.account(), 'event', p_event_id, p_id,
    jsonb_build_object('v', 2, 'kind', 'text', 'text', p_body));
  select * into stored from public.social_messages where id = p_id;
  return stored;
end $$;

-- Changing --------------------------------------------------------------------------------------

create function private.take_message(p_kind text, p_chat uuid, p_id uuid, p_account uuid)
returns private.messages language plpgsql security definer set search_path = '' as $$
declare
  taken private.messages;
begin
  perform private.assert_in_chat(p_kind, p_chat, p_account);
  perform private.take_chat_turn(p_kind, p_chat);
  select * into taken from private.messages where kind = p_kind and chat_id = p_chat and id = p_id;
  if not found then
    raise exception 'message_not_found';
  end if;
  return taken;
end $$;

create function private.erase_message(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update private.messages set body = '', content = '{"v": 2, "kind": "text"}', reactions = '[]', deleted_at = now()
    where id = p_id and deleted_at is null;
  delete from private.message_media where message_id = p_id;
end $$;

create function public.messenger_edit(
  p_kind text, p_id uuid, p_message_id uuid, p_text text, p_expected_owner uuid, p_delete boolean default false
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  message private.messages := private.take_message(p_kind, p_id, p_message_id, account);
begin
  if message.profile_id is distinct from account then
    raise exception 'message_not_yours';
  elsif p_delete then
    perform private.erase_message(p_message_id);
  else
    perform private.assert_may_write(p_kind, p_id, account);
    if message.deleted_at is not null then
      raise exception 'message_deleted';
    elsif char_length(p_text) > 2000 or message.content ->> 'kind' = 'text' and p_text !~ '\S' then
      raise exception 'invalid_body';
    end if;
    update private.messages set body = p_text where kind = p_kind and id = p_message_id;
  end if;
  select * into message from private.messages where kind = p_kind and id = p_message_id;
  return private.message_json(message);
end $$;

create function public.messenger_react(
  p_kind text, p_id uuid, p_message_id uuid, p_emoji text, p_selected boolean, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  message private.messages := private.take_message(p_kind, p_id, p_message_id, account);
  riders jsonb;
begin
  if p_emoji <> all ('{👍,❤️,🔥,😂,🤝,👎}') then
    raise exception 'invalid_reaction';
  elsif message.deleted_at is not null then
    return private.message_json(message);
  end if;
  perform private.assert_may_write(p_kind, p_id, account);
  riders := coalesce((
    select r -> 'userIds' from jsonb_array_elements(message.reactions) r where r ->> 'emoji' = p_emoji), '[]');
  if (riders ? account::text) = p_selected then
    return private.message_json(message);
  end if;
  riders := case when p_selected then riders || to_jsonb(account) else riders - account::text end;
  message.reactions := (
    select coalesce(jsonb_agg(r order by position), '[]')
    from (
      select position, case r ->> 'emoji' when p_emoji then jsonb_set(r, '{userIds}', riders) else r end as r
      from jsonb_array_elements(
        case when riders <> '[]' and not message.reactions @> jsonb_build_array(jsonb_build_object('emoji', p_emoji))
          then message.reactions || jsonb_build_object('emoji', p_emoji, 'userIds', riders)
          else message.reactions end) with ordinality _ (r, position)
    ) _
    where r -> 'userIds' <> '[]');
  update private.messages set reactions = message.reactions where kind = p_kind and id = p_message_id;
  return private.message_json(message);
end $$;

create function public.messenger_read(
  p_kind text, p_id uuid, p_seq integer, p_expected_owner uuid, p_muted boolean default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  newest integer := (select max(seq) from private.messages where kind = p_kind and chat_id = p_id);
begin
  perform private.assert_in_chat(p_kind, p_id, account);
  perform private.save_chat_settings(p_kind, p_id, account, least(greatest(p_seq, 0), coalesce(newest, 0)), p_muted);
  if p_seq >= newest then
    update public.social_notifications set read_at = now()
      where recipient_id = account and read_at is null and kind in ('dm', 'event_chat', 'club_chat')
        and target in (jsonb_build_object('conversation_id', p_id), jsonb_build_object('event_id', p_id),
          jsonb_build_object('club_id', p_id));
  end if;
end $$;

create unlogged table private.typing_riders (
  kind text not null,
  chat_id uuid not null,
  profile_id uuid not null references public.profiles on delete cascade,
  until timestamptz not null,
  primary key (chat_id, kind, profile_id)
);
alter table private.typing_riders enable row level security;
create index on private.typing_riders (profile_id);

create function public.messenger_typing(p_kind text, p_id uuid, p_active boolean default null)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  perform private.assert_in_chat(p_kind, p_id, account);
  if p_active is null then
    return coalesce((
      select jsonb_agg(jsonb_build_object('name', p.name) order by t.until)
      from private.typing_riders t join public.profiles p on p.id = t.profile_id
      where t.kind = p_kind and t.chat_id = p_id and t.profile_id <> account and t.until > now()
    ), '[]');
  elsif p_active then
    -- Phones repeat it every few seconds, and often don't say that it has ended.
    insert into private.typing_riders values (p_kind, p_id, account, now() + interval '7 seconds')
      on conflict (chat_id, kind, profile_id) do update set until = excluded.until;
  else
    delete from private.typing_riders where kind = p_kind and chat_id = p_id and profile_id = account;
  end if;
  return null;
end $$;
comment on function public.messenger_typing is 'Without p_active: who else is writing now.';

create function private.forget_typing() returns void
language sql security definer set search_path = '' as $$
  delete from private.typing_riders where until < now()
$$;
insert into private.upkeep_steps values ('forget_typing');

-- Reading ---------------------------------------------------------------------------------------

create function public.messenger_history(
  p_kind text, p_id uuid, p_before integer default null, p_limit integer default 40,
  p_query text default null, p_around uuid default null
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  page integer := least(greatest(p_limit, 1), 100);
  search text := private.search_text(p_query);
  named integer;
begin
  perform private.assert_in_chat(p_kind, p_id, private.account());
  if p_around is not null then
    select seq into named from private.messages where kind = p_kind and chat_id = p_id and id = p_around;
    if not found then
      return '[]';
    end if;
    p_before := named + page / 2;
  end if;
  return coalesce((
    select jsonb_agg(private.message_json(m) order by (m).seq desc)
    from (
      select m from private.messages m
      where kind = p_kind and chat_id = p_id and seq < coalesce(p_before, 2147483647)
        and (coalesce(btrim(p_query), '') = '' or deleted_at is null and strpos(private.search_text(body), search) > 0)
      order by seq desc limit page
    ) _
  ), '[]');
end $$;
comment on function public.messenger_history is
  'A page of messages, newest first: before a number, around a message, or those with a word. Fewer than asked for are the last.';

create function public.messenger_messages(p_kind text, p_id uuid, p_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.assert_in_chat(p_kind, p_id, private.account());
  if cardinality(p_ids) > 100 then
    raise exception 'limit_exceeded';
  end if;
  return coalesce((
    select jsonb_agg(private.message_json(m) order by m.seq desc)
    from private.messages m where m.kind = p_kind and m.chat_id = p_id and m.id = any (p_ids)
  ), '[]');
end $$;

create function public.messenger_shared_media(p_kind text, p_id uuid, p_before integer default null)
returns jsonb language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.assert_in_chat(p_kind, p_id, private.account());
  return coalesce((
    select jsonb_agg(private.message_json(m) order by (m).seq desc)
    from (
      select m from private.messages m
      where kind = p_kind and chat_id = p_id and seq < coalesce(p_before, 2147483647)
        and content ? 'attachmentIds'
      order by seq desc limit 20
    ) _
  ), '[]');
end $$;

create function public.messenger_location_search(p_query text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.account();
  if char_length(btrim(p_query)) < 2 then
    return '[]';
  end if;
  return coalesce((
    select jsonb_agg(jsonb_build_object(
      'latitude', place -> 'latitude', 'longitude', place -> 'longitude', 'label', left(place ->> 'name', 200),
      'sourceRef', jsonb_build_object('kind', 'place', 'id', place -> 'id')))
    from (
      select place from private.catalogs, json_array_elements(entries) place
      where kind = 'places'
        and strpos(private.search_text(place ->> 'name'), private.search_text(p_query)) > 0
      order by char_length(place ->> 'name'), place ->> 'id' limit 8
    ) _
  ), '[]');
end $$;
comment on function public.messenger_location_search is 'Places of the catalog whose names have this word.';

create function public.messenger_context(p_kind text, p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  peer uuid;
begin
  perform private.assert_in_chat(p_kind, p_id, account);
  if p_kind = 'direct' then
    select case account when user_low then user_high else user_low end into peer
      from public.dm_conversations where id = p_id;
  end if;
  return jsonb_build_object(
    'members', (
      select jsonb_agg(jsonb_build_object('id', id, 'name', name, 'avatar_url', avatar_url) order by name, id)
      from public.profiles where id in (select private.chat_members(p_kind, p_id))),
    'can_send', private.chat_refusal(p_kind, p_id, account) is null,
    'muted', false, 'last_read_seq', 0)
  || coalesce((
    select jsonb_build_object('muted', muted, 'last_read_seq', last_read_seq) from private.chat_settings
    where kind = p_kind and chat_id = p_id and profile_id = account), '{}')
  || case p_kind
    when 'direct' then (
      select jsonb_build_object(
        'title', p.name, 'avatar_url', p.avatar_url, 'peer_id', peer, 'status', c.status,
        'requester_id', c.requester_id, 'blocked', private.is_blocked(account, peer),
        'blocked_by_me', exists (
          select from public.rider_blocks where blocker_id = account and blocked_id = peer),
        'peer_read_seq', coalesce((
          select last_read_seq from public.dm_settings where conversation_id = p_id and profile_id = peer), 0))
      from public.dm_conversations c join public.profiles p on p.id = peer where c.id = p_id)
    when 'event' then (
      select jsonb_build_object('title', title, 'avatar_url', '') from public.social_events where id = p_id)
    else (
      select jsonb_build_object('title', name, 'avatar_url', '', 'avatar_path', avatar_path)
      from private.clubs where id = p_id) end;
end $$;

create function private.chats_of(p_account uuid) returns table (
  kind text, id uuid, title text, avatar_url text, avatar_path text, status text, since timestamptz
) language sql stable security definer set search_path = '' as $$
  select 'direct', c.id, p.name, p.avatar_url, null, c.status, c.updated_at
  from public.dm_conversations c
  join public.profiles p on p.id = case p_account when c.user_low then c.user_high else c.user_low end
  where p_account in (c.user_low, c.user_high)
  union all
  select 'team', c.id, c.name, null, c.avatar_path, null, m.joined_at
  from private.club_members m join private.clubs c on c.id = m.club_id where m.profile_id = p_account
  union all
  select 'event', e.id, e.title, null, null, null, coalesce(p.joined_at, e.created_at)
  from public.social_events e
  left join public.social_participations p on p.event_id = e.id and p.profile_id = p_account
  where (e.author_id = p_account or p.status = 'going')
    -- Once an event is over, a chat in which nobody wrote is of no use.
    and (e.closes_at > now() or exists (select from public.social_messages where event_id = e.id))
$$;

create function private.unread_messages(p_kind text, p_chat uuid, p_account uuid, p_since timestamptz)
returns bigint language sql stable security definer set search_path = '' as $$
  select count(*) from (
    select from private.messages
    where kind = p_kind and chat_id = p_chat and profile_id is distinct from p_account and deleted_at is null
      and seq > coalesce((
        select last_read_seq from private.chat_settings
        where kind = p_kind and chat_id = p_chat and profile_id = p_account), 0)
      -- What was said before a rider came is no news.
      and (p_kind = 'direct' or created_at > p_since)
    limit 100
  ) _
$$;

create function public.messenger_inbox(
  p_before_at timestamptz default null, p_before_kind text default null, p_before_id uuid default null,
  p_filter text default null, p_query text default null
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return coalesce((
    select jsonb_agg(to_jsonb(page) - 'since' order by updated_at desc, kind collate "C" desc, id desc)
    from (
      select c.*, case when m is null then '' else private.message_preview(m) end as preview,
        coalesce((m).created_at, c.since) as updated_at, u.unread_count
      from private.chats_of(account) c
      left join lateral (
        select m from private.messages m where m.kind = c.kind and m.chat_id = c.id order by m.seq desc limit 1
      ) last on true
      cross join lateral private.unread_messages(c.kind, c.id, account, c.since) u (unread_count)
      where (p_filter is null or p_filter = 'unread' and u.unread_count > 0 or p_filter = c.kind)
        and (coalesce(btrim(p_query), '') = ''
          or strpos(private.search_text(c.title), private.search_text(p_query)) > 0)
        and (p_before_at is null
          or (coalesce((m).created_at, c.since), c.kind collate "C", c.id) < (p_before_at, p_before_kind, p_before_id))
      order by updated_at desc, c.kind collate "C" desc, c.id desc limit 30
    ) page
  ), '[]');
end $$;
comment on function public.messenger_inbox is
  'The rider''s chats, the latest first, 30 at a time; fewer are the last.';

grant execute on function public.messenger_send, public.social_send_message, public.messenger_edit,
  public.messenger_react, public.messenger_read, public.messenger_typing, public.messenger_history,
  public.messenger_messages, public.messenger_shared_media, public.messenger_location_search,
  public.messenger_context, public.messenger_inbox to authenticated;

-- Complaints ------------------------------------------------------------------------------------

create function private.reported_message(p_id text, out author_id uuid, out content text)
language sql stable security definer set search_path = '' as $$
  select m.profile_id, concat_ws(E'\n', private.message_preview(m), m.content #>> '{location,label}')
  from private.messages m where m.id = p_id::uuid and m.deleted_at is null
$$;

create function private.remove_reported_message(p_id text) returns void
language sql security definer set search_path = '' as $$
  select private.erase_message(p_id::uuid)
$$;

insert into private.reportable_kinds (kind, reader, remover) values
  ('dm_message', 'reported_message', 'remove_reported_message'),
  ('event_message', 'reported_message', 'remove_reported_message'),
  ('club_message', 'reported_message', 'remove_reported_message');

-- The end of an account ---------------------------------------------------------------------------

create function private.erase_orphaned_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.body := '';
  new.content := '{"v": 2, "kind": "text"}';
  new.reactions := '[]';
  new.deleted_at := coalesce(new.deleted_at, now());
  return new;
end $$;
comment on function private.erase_orphaned_message is
  'What a rider wrote goes with the account; its place stays, so that others see no gap.';
create trigger erase_orphaned before update of profile_id on public.social_messages
  for each row when (new.profile_id is null) execute function private.erase_orphaned_message();
create trigger erase_orphaned before update of profile_id on public.club_messages
  for each row when (new.profile_id is null) execute function private.erase_orphaned_message();
