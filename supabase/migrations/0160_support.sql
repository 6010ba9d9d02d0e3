-- Each rider's chat with the support team. Riders reach it through the support service, which alone
-- may call the functions for riders; the team reads and answers with the last three.

create table private.support_messages (
  id uuid primary key default gen_random_uuid(),
  profile_id uuid not null references public.profiles on delete cascade,
  direction text not null check (direction in ('incoming', 'outgoing')),
  body text not null check (char_length(body) <= 4000),
  photo_id uuid,
  client_id uuid,
  created_at timestamptz not null,
  read_at timestamptz,
  check (body ~ '\S' or photo_id is not null),
  unique (profile_id, created_at),
  unique (profile_id, client_id)
);
alter table private.support_messages enable row level security;
create index on private.support_messages (profile_id) where direction = 'outgoing' and read_at is null;
comment on column private.support_messages.direction is
  'As the team sees it: "incoming" is what the rider has written.';
comment on column private.support_messages.photo_id is
  'The file <rider>/<photo> in the bucket support-photos.';
comment on column private.support_messages.client_id is
  'Chosen by the phone, so that a message whose answer was lost arrives once.';

create table private.support_uploads (
  profile_id uuid not null references public.profiles on delete cascade,
  photo_id uuid not null,
  created_at timestamptz not null default now(),
  primary key (profile_id, photo_id)
);
alter table private.support_uploads enable row level security;
comment on table private.support_uploads is 'Says how many photos a rider has sent lately.';

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('support-photos', 'support-photos', false, 5242880, '{image/jpeg,image/png,image/webp}');
insert into private.account_folders values ('support-photos');
insert into private.notification_kinds (kind, push_type) values ('app_support', 'app_support')
  on conflict do nothing;

create function private.support_json(p_message private.support_messages) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', p_message.id, 'clientMessageId', p_message.client_id, 'direction', p_message.direction,
    'text', p_message.body, 'attachmentId', p_message.photo_id,
    -- Phones compare these as texts.
    'createdAt', to_char(p_message.created_at at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"'))
$$;

create function private.add_support_message(
  p_account uuid, p_direction text, p_text text, p_photo uuid default null, p_client uuid default null
) returns private.support_messages language plpgsql security definer set search_path = '' as $$
declare
  message private.support_messages;
begin
  -- One after another in each chat: pages begin at a time, so that no two messages may share one.
  perform from public.profiles where id = p_account for no key update;
  if not found then
    raise exception 'rider_not_found';
  end if;
  select * into message from private.support_messages
    where profile_id = p_account and client_id = p_client;
  if found then
    if (message.body, message.photo_id) is distinct from (p_text, p_photo) then
      raise exception 'message_id_conflict';
    end if;
    return message;
  end if;
  insert into private.support_messages (profile_id, direction, body, photo_id, client_id, created_at)
    select p_account, p_direction, p_text, p_photo, p_client,
      greatest(date_trunc('milliseconds', clock_timestamp()), max(created_at) + interval '1 millisecond')
    from private.support_messages where profile_id = p_account
    returning * into message;
  return message;
end $$;

-- For riders ------------------------------------------------------------------------------------

create function private.may_write_to_support(p_account uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select count(*) < 200 from private.support_messages
  where profile_id = p_account and direction = 'incoming' and created_at > now() - interval '1 day'
$$;
comment on function private.may_write_to_support is
  'Suspended riders may: here they can ask why. Nobody may write without end.';

create function public.support_summary(p_account uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'unreadCount', (
      select count(*) from private.support_messages
      where profile_id = p_account and direction = 'outgoing' and read_at is null),
    'preview', coalesce((
      select case when body ~ '\S' then left(body, 200) else 'Фото' end from private.support_messages
      where profile_id = p_account order by created_at desc limit 1), ''),
    'canSend', private.may_write_to_support(p_account))
$$;

create function public.support_history(p_account uuid, p_before timestamptz default null)
returns jsonb language sql stable security definer set search_path = '' as $$
  with page as (
    select private.support_json(m) as message, created_at,
      row_number() over (order by created_at desc) as place
    from private.support_messages m
    where profile_id = p_account and created_at < coalesce(p_before, 'infinity')
    order by created_at desc limit 31
  )
  select jsonb_build_object(
    'messages', coalesce(jsonb_agg(message order by place) filter (where place <= 30), '[]'),
    'nextCursor', case when count(*) > 30
      then max(message ->> 'createdAt') filter (where place = 30) end)
  from page
$$;
comment on function public.support_history is
  'A page of 30, newest first; the cursor is there when older ones follow.';

create function public.support_read(p_account uuid, p_messages uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update private.support_messages set read_at = now()
    where profile_id = p_account and id = any (p_messages) and direction = 'outgoing' and read_at is null;
  if not exists (
    select from private.support_messages
    where profile_id = p_account and direction = 'outgoing' and read_at is null)
  then
    update public.social_notifications set read_at = now()
      where recipient_id = p_account and kind = 'app_support' and read_at is null;
  end if;
end $$;

create function public.support_begin_upload(p_account uuid, p_photo uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.support_uploads (profile_id, photo_id) values (p_account, p_photo)
    on conflict do nothing;
  if (select count(*) from private.support_uploads
    where profile_id = p_account and created_at > now() - interval '1 day') > 100
  then
    raise exception 'rate_limit';
  end if;
end $$;

create function public.support_write(p_account uuid, p_client uuid, p_text text, p_photo uuid default null)
returns jsonb language plpgsql security definer set search_path = '' as $$
begin
  if char_length(p_text) > 2000 or p_text !~ '\S' and p_photo is null then
    raise exception 'invalid_message';
  elsif p_photo is not null and not exists (
    select from storage.objects
    where bucket_id = 'support-photos' and name = concat(p_account, '/', p_photo))
  then
    raise exception 'photo_not_found';
  elsif not private.may_write_to_support(p_account) and not exists (
    select from private.support_messages where profile_id = p_account and client_id = p_client)
  then
    raise exception 'rate_limit';
  end if;
  return private.support_json(
    private.add_support_message(p_account, 'incoming', p_text, p_photo, p_client));
end $$;

-- For the team ----------------------------------------------------------------------------------

create function public.support_waiting()
returns table (rider uuid, name text, phone text, waiting_since timestamptz, message text)
language sql stable security definer set search_path = '' as $$
  select p.id, p.name, u.phone, last.created_at, public.support_summary(p.id) ->> 'preview'
  from (
    select distinct on (profile_id) * from private.support_messages
    order by profile_id, created_at desc
  ) last
  join public.profiles p on p.id = last.profile_id
  join auth.users u on u.id = p.id
  where last.direction = 'incoming'
  order by last.created_at
$$;
comment on function public.support_waiting is
  'Riders whose latest message has no answer yet, the longest wait first.';

create function public.support_conversation(p_rider uuid)
returns table (written_at timestamptz, author text, message text, photo text, seen boolean)
language sql stable security definer set search_path = '' as $$
  select created_at, case direction when 'incoming' then 'rider' else 'team' end, body,
    profile_id || '/' || photo_id, read_at is not null
  from private.support_messages where profile_id = p_rider order by created_at
$$;
comment on function public.support_conversation is
  'All of one chat. Photos are files of the bucket support-photos.';

create function public.support_answer(p_rider uuid, p_text text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.add_support_message(p_rider, 'outgoing', btrim(p_text));
  perform private.notify(p_rider, 'app_support', null, '{}', 'Поддержка VELQ', btrim(p_text));
end $$;
comment on function public.support_answer is 'Writes to a rider, who also gets a notification.';

grant execute on function public.support_summary, public.support_history, public.support_read,
  public.support_begin_upload, public.support_write, public.support_waiting,
  public.support_conversation, public.support_answer to service_role;
