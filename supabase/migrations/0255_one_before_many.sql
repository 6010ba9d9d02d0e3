-- What one rider writes to another rings before the news of crowds, however long those have waited.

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
  delete from public.social_notifications where id in (
    select id
    from (
      select id, body, row_number() over (partition by recipient_id order by created_at desc) as place
      from public.social_notifications
      where recipient_id = any (p_news.recipients) and kind = p_news.kind and target = p_news.target and read_at is null
        -- As "is not distinct from", but found by the index.
        and (actor_id = p_news.actor_id or p_news.actor_id is null and actor_id is null)
    ) earlier
    where place >= told.unread_kept or body = p_news.body);
  -- What isn't heard is still right in the inbox, where it takes the place of an earlier entry.
  delete from public.social_notifications where id in (
    select (
      select id from public.social_notifications
      where recipient_id = rider and kind = p_news.kind and actor_id is not distinct from p_news.actor_id
        and (actor_id is not null or target = p_news.target)
      order by target = p_news.target desc, created_at limit 1)
    from unnest(unheard) rider);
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
