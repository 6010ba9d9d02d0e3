-- In chats that go on, the reactions of a deleted account still count, but name nobody.

create index on public.social_messages using gin (reactions jsonb_path_ops) where reactions <> '[]';
create index on public.club_messages using gin (reactions jsonb_path_ops) where reactions <> '[]';

create function private.leave_reactions() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  own constant jsonb := jsonb_build_array(jsonb_build_object('userIds', jsonb_build_array(old.id)));
  nobody constant text := gen_random_uuid();
begin
  update public.social_messages set reactions = replace(reactions::text, old.id::text, nobody)::jsonb
    where reactions <> '[]' and reactions @> own;
  update public.club_messages set reactions = replace(reactions::text, old.id::text, nobody)::jsonb
    where reactions <> '[]' and reactions @> own;
  return null;
end $$;
create trigger leave_reactions after delete on public.profiles
  for each row execute function private.leave_reactions();
