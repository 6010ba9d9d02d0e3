-- Photos, videos and voice messages. The sender's phone uploads a file into one bucket; once it is
-- checked, the service that runs beside the project moves it into another, from which members read.

create table private.message_media (
  id uuid primary key,
  owner_id uuid not null references public.profiles on delete cascade,
  kind text not null,
  chat_id uuid not null,
  media_kind text not null check (media_kind in ('image', 'video', 'audio')),
  mime text not null check (char_length(mime) <= 100),
  bytes bigint not null,
  state text not null default 'uploading' check (state in ('uploading', 'checking', 'ready', 'rejected')),
  error text,
  message_id uuid,
  facts jsonb not null default '{}',
  created_at timestamptz not null default now(),
  file_key text not null generated always as (id::text || '/source') stored
);
alter table private.message_media enable row level security;
create index on private.message_media (owner_id);
create index on private.message_media (message_id);
create index on private.message_media (created_at) where message_id is null;
create unique index on private.message_media (file_key);
comment on column private.message_media.facts is 'Width and height, or how many seconds it lasts.';
comment on column private.message_media.message_id is 'Null until a message with it has been sent.';

create function private.abandon_message_media() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.abandoned_folders (bucket_id, folder)
    values ('messenger-uploads', old.id::text), ('messenger-media', old.id::text) on conflict do nothing;
  return null;
end $$;
create trigger abandon_files after delete on private.message_media
  for each row execute function private.abandon_message_media();

create function private.drop_message_media() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.message_media where message_id = old.id;
  return null;
end $$;
create trigger drop_media after delete on public.dm_messages
  for each row when (old.content ? 'attachmentIds') execute function private.drop_message_media();
create trigger drop_media after delete on public.social_messages
  for each row when (old.content ? 'attachmentIds') execute function private.drop_message_media();
create trigger drop_media after delete on public.club_messages
  for each row when (old.content ? 'attachmentIds') execute function private.drop_message_media();

create function private.forget_unsent_media() returns void
language sql security definer set search_path = '' as $$
  delete from private.message_media where message_id is null and created_at < now() - interval '30 days'
$$;
insert into private.upkeep_steps values ('forget_unsent_media');

create function private.media_limit(p_media_kind text) returns bigint
language sql immutable set search_path = '' as $$
  select case p_media_kind when 'image' then 20971520 when 'video' then 104857600 when 'audio' then 10485760 end
$$;

create function private.media_state(p_media private.message_media) returns jsonb
language sql immutable set search_path = '' as $$
  select jsonb_build_object(
    'state', p_media.state, 'source_key', p_media.file_key, 'error', coalesce(p_media.error, ''))
$$;

create function public.messenger_media_register(
  p_kind text, p_id uuid, p_attachment_id uuid, p_media_kind text, p_mime text, p_bytes bigint,
  p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  media private.message_media;
begin
  perform private.assert_in_chat(p_kind, p_id, account);
  select * into media from private.message_media where id = p_attachment_id;
  if not found then
    perform private.assert_may_chat(account);
    if p_mime <> all (case p_media_kind
      when 'image' then '{image/jpeg,image/png,image/webp,image/heic,image/heif,image/gif}'::text[]
      when 'video' then '{video/mp4,video/quicktime,video/webm,video/3gpp,video/x-matroska}'
      when 'audio' then '{audio/mp4,audio/m4a,audio/x-m4a,audio/aac,audio/mpeg,audio/webm,audio/ogg}'
      else '{}' end)
    then
      raise exception 'invalid_media';
    elsif p_bytes not between 1 and private.media_limit(p_media_kind) then
      raise exception 'media_too_large';
    elsif (select count(*) from private.message_media where owner_id = account and message_id is null) >= 500 then
      raise exception 'rate_limit' using detail = 'retry_after=3600';
    end if;
    insert into private.message_media (id, owner_id, kind, chat_id, media_kind, mime, bytes)
      values (p_attachment_id, account, p_kind, p_id, p_media_kind, p_mime, p_bytes)
      on conflict do nothing;
    -- It may have been given up before, and is wanted after all.
    delete from private.abandoned_folders where folder = p_attachment_id::text;
    select * into media from private.message_media where id = p_attachment_id;
  end if;
  if (media.owner_id, media.kind, media.chat_id, media.media_kind, media.mime, media.bytes)
    is distinct from (account, p_kind, p_id, p_media_kind, p_mime, p_bytes)
  then
    raise exception 'invalid_media' using detail = 'This id belongs to another file.';
  end if;
  return private.media_state(media);
end $$;
comment on function public.messenger_media_register is
  'Announces a file for a message, and answers how far it has come when called again.';

create function public.messenger_media_finalize(
  p_attachment_id uuid, p_expected_owner uuid, p_cancel boolean default false
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  media private.message_media;
  stored bigint;
begin
  if p_cancel then
    -- A message whose answer was lost keeps its files.
    delete from private.message_media where id = p_attachment_id and owner_id = account and message_id is null;
    return '{"state": "cancelled", "error": ""}';
  end if;
  select * into media from private.message_media
    where id = p_attachment_id and owner_id = account for update;
  if not found then
    raise exception 'attachment_archive_expired';
  elsif media.state = 'uploading' then
    select (metadata ->> 'size')::bigint into stored from storage.objects
      where bucket_id = 'messenger-uploads' and name = media.file_key;
    if stored is null then
      raise exception 'upload_incomplete';
    end if;
    update private.message_media set
        state = case stored when media.bytes then 'checking' else 'rejected' end,
        error = case when stored <> media.bytes then 'media_size_mismatch' end
      where id = p_attachment_id returning * into media;
    perform pg_notify('message_media', '');
  end if;
  return private.media_state(media);
end $$;
comment on function public.messenger_media_finalize is
  'Says that the file has been uploaded. It is checked soon after; register tells how that ended.';

create function public.messenger_media_unchecked() returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('id', id, 'file_key', file_key, 'media_kind', media_kind)), '[]')
  from (
    select * from private.message_media where state = 'checking' order by created_at limit 20
  ) _
$$;
create function public.messenger_media_checked(p_id uuid, p_error text, p_facts jsonb default '{}')
returns void language sql security definer set search_path = '' as $$
  update private.message_media set state = case when p_error is null then 'ready' else 'rejected' end,
    error = p_error, facts = p_facts where id = p_id and state = 'checking'
$$;
grant execute on function public.messenger_media_unchecked, public.messenger_media_checked to service_role;
grant execute on function public.messenger_media_register, public.messenger_media_finalize to authenticated;

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('messenger-uploads', 'messenger-uploads', false, 104857600, '{image/*,video/*,audio/*}'),
  ('messenger-media', 'messenger-media', false, 104857600, '{image/*,video/*,audio/*}');

create function private.may_upload_media(p_key text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from private.message_media
    where file_key = p_key and owner_id = auth.uid() and state = 'uploading')
$$;
create function private.may_see_media(p_key text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from private.message_media
    where file_key = p_key and state = 'ready' and private.is_in_chat(kind, chat_id, auth.uid())
      and (message_id is not null or owner_id = auth.uid()))
$$;
grant execute on function private.may_upload_media, private.may_see_media to authenticated;
create policy "Riders upload the files that they have announced" on storage.objects
  for insert to authenticated with check (bucket_id = 'messenger-uploads' and private.may_upload_media(name));
create policy "Riders find the files that they upload" on storage.objects
  for select to authenticated using (bucket_id = 'messenger-uploads' and private.may_upload_media(name));
create policy "Members see what is sent in their chats" on storage.objects
  for select to authenticated using (bucket_id = 'messenger-media' and private.may_see_media(name));

create function private.attachments(p_message private.messages) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(
    jsonb_build_object('id', m.id, 'kind', m.media_kind, 'object_key', m.file_key, 'bytes', m.bytes) || m.facts
    order by position), '[]')
  from jsonb_array_elements_text(p_message.content -> 'attachmentIds') with ordinality _ (id, position)
  join private.message_media m on m.id = _.id::uuid
$$;
