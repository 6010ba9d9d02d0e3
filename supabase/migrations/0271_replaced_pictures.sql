-- A picture that its rider or club has replaced or taken away was public for ever. It goes a week after
-- the last row that named it: a phone whose save failed may name it again when it repeats that save.

alter table private.abandoned_folders add column due_at timestamptz not null default now();
comment on table private.abandoned_folders is
  'Files that nobody needs any more: folders, and single pictures by their paths. Only the storage service can remove them, so upkeep does it.';
comment on column private.abandoned_folders.owner_id is
  'Who may take the files back: with the message that they were for, or by showing the picture again.';

create function private.abandon_picture() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Rows from before `check_picture` may name anything. Only files in the owner's folder are the owner's.
  insert into private.abandoned_folders (bucket_id, folder, owner_id, due_at)
    select bucket_id, name, (to_jsonb(old) ->> tg_argv[1])::uuid, now() + interval '7 days'
    from storage.objects
    where bucket_id = tg_argv[0] and name = substring(to_jsonb(old) ->> tg_argv[2] from '[^/]+/[^/]+$')
      and starts_with(name, (to_jsonb(old) ->> tg_argv[1]) || '/')
    on conflict (bucket_id, folder) do update set due_at = excluded.due_at;
  return null;
end $$;
comment on function private.abandon_picture is
  'An "after update" trigger with a bucket and the names of two columns: the owner and the path or address of a picture.';

create trigger abandon_picture after update on public.profiles
  for each row when (old.avatar_url is distinct from new.avatar_url)
  execute function private.abandon_picture('rider-photos', 'id', 'avatar_url');
create trigger abandon_picture after update on public.motorcycles
  for each row when (old.photo_url is distinct from new.photo_url)
  execute function private.abandon_picture('rider-photos', 'profile_id', 'photo_url');
create trigger abandon_picture after update on private.clubs
  for each row when (old.avatar_path is distinct from new.avatar_path)
  execute function private.abandon_picture('club-avatars', 'id', 'avatar_path');

create or replace function public.abandoned_folders() returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(to_jsonb(f)), '[]') from (
    select * from private.abandoned_folders
    where due_at <= now() and not exists (
      select from public.profiles where id = owner_id and strpos(avatar_url, folder) > 0
      union all
      select from public.motorcycles where profile_id = owner_id and strpos(photo_url, folder) > 0
      union all
      select from private.clubs where id = owner_id and avatar_path = folder)
    limit 1000) f
$$;

create or replace function public.forget_abandoned_folder(p_bucket text, p_folder text) returns void
language sql security definer set search_path = '' as $$
  -- The pictures in it are gone, too, and their entries would still name a rider who deleted the account.
  delete from private.abandoned_folders
    where bucket_id = p_bucket and (folder = p_folder or starts_with(folder, p_folder || '/'))
$$;
