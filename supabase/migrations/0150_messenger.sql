-- Chats: of two riders ("direct"), of an event's company ("event") and of a club ("team"). All three
-- have the same messages; each kind has tables of its own, since change feeds are asked for by table.

create table public.dm_conversations (
  id uuid primary key default gen_random_uuid(),
  user_low uuid not null references public.profiles on delete cascade,
  user_high uuid not null references public.profiles on delete cascade,
  requester_id uuid not null,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'rejected')),
  updated_at timestamptz not null default clock_timestamp(),
  constraint dm_conversations_pair_key unique (user_low, user_high),
  constraint dm_conversations_pair_check check (
    user_low < user_high and requester_id in (user_low, user_high))
);
alter table public.dm_conversations enable row level security;
create index on public.dm_conversations (user_high);
comment on table public.dm_conversations is
  'One for each pair, the lower id first. Pending until the other rider accepts: strangers have one message to say who they are.';

create table public.dm_messages (
  id uuid primary key,
  conversation_id uuid not null references public.dm_conversations on delete cascade,
  seq integer not null,
  profile_id uuid references public.profiles on delete set null,
  body text not null check (char_length(body) <= 2000),
  content jsonb not null,
  reactions jsonb not null default '[]',
  created_at timestamptz not null default clock_timestamp(),
  deleted_at timestamptz,
  constraint dm_messages_seq_key unique (conversation_id, seq)
);
alter table public.dm_messages enable row level security;
create index on public.dm_messages (profile_id);
comment on column public.dm_messages.seq is
  'Counts the messages of a conversation without gaps: phones take a gap for messages that they miss. Deleted messages therefore stay as marks.';
comment on column public.dm_messages.content is 'What the message is besides its text.';

create table public.social_messages (
  id uuid primary key,
  event_id uuid not null references public.social_events on delete cascade,
  seq integer not null,
  profile_id uuid references public.profiles on delete set null,
  body text not null check (char_length(body) <= 2000),
  content jsonb not null,
  reactions jsonb not null default '[]',
  created_at timestamptz not null default clock_timestamp(),
  deleted_at timestamptz,
  constraint social_messages_seq_key unique (event_id, seq)
);
alter table public.social_messages enable row level security;
create index on public.social_messages (profile_id);

create table public.club_messages (
  id uuid primary key,
  club_id uuid not null references private.clubs on delete cascade,
  seq integer not null,
  profile_id uuid references public.profiles on delete set null,
  body text not null check (char_length(body) <= 2000),
  content jsonb not null,
  reactions jsonb not null default '[]',
  created_at timestamptz not null default clock_timestamp(),
  deleted_at timestamptz,
  constraint club_messages_seq_key unique (club_id, seq)
);
alter table public.club_messages enable row level security;
create index on public.club_messages (profile_id);

create table public.dm_settings (
  conversation_id uuid not null references public.dm_conversations on delete cascade,
  profile_id uuid not null references public.profiles on delete cascade,
  muted boolean not null default false,
  last_read_seq integer not null default 0,
  primary key (conversation_id, profile_id)
);
alter table public.dm_settings enable row level security;
create index on public.dm_settings (profile_id);

create table private.group_chat_settings (
  profile_id uuid not null references public.profiles on delete cascade,
  event_id uuid references public.social_events on delete cascade,
  club_id uuid references private.clubs on delete cascade,
  muted boolean not null default false,
  last_read_seq integer not null default 0,
  constraint group_chat_settings_key unique nulls not distinct (profile_id, event_id, club_id),
  constraint group_chat_settings_chat_check check (num_nonnulls(event_id, club_id) = 1)
);
alter table private.group_chat_settings enable row level security;
create index on private.group_chat_settings (event_id);
create index on private.group_chat_settings (club_id);

-- Who hears of changes: the policies run once for each change and listener, so each is one look-up.
grant select on public.dm_conversations, public.dm_messages, public.dm_settings, public.social_messages,
  public.club_messages to authenticated;
create policy "Riders read their conversations" on public.dm_conversations
  for select to authenticated using ((select auth.uid()) in (user_low, user_high));
create policy "Both riders read their messages" on public.dm_messages
  for select to authenticated using (exists (
    select from public.dm_conversations c
    where c.id = conversation_id and (select auth.uid()) in (c.user_low, c.user_high)));
create policy "Riders read their own settings" on public.dm_settings
  for select to authenticated using (profile_id = (select auth.uid()));
create policy "The company reads the chat of its event" on public.social_messages
  for select to authenticated using (private.in_event_company(event_id, (select auth.uid())));
create policy "Members read the chat of their club" on public.club_messages
  for select to authenticated using (private.club_role(club_id, (select auth.uid())) is not null);

alter publication supabase_realtime add table public.dm_conversations, public.dm_messages,
  public.dm_settings, public.social_messages, public.social_events, public.club_messages;

-- All messages as one table ---------------------------------------------------------------------

create view private.messages as
  select 'direct' as kind, conversation_id as chat_id, id, seq, profile_id, body, content, reactions,
    created_at, deleted_at
  from public.dm_messages
  union all
  select 'event', event_id, id, seq, profile_id, body, content, reactions, created_at, deleted_at
  from public.social_messages
  union all
  select 'team', club_id, id, seq, profile_id, body, content, reactions, created_at, deleted_at
  from public.club_messages;
comment on view private.messages is
  'Reads and writes the messages of all kinds of chats. Whoever writes takes the turn of the chat before.';

create function private.write_message() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  target text := case new.kind
    when 'direct' then 'dm_messages' when 'event' then 'social_messages' else 'club_messages' end;
  chat text := case new.kind
    when 'direct' then 'conversation_id' when 'event' then 'event_id' else 'club_id' end;
begin
  if tg_op = 'INSERT' then
    execute format(
      'insert into public.%I (%I, id, seq, profile_id, body, content, reactions, created_at)
       values ($1, $2, $3, $4, $5, $6, coalesce($7, ''[]''), coalesce($8, clock_timestamp()))', target, chat)
      using new.chat_id, new.id, new.seq, new.profile_id, new.body, new.content, new.reactions, new.created_at;
  else
    execute format(
      'update public.%I set body = $2, content = $3, reactions = $4, deleted_at = $5 where id = $1', target)
      using new.id, new.body, new.content, new.reactions, new.deleted_at;
  end if;
  return new;
end $$;
create trigger write_message instead of insert or update on private.messages
  for each row execute function private.write_message();

create view private.chat_settings as
  select 'direct' as kind, conversation_id as chat_id, profile_id, muted, last_read_seq
  from public.dm_settings
  union all
  select case when event_id is null then 'team' else 'event' end, coalesce(event_id, club_id), profile_id,
    muted, last_read_seq
  from private.group_chat_settings;

create function private.save_chat_settings(
  p_kind text, p_chat uuid, p_account uuid, p_seq integer, p_muted boolean
) returns void language plpgsql security definer set search_path = '' as $$
begin
  if p_kind = 'direct' then
    insert into public.dm_settings as s (conversation_id, profile_id, muted, last_read_seq)
      values (p_chat, p_account, coalesce(p_muted, false), p_seq)
      on conflict (conversation_id, profile_id) do update set
        muted = coalesce(p_muted, s.muted), last_read_seq = greatest(s.last_read_seq, p_seq)
      -- Every change is told to whoever listens.
      where s.last_read_seq < p_seq or s.muted <> p_muted;
  else
    insert into private.group_chat_settings as s (profile_id, event_id, club_id, muted, last_read_seq)
      values (p_account, case p_kind when 'event' then p_chat end, case p_kind when 'team' then p_chat end,
        coalesce(p_muted, false), p_seq)
      on conflict (profile_id, event_id, club_id) do update set
        muted = coalesce(p_muted, s.muted), last_read_seq = greatest(s.last_read_seq, p_seq);
  end if;
end $$;
comment on function private.save_chat_settings is
  'The read position only rises, and null leaves the sound as it is.';

-- Who may do what -------------------------------------------------------------------------------

create function private.chat_members(p_kind text, p_chat uuid) returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    when 'direct' then return query
      select unnest(array[user_low, user_high]) from public.dm_conversations where id = p_chat;
    when 'event' then return query
      select author_id from public.social_events where id = p_chat
      union
      select profile_id from public.social_participations where event_id = p_chat and status = 'going';
    else return query select profile_id from private.club_members where club_id = p_chat;
  end case;
end $$;

create function private.is_in_chat(p_kind text, p_chat uuid, p_account uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select case p_kind
    when 'direct' then exists (
      select from public.dm_conversations where id = p_chat and p_account in (user_low, user_high))
    when 'event' then private.in_event_company(p_chat, p_account)
    when 'team' then private.club_role(p_chat, p_account) is not null
    else false end
$$;

create function private.assert_in_chat(p_kind text, p_chat uuid, p_account uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if private.is_in_chat(p_kind, p_chat, p_account) then
    return;
  elsif p_kind = 'event' and not exists (select from public.social_events where id = p_chat) then
    raise exception 'event_not_found' using errcode = '42501';
  end if;
  raise exception 'forbidden' using errcode = '42501';
end $$;
comment on function private.assert_in_chat is
  'Phones delete what they have of a chat after this refusal: it means that the rider doesn''t belong there any more, and nothing else.';

create function private.chat_refusal(p_kind text, p_chat uuid, p_account uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  conversation public.dm_conversations;
begin
  if p_kind = 'direct' then
    select * into conversation from public.dm_conversations where id = p_chat;
    return case
      when private.is_blocked(conversation.user_low, conversation.user_high) then 'blocked'
      when conversation.status = 'rejected' and conversation.requester_id = p_account then 'dm_rejected'
      when conversation.status <> 'accepted' then 'dm_accept_required' end;
  elsif p_kind = 'event' and not exists (
    select from public.social_events
    where id = p_chat and status = 'published'
      -- Races and guided trips take nobody in once they have begun; their company goes on talking.
      and greatest(closes_at, starts_at + make_interval(mins => duration_minutes)) > now())
  then
    return 'event_closed';
  end if;
  return null;
end $$;
comment on function private.chat_refusal is
  'Why a member can''t write in this chat, whoever they are; null when they can.';

create function private.assert_may_chat(p_account uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  state jsonb := private.community_state(p_account);
begin
  if not (state -> 'enabled')::boolean then
    raise exception 'chat_unavailable';
  elsif (state -> 'account_deletion_pending')::boolean then
    raise exception 'account_deletion_pending';
  elsif (state -> 'suspended')::boolean then
    raise exception 'chat_suspended';
  elsif not (state -> 'phone_verified')::boolean then
    raise exception 'phone_verification_required';
  elsif not (state -> 'terms_accepted')::boolean then
    raise exception 'chat_terms_required';
  end if;
end $$;
comment on function private.assert_may_chat is 'The rules for writing to other riders at all, see chat_get_state.';

create function private.take_chat_turn(p_kind text, p_chat uuid) returns void
language sql set search_path = '' as $$
  select pg_advisory_xact_lock(hashtextextended(concat('chat ', p_kind, p_chat), 0))
$$;
comment on function private.take_chat_turn is
  'Until the end of the transaction, others who write in this chat wait here: numbers stay without gaps, and no reaction is lost.';

-- What riders see -------------------------------------------------------------------------------

create function private.message_preview(p_message private.messages) returns text
language sql stable security definer set search_path = '' as $$
  select case
    when p_message.deleted_at is not null then 'Сообщение удалено'
    -- A question about a listing begins with its title and link.
    when p_message.body <> '' then regexp_replace(
      p_message.body, '^Объявление: [^\n\r]{1,140}\nvelqapp://classifieds/[0-9a-fA-F-]{36}\n\n', '')
    else case p_message.content ->> 'kind'
      when 'location' then coalesce(nullif(p_message.content -> 'location' ->> 'label', ''), 'Метка на карте')
      when 'voice' then 'Голосовое сообщение'
      else 'Фото или видео' end end
$$;

create function private.rider_label(p_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (select jsonb_build_object('id', id, 'name', name, 'avatar_url', avatar_url)
      from public.profiles where id = p_id),
    '{"id": "", "name": "Аккаунт удалён", "avatar_url": null}')
$$;
