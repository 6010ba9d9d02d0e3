-- Ways around what riders have decided, and around limits that keep lists and phones usable for all.

-- Where a rider will be is not for those whom the rider has blocked.
create or replace function public.calendar_members(p_kind text, p_id text, p_offset integer) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if p_kind = 'event' and not private.can_see_event(p_id::uuid, account) then
    raise exception 'forbidden';
  end if;
  return coalesce((
    select jsonb_agg(to_jsonb(page) order by is_friend desc, name, profile_id)
    from (
      select r.id as profile_id, r.name, r.avatar_url,
        r.id in (select private.friends_of(account)) as is_friend
      from private.calendar_marks m join public.profiles r on r.id = m.profile_id
      where m.is_public and (
        m.race_id = case p_kind when 'race' then p_id end
        or m.event_id = case p_kind when 'event' then p_id::uuid end)
        and not private.is_blocked(account, r.id)
      order by is_friend desc, r.name, r.id limit 50 offset greatest(p_offset, 0)
    ) page
  ), '[]');
end $$;

create or replace function public.messenger_typing(p_kind text, p_id uuid, p_active boolean default null)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  perform private.assert_in_chat(p_kind, p_id, account);
  if p_active is null then
    return coalesce((
      select jsonb_agg(jsonb_build_object('name', p.name) order by t.until)
      from private.typing_riders t join public.profiles p on p.id = t.profile_id
      where t.kind = p_kind and t.chat_id = p_id and t.profile_id <> account and t.until > now()
        and not private.is_blocked(account, t.profile_id)
    ), '[]');
  elsif p_active then
    -- Phones repeat it every few seconds, and often don't say that it has ended.
    insert into private.typing_riders values (p_kind, p_id, account, now() + interval '7 seconds')
      on conflict (chat_id, kind, profile_id) do update set until = excluded.until;
  else
    delete from private.typing_riders where kind = p_kind and chat_id = p_id and profile_id = account;
  end if;
  return null;
end $$;

-- A file that was given up can be wanted after all, by the rider who gave it up. Everybody else who
-- knows the id of a deleted photo, rider or club could keep the files from being removed.
alter table private.abandoned_folders add column owner_id uuid;
comment on column private.abandoned_folders.owner_id is 'Who may take the files back: they were for a message.';

create or replace function private.abandon_message_media() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.abandoned_folders (bucket_id, folder, owner_id)
    values ('messenger-uploads', old.id::text, old.owner_id), ('messenger-media', old.id::text, old.owner_id)
    on conflict do nothing;
  return null;
end $$;

create or replace function public.messenger_media_register(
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
    elsif exists (
      select from private.abandoned_folders
      where folder = p_attachment_id::text and owner_id is distinct from account)
    then
      raise exception 'invalid_media' using detail = 'This id belongs to files that are being removed.';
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

-- Whoever asks, takes it back and asks again would ring at the other's phone each time.
create function private.count_asking(p_account uuid, p_whom text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  -- Nobody's id stays here when the account is gone.
  asked constant text := md5('ask ' || p_whom);
begin
  insert into private.commands (account_id, command_id, request)
    values (p_account, gen_random_uuid(), asked);
  if 5 < (
    select count(*) from private.commands
    where account_id = p_account and request = asked and created_at > now() - interval '1 day')
  then
    raise exception 'limit_exceeded';
  end if;
end $$;
comment on function private.count_asking is 'Refuses the sixth request to the same rider or club within a day.';

create or replace function private.request_friendship(p_account uuid, p_peer uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if (select count(*) from public.friendships
    where requester_id = p_account and status = 'pending') >= 300
  then
    raise exception 'limit_exceeded';
  end if;
  insert into public.friendships (user_low, user_high, requester_id)
    values (least(p_account, p_peer), greatest(p_account, p_peer), p_account)
    on conflict do nothing;
  if found then
    perform private.count_asking(p_account, 'friend ' || p_peer);
    perform private.tell_of_friendship(p_peer, 'friend_request', p_account, 'Хочет дружить');
  end if;
end $$;

create or replace function private.ask_to_join(p_club private.clubs, p_rider uuid, p_invited_by uuid)
returns void language plpgsql security definer set search_path = '' as $$
begin
  if private.club_role(p_club.id, p_rider) is not null then
    raise exception 'already_member';
  end if;
  insert into private.club_requests (club_id, profile_id, invited_by)
    values (p_club.id, p_rider, p_invited_by) on conflict do nothing;
  if not found then
    raise exception 'request_pending';
  end if;
  perform private.count_asking(coalesce(p_invited_by, p_rider), concat('club ', p_club.id, p_rider));
  if p_invited_by is not null then
    perform private.tell_of_club(p_rider, 'club_invite', p_invited_by, p_club, '%s зовёт в клуб');
  else
    perform private.tell_of_club(profile_id, 'club_request', p_rider, p_club, '%s хочет вступить в клуб')
      from private.club_members where club_id = p_club.id and role in ('owner', 'admin');
  end if;
end $$;

-- The newest listings are on top: one seller could push those of all others out of sight.
create function private.limit_listings() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if 100 < (
    select count(*) from private.listings
    where owner_id = new.owner_id and published_at > now() - interval '1 day')
  then
    raise exception 'limit_exceeded';
  end if;
  return null;
end $$;
create trigger limit_listings after insert on private.listings
  for each row execute function private.limit_listings();

-- No place has a longer name, and a text of megabytes would be read again for each club.
create or replace function private.same_place(a text, b text) returns boolean
language sql immutable set search_path = '' as $$
  select private.search_text(left(a, 300)) = private.search_text(left(b, 300))
$$;
