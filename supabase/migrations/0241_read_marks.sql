-- A phone sends by itself what was written without a network. Its rider may not have seen what others
-- have written since, so that an own message says nothing of how far somebody has read.

create or replace function private.add_message(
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
  perform private.tell_of_message(added);
end $$;
