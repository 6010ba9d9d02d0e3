-- Who wrote to somebody whose account is deleted keeps their own words; of the other nothing stays.

create trigger erase_orphaned before update of profile_id on public.dm_messages
  for each row when (new.profile_id is null) execute function private.erase_orphaned_message();

alter table public.dm_conversations
  drop constraint dm_conversations_user_low_fkey,
  drop constraint dm_conversations_user_high_fkey;
comment on column public.dm_conversations.user_low is
  'Without a profile once the account is deleted: then this is an id that nobody ever had. The same holds for user_high.';

create function private.leave_conversations() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  conversation public.dm_conversations;
  peer uuid;
  nobody uuid;
begin
  for conversation in
    select * from public.dm_conversations where old.id in (user_low, user_high)
  loop
    peer := case old.id when conversation.user_low then conversation.user_high else conversation.user_low end;
    if exists (
      select from public.dm_messages
      where conversation_id = conversation.id and profile_id = peer and deleted_at is null)
    then
      nobody := gen_random_uuid();
      update public.dm_conversations set
        user_low = least(peer, nobody), user_high = greatest(peer, nobody), status = 'accepted',
        requester_id = case requester_id when peer then peer else nobody end
        where id = conversation.id;
      update public.dm_messages set reactions = replace(reactions::text, old.id::text, nobody::text)::jsonb
        where conversation_id = conversation.id and strpos(reactions::text, old.id::text) > 0;
    else
      delete from public.dm_conversations where id = conversation.id;
    end if;
  end loop;
  return null;
end $$;
create trigger leave_conversations after delete on public.profiles
  for each row execute function private.leave_conversations();

create or replace function private.chat_refusal(p_kind text, p_chat uuid, p_account uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  conversation public.dm_conversations;
begin
  if p_kind = 'direct' then
    select * into conversation from public.dm_conversations where id = p_chat;
    return case
      when private.is_blocked(conversation.user_low, conversation.user_high) then 'blocked'
      when (select count(*) from public.profiles
        where id in (conversation.user_low, conversation.user_high)) < 2 then 'blocked'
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

create or replace function public.messenger_context(p_kind text, p_id uuid) returns jsonb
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
        'title', private.rider_label(peer) -> 'name', 'avatar_url', p.avatar_url, 'peer_id', p.id, 'status', c.status,
        'requester_id', c.requester_id, 'blocked', private.is_blocked(account, peer),
        'blocked_by_me', exists (
          select from public.rider_blocks where blocker_id = account and blocked_id = peer),
        'peer_read_seq', coalesce((
          select last_read_seq from public.dm_settings where conversation_id = p_id and profile_id = peer), 0))
      from public.dm_conversations c left join public.profiles p on p.id = peer where c.id = p_id)
    when 'event' then (
      select jsonb_build_object('title', title, 'avatar_url', '') from public.social_events where id = p_id)
    else (
      select jsonb_build_object('title', name, 'avatar_url', '', 'avatar_path', avatar_path)
      from private.clubs where id = p_id) end;
end $$;

create or replace function private.chats_of(p_account uuid) returns table (
  kind text, id uuid, title text, avatar_url text, avatar_path text, status text, since timestamptz
) language sql stable security definer set search_path = '' as $$
  select 'direct', c.id, private.rider_label(p.id) ->> 'name', p.avatar_url, null, c.status, c.updated_at
  from public.dm_conversations c
  left join public.profiles p on p.id = case p_account when c.user_low then c.user_high else c.user_low end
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
