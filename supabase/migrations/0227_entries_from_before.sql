-- Entries from before `0211_inbox_of_today.sql`, brought to its rules in a transaction of their own: there may be
-- millions, and whoever writes or reads others meanwhile doesn't wait.

-- A hosted project ends a statement after 2 minutes.
set statement_timeout = 0;

update public.social_notifications set actor_id = null
  where actor_id is not null
    and (kind = 'cancelled' or kind = 'guide' and body in (
      'Поездка отменена', 'Гид отменил вашу заявку', 'Приглашение ведущим отозвано'));

-- The messages by what entries know of them, which no index of theirs can find.
create temporary table told as
  select id, chat_id, profile_id, created_at from private.messages where profile_id is not null;
create index on told (chat_id, profile_id, created_at);
update public.social_notifications n set message_id = (
    select id from told m
    where m.chat_id = coalesce(n.target ->> 'conversation_id', n.target ->> 'event_id', n.target ->> 'club_id')::uuid
      and m.profile_id = n.actor_id and m.created_at <= n.created_at
    order by m.created_at desc limit 1)
  where kind in ('dm', 'event_chat', 'club_chat') and message_id is null;
drop table told;

delete from public.social_notifications n using private.messages m
  where m.id = n.message_id and m.deleted_at is not null;
update public.social_notifications n set body = private.message_news(m)
  from private.messages m where m.id = n.message_id and n.body <> private.message_news(m);
