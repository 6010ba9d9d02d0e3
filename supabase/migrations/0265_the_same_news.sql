-- A trip that was called off didn't ring at its riders' phones when the guide had changed it five times that day,
-- and each silent entry took another one along that said something else.

create or replace function private.who_heard_enough(p_news private.news_due) returns uuid[]
language plpgsql security definer set search_path = '' as $$
declare
  -- A request to be friends is about its sender, who may come with a new account each time. An outing that is
  -- moved again, "Новое время: …", is no other news than before.
  matter constant uuid := md5(
    replace(p_news.target::text, coalesce(p_news.actor_id::text, 'nobody'), '') || split_part(p_news.body, ': ', 1));
  counts constant interval := (select ring_counts from private.notification_kinds where kind = p_news.kind);
  enough uuid[];
begin
  if counts is null or p_news.ringer is null then
    return '{}';
  end if;
  with heard as (
    select rider, count(about) >= 20 or count(*) filter (where about = matter) >= 5 as is_enough
    from unnest(p_news.recipients) rider
    left join private.rings on ringer = p_news.ringer and kind = p_news.kind and listener = md5(rider::text)::uuid
      and created_at > now() - counts
    group by rider
  ), counted as (
    insert into private.rings (ringer, kind, listener, about)
      select p_news.ringer, p_news.kind, md5(rider::text)::uuid, matter from heard where not is_enough
  )
  select coalesce(array_agg(rider) filter (where is_enough), '{}') into enough from heard;
  return enough;
end $$;
comment on function private.who_heard_enough is
  'Counts a ring at each phone, and answers whose stay silent: one rider rings there five times with the same news about the same thing, and twenty times in all with news of one kind.';

create or replace function private.write_news(p_news private.news_due) returns void
language plpgsql security definer set search_path = '' as $$
declare
  told private.notification_kinds;
  unheard constant uuid[] := private.who_heard_enough(p_news);
begin
  select * into told from private.notification_kinds where kind = p_news.kind;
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
    from unnest(unheard) rider where rider not in (select recipient_id from replaced));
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
