-- A rider who returned to an earlier number was suspended and blocked again as on the day of leaving it, whatever
-- had been lifted since. While an account lives, only the account says who is kept out.

create table private.left_phones (
  mark text primary key,
  account_id uuid not null references auth.users on delete cascade
);
alter table private.left_phones enable row level security;
create index on private.left_phones (account_id);
comment on table private.left_phones is 'Earlier numbers of accounts that have another one now.';
comment on table private.suspended_phones is 'Of suspended accounts that were deleted.';
comment on table private.blocked_phones is 'Who had blocked an account that was deleted.';

create function private.remember_rider(p_account uuid, p_mark text) returns void
language sql security definer set search_path = '' as $$
  insert into private.suspended_phones
    select p_mark, suspended_at from private.community_members
    where profile_id = p_account and suspended_at is not null
    on conflict do nothing;
  insert into private.blocked_phones
    select blocker_id, p_mark from public.rider_blocks where blocked_id = p_account
    on conflict do nothing;
  insert into private.removed_phones
    select event_id, p_mark from private.event_removals where profile_id = p_account
    on conflict do nothing;
$$;
comment on function private.remember_rider is
  'Whoever comes with this phone next is kept out as this account is now, see `private.recognize_phone`.';

create or replace function private.remember_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  last_mark constant text := private.phone_mark(old.phone);
begin
  delete from private.reports where author_id = old.id and status <> 'open';
  update private.reports set author_phone = last_mark where author_id = old.id;
  perform private.remember_rider(old.id, mark)
    from (select last_mark as mark union select mark from private.left_phones where account_id = old.id) _;
  return old;
end $$;

create function private.leave_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.left_phones values (private.phone_mark(old.phone), old.id)
    on conflict (mark) do update set account_id = excluded.account_id;
  return null;
end $$;
drop trigger remember_left_phone on auth.users;
create trigger leave_phone after update of phone on auth.users for each row
  when (old.phone <> '' and old.phone_confirmed_at is not null and new.phone is distinct from old.phone)
  execute function private.leave_phone();

create or replace function private.recognize_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  returning_mark constant text := private.phone_mark(new.phone);
begin
  perform private.remember_rider(account_id, mark) from private.left_phones
    where mark = returning_mark and account_id <> new.id;
  delete from private.left_phones where mark = returning_mark;
  -- From now on the account says it, until it is deleted again: what is lifted there stays lifted.
  with suspension as (delete from private.suspended_phones where mark = returning_mark returning suspended_at)
  insert into private.community_members (profile_id, suspended_at) select new.id, suspended_at from suspension
    on conflict (profile_id) do update set suspended_at = excluded.suspended_at;
  with blocks as (delete from private.blocked_phones where mark = returning_mark returning blocker_id)
  insert into public.rider_blocks (blocker_id, blocked_id) select blocker_id, new.id from blocks
    where blocker_id <> new.id
    on conflict do nothing;
  with removals as (delete from private.removed_phones where mark = returning_mark returning event_id)
  insert into private.event_removals (event_id, profile_id) select event_id, new.id from removals
    on conflict do nothing;
  update private.reports set author_id = new.id, author_phone = null where author_phone = returning_mark;
  return null;
end $$;
