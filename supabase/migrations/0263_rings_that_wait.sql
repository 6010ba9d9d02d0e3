-- Pushes can wait for hours. What stays silent, since its rider has rung often enough, is heard all the same when an
-- earlier push about it still waits: that one then tells the latest.

create or replace function private.write_news(p_news private.news_due) returns void
language plpgsql security definer set search_path = '' as $$
declare
  told private.notification_kinds;
  unheard constant uuid[] := private.who_heard_enough(p_news);
  retold uuid[];
begin
  select * into told from private.notification_kinds where kind = p_news.kind;
  with rewritten as (
    -- Under its old id, so that a push that is on its way at this moment counts.
    update public.social_notifications
      set title = p_news.title, body = p_news.body, message_id = p_news.message_id, created_at = default, read_at = null
      where id in (
        select (
          select id from public.social_notifications n
          where recipient_id = rider and kind = p_news.kind and actor_id is not distinct from p_news.actor_id
            and target = p_news.target and split_part(body, ': ', 1) = split_part(p_news.body, ': ', 1)
            and exists (select from private.pushes where notification_id = n.id)
          order by created_at desc limit 1)
        from unnest(unheard) rider)
      returning recipient_id
  )
  select array_agg(recipient_id) into retold from rewritten;
  p_news.recipients := array(select unnest(p_news.recipients) except select unnest(retold));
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
    from unnest(unheard) rider
    where rider = any (p_news.recipients) and rider not in (select recipient_id from replaced));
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
