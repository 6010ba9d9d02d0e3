-- Pushes: an entry of the inbox also goes to the rider's phones. It is written down in the transaction
-- that makes it, and `backend/push` hands it to the push service.

create function private.keep_latest_notifications() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.social_notifications where id in (
    select id from public.social_notifications where recipient_id = new.recipient_id
    order by created_at desc, id offset 200);
  return null;
end $$;
comment on function private.keep_latest_notifications is
  'As many as the inbox shows: the bell must not count what nobody can open any more.';
create trigger keep_latest after insert on public.social_notifications
  for each row execute function private.keep_latest_notifications();

alter table private.notification_kinds
  add column urgency smallint not null default 0 check (urgency between 0 and 2);
comment on column private.notification_kinds.urgency is
  '2: a cry for help, which overtakes everything; 1: somebody waits for the rider; 0: news.';
update private.notification_kinds set urgency = case kind when 'group_sos' then 2 else 1 end
  where kind in ('group_sos', 'group_resolved', 'group_invitation', 'dm', 'event_chat', 'club_chat',
    'app_support', 'invitation', 'changed', 'cancelled');

-- Phones ------------------------------------------------------------------------------------------

alter table private.devices add column session_id uuid;
comment on column private.devices.session_id is
  'The sign-in that registered the phone. Once it has ended, nothing goes there any more, even when the '
  'phone had no network to say so.';

create function private.is_signed_in(p_device private.devices) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_device.session_id is null or exists (select from auth.sessions where id = p_device.session_id)
$$;

create or replace function public.register_device(p_token text, p_active boolean, p_expected_owner uuid)
returns boolean language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if p_active then
    -- A phone belongs to whoever is signed in on it now.
    insert into private.devices (token, profile_id, session_id)
      values (p_token, account, (auth.jwt() ->> 'session_id')::uuid)
      on conflict (token) do update set
        profile_id = account, registered_at = now(), session_id = excluded.session_id;
    -- Nobody carries more phones, and each one costs a push.
    delete from private.devices where token in (
      select token from private.devices where profile_id = account order by registered_at desc, token offset 10);
  else
    delete from private.devices where token = p_token and profile_id = account;
  end if;
  return p_active;
end $$;

-- What is to be sent ------------------------------------------------------------------------------

create table private.pushes (
  notification_id uuid not null references public.social_notifications on delete cascade,
  token text not null references private.devices on delete cascade,
  urgency smallint not null,
  expires_at timestamptz not null,
  due_at timestamptz not null default now(),
  attempts smallint not null default 0,
  primary key (notification_id, token)
);
alter table private.pushes enable row level security;
create index on private.pushes (urgency desc, due_at);
create index on private.pushes (token);
comment on table private.pushes is
  'Those that still have to go out. One whose entry gave way to a newer one goes with it, so that after '
  'an hour without the push service a chat sends one push, not fifty.';

create function private.queue_pushes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.pushes (notification_id, token, urgency, expires_at)
    select new.id, d.token, k.urgency,
      -- Yesterday's cry for help only frightens.
      now() + case k.urgency when 2 then interval '1 hour' else interval '1 day' end
    from private.devices d, private.notification_kinds k
    where d.profile_id = new.recipient_id and k.kind = new.kind;
  if found then
    perform pg_notify('pushes', '');
  end if;
  return null;
end $$;
create trigger queue_pushes after insert on public.social_notifications
  for each row execute function private.queue_pushes();

create function private.push_data(p_entry public.social_notifications) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_object_agg(
      case field
        when 'guide_target_id' then 'targetId'
        when 'guide_target_type' then 'targetType'
        else split_part(field, '_', 1) || initcap(split_part(field, '_', 2))
      end, value) filter (where field not in ('peer_id', 'recommendation')), '{}')
    || jsonb_build_object(
      'type', (select push_type from private.notification_kinds where kind = p_entry.kind),
      'recipientId', p_entry.recipient_id, 'notificationId', p_entry.id)
  from jsonb_each(p_entry.target) _ (field, value)
$$;
comment on function private.push_data is 'What a tap needs to find its screen.';

create function private.is_push_wanted(p_push private.pushes) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_push.expires_at > now() and exists (
    select from public.social_notifications n
    join private.devices d on d.token = p_push.token and d.profile_id = n.recipient_id
    where n.id = p_push.notification_id and n.read_at is null and private.is_signed_in(d) and not exists (
      select from private.notification_preferences s where s.profile_id = n.recipient_id and not s.push_enabled))
$$;

create function public.pushes_due(p_limit integer) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  push private.pushes;
  found_some boolean;
  claimed jsonb := '[]';
begin
  loop
    found_some := false;
    for push in
      select * from private.pushes where due_at <= now()
      order by urgency desc, due_at limit p_limit for update skip locked
    loop
      found_some := true;
      if private.is_push_wanted(push) then
        update private.pushes set due_at = now() + interval '2 minutes', attempts = attempts + 1
          where notification_id = push.notification_id and token = push.token;
        claimed := claimed || (
          select jsonb_build_object(
            'notification', n.id, 'token', push.token, 'title', n.title, 'body', n.body,
            'data', private.push_data(n), 'urgency', push.urgency, 'expires_at', push.expires_at)
          from public.social_notifications n where n.id = push.notification_id);
      else
        delete from private.pushes where notification_id = push.notification_id and token = push.token;
      end if;
    end loop;
    exit when claimed <> '[]' or not found_some;
  end loop;
  return claimed;
end $$;
comment on function public.pushes_due is
  'Gives pushes to one sender, the most urgent first. Those of a sender that died are due again two '
  'minutes later.';

-- What became of them -----------------------------------------------------------------------------

create table private.push_tickets (
  ticket text primary key,
  token text not null references private.devices on delete cascade,
  sent_at timestamptz not null default now()
);
alter table private.push_tickets enable row level security;
create index on private.push_tickets (sent_at);
create index on private.push_tickets (token);
comment on table private.push_tickets is
  'Pushes that the service has taken. Some time later it tells whether the phone still exists.';

create function public.pushes_handed_over(p_results jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  result record;
begin
  for result in
    select * from jsonb_to_recordset(p_results) as _ (notification uuid, token text, outcome text, ticket text)
    order by token
  loop
    if result.outcome = 'gone' then
      delete from private.devices where token = result.token;
    elsif result.outcome = 'later' then
      update private.pushes set due_at = now()
          + least(2 ^ attempts, case urgency when 2 then 15 else 600 end) * interval '1 second'
        where notification_id = result.notification and token = result.token;
    else
      insert into private.push_tickets (ticket, token)
        select result.ticket, token from private.devices where token = result.token and result.ticket is not null
        on conflict do nothing;
      delete from private.pushes where notification_id = result.notification and token = result.token;
    end if;
  end loop;
end $$;
comment on function public.pushes_handed_over is
  'Outcomes are "sent" with a ticket, "refused" for good, "later", and "gone" for a phone without the app.';

create function public.push_receipts_due(p_limit integer) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(ticket), '[]') from (
    select ticket from private.push_tickets
    where sent_at < now() - interval '15 minutes' order by sent_at limit p_limit
  ) _
$$;

create function public.push_receipts_read(p_tickets text[], p_gone text[]) returns void
language sql security definer set search_path = '' as $$
  -- A phone that registered again since then has the app again.
  delete from private.devices d using private.push_tickets t
    where t.ticket = any (p_gone) and d.token = t.token and d.registered_at <= t.sent_at;
  delete from private.push_tickets where ticket = any (p_tickets);
$$;

grant execute on function public.pushes_due, public.pushes_handed_over, public.push_receipts_due,
  public.push_receipts_read to service_role;

create function private.remove_old_pushes() returns void
language sql security definer set search_path = '' as $$
  delete from private.pushes where expires_at <= now();
  -- The service forgets its receipts after a day.
  delete from private.push_tickets where sent_at < now() - interval '1 day';
  delete from private.devices d where not private.is_signed_in(d);
$$;
insert into private.upkeep_steps values ('remove_old_pushes');
