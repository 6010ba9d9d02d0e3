-- Chats of two riders: how they begin, and who wants them.

create function private.assert_may_ask(p_account uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.assert_may_gather(p_account);
  if (select count(*) from public.dm_conversations
    where requester_id = p_account and status <> 'accepted' and updated_at > now() - interval '1 day') >= 30
  then
    raise exception 'rate_limit' using detail = 'retry_after=3600';
  end if;
end $$;
comment on function private.assert_may_ask is 'Whether the rider may write to one more stranger today.';

create function public.dm_send(p_peer uuid, p_id uuid, p_body text, p_expected_owner uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  conversation public.dm_conversations;
  is_request boolean := false;
begin
  if p_peer is null or p_peer = account or not exists (select from public.profiles where id = p_peer) then
    raise exception 'invalid_peer';
  end if;
  -- Both may write at the same moment: they still have one conversation.
  perform pg_advisory_xact_lock(
    hashtextextended(concat('conversation ', least(account, p_peer), greatest(account, p_peer)), 0));
  select * into conversation from public.dm_conversations
    where user_low = least(account, p_peer) and user_high = greatest(account, p_peer);
  if not found then
    is_request := not private.are_friends(account, p_peer);
    if is_request then
      perform private.assert_may_chat(account);
      perform private.assert_may_ask(account);
    end if;
    insert into public.dm_conversations (user_low, user_high, requester_id, status)
      values (least(account, p_peer), greatest(account, p_peer), account, 'accepted')
      returning * into conversation;
  elsif conversation.status = 'pending' and conversation.requester_id = p_peer then
    -- Whoever writes to a rider that has asked already means yes.
    update public.dm_conversations set status = 'accepted' where id = conversation.id;
  end if;
  perform private.send_message(account, 'direct', conversation.id, p_id,
    jsonb_build_object('v', 2, 'kind', 'text', 'text', p_body));
  if is_request then
    update public.dm_conversations set status = 'pending' where id = conversation.id;
  end if;
  return jsonb_build_object('conversation_id', conversation.id);
end $$;
comment on function public.dm_send is
  'A message to a rider, which begins the conversation of the two if there is none. Friends talk at once, a stranger is asked first.';

create function public.dm_decide(p_conversation_id uuid, p_action text, p_expected_owner uuid)
returns public.dm_conversations language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  conversation public.dm_conversations;
begin
  perform private.assert_in_chat('direct', p_conversation_id, account);
  select * into conversation from public.dm_conversations where id = p_conversation_id for update;
  if p_action in ('mute', 'unmute') then
    perform private.save_chat_settings('direct', p_conversation_id, account, 0, p_action = 'mute');
  elsif p_action not in ('accept', 'reject') then
    raise exception 'invalid_action';
  elsif conversation.requester_id = account then
    raise exception 'forbidden' using detail = 'The other rider decides.';
  elsif p_action = 'accept' and conversation.status <> 'accepted' then
    perform private.assert_may_chat(account);
    if private.is_blocked(conversation.user_low, conversation.user_high) then
      raise exception 'blocked';
    end if;
    update public.dm_conversations set status = 'accepted' where id = p_conversation_id returning * into conversation;
    perform private.notify(conversation.requester_id, 'dm', account,
      jsonb_build_object('conversation_id', p_conversation_id), name, 'Запрос на переписку принят')
      from public.profiles where id = account;
  elsif p_action = 'reject' and conversation.status = 'pending' then
    update public.dm_conversations set status = 'rejected' where id = p_conversation_id returning * into conversation;
  end if;
  return conversation;
end $$;
comment on function public.dm_decide is
  'Accepts or rejects a request, or turns the sound of a conversation off and on. A rejected one can still be accepted.';

-- The same conversations, as earlier versions of the app read and change them ----------------------

create function public.dm_list_inbox(
  p_limit integer, p_before_updated_at timestamptz default null, p_before_id uuid default null
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return coalesce((
    select jsonb_agg(to_jsonb(page) order by updated_at desc, id desc)
    from (
      select c.*, p.id as peer_id, p.name as peer_name
      from public.dm_conversations c
      join public.profiles p on p.id = case account when c.user_low then c.user_high else c.user_low end
      where account in (c.user_low, c.user_high)
        and (p_before_updated_at is null or (c.updated_at, c.id) < (p_before_updated_at, p_before_id))
      order by c.updated_at desc, c.id desc limit least(greatest(p_limit, 1), 100)
    ) page
  ), '[]');
end $$;

create function public.dm_history(p_conversation_id uuid, p_before_seq integer, p_limit integer)
returns setof public.dm_messages language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.assert_in_chat('direct', p_conversation_id, private.account());
  return query
    select * from public.dm_messages
    where conversation_id = p_conversation_id and seq < coalesce(p_before_seq, 2147483647)
    order by seq desc limit least(greatest(p_limit, 1), 100);
end $$;

create function public.dm_get_read_state(p_conversation_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('last_read_seq', c -> 'last_read_seq', 'peer_read_seq', c -> 'peer_read_seq')
  from public.messenger_context('direct', p_conversation_id) c
$$;

create function public.dm_mark_read(p_conversation_id uuid, p_seq integer, p_expected_owner uuid) returns void
language sql security definer set search_path = '' as $$
  select public.messenger_read('direct', p_conversation_id, p_seq, p_expected_owner)
$$;

create function private.change_direct_message(p_id uuid, p_body text, p_owner uuid, p_delete boolean)
returns public.dm_messages language plpgsql security definer set search_path = '' as $$
declare
  message public.dm_messages;
begin
  select * into message from public.dm_messages where id = p_id;
  perform public.messenger_edit('direct', message.conversation_id, p_id, p_body, p_owner, p_delete);
  select * into message from public.dm_messages where id = p_id;
  return message;
end $$;

create function public.dm_edit(p_id uuid, p_body text, p_expected_owner uuid) returns public.dm_messages
language sql security definer set search_path = '' as $$
  select private.change_direct_message(p_id, p_body, p_expected_owner, false)
$$;

create function public.dm_delete(p_id uuid, p_expected_owner uuid) returns public.dm_messages
language sql security definer set search_path = '' as $$
  select private.change_direct_message(p_id, '', p_expected_owner, true)
$$;

grant execute on function public.dm_send, public.dm_decide, public.dm_list_inbox, public.dm_history,
  public.dm_get_read_state, public.dm_mark_read, public.dm_edit, public.dm_delete to authenticated;
