-- The same rider with another account, or with an account for the number that the old one has left: still sent
-- away from outings, and still with the same limit for letters to strangers.

create table private.removed_phones (
  event_id uuid not null references public.social_events on delete cascade,
  mark text not null,
  primary key (event_id, mark)
);
alter table private.removed_phones enable row level security;
create index on private.removed_phones (mark);
comment on table private.removed_phones is 'Whom the author had sent away, see `private.event_removals`.';

create or replace function private.remember_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  left_mark constant text := private.phone_mark(old.phone);
begin
  if tg_op = 'DELETE' then
    delete from private.reports where author_id = old.id and status <> 'open';
    update private.reports set author_phone = left_mark where author_id = old.id;
  end if;
  insert into private.suspended_phones
    select left_mark, suspended_at from private.community_members
    where profile_id = old.id and suspended_at is not null
    on conflict do nothing;
  insert into private.blocked_phones
    select blocker_id, left_mark from public.rider_blocks where blocked_id = old.id
    on conflict do nothing;
  insert into private.removed_phones
    select event_id, left_mark from private.event_removals where profile_id = old.id
    on conflict do nothing;
  return old;
end $$;
create trigger remember_left_phone after update of phone on auth.users for each row
  when (old.phone <> '' and old.phone_confirmed_at is not null and new.phone is distinct from old.phone)
  execute function private.remember_phone();
comment on table private.suspended_phones is 'Of suspended accounts that were deleted, or have another number now.';
comment on table private.blocked_phones is 'Who had blocked an account that was deleted, or has another number now.';

create or replace function private.recognize_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  returning_mark constant text := private.phone_mark(new.phone);
begin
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

create or replace function private.assert_may_ask(p_account uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.assert_may_gather(p_account);
  if private.count_today(p_account, 'letter') > 30 then
    raise exception 'rate_limit' using detail = 'retry_after=3600';
  end if;
end $$;

create or replace function public.chat_request_account_deletion() returns text
language plpgsql security definer set search_path = '' set lock_timeout = '300ms' as $$
declare
  account uuid := private.token_account();
begin
  insert into private.account_deletions (account_id) values (account) on conflict do nothing;
  for attempt in 1 .. 15 loop
    begin
      -- All that belongs to the account goes with it: every table refers to it with a cascade.
      delete from auth.users where id = account;
      return (select reference::text from private.account_deletions where account_id = account);
    exception when lock_not_available or deadlock_detected or foreign_key_violation then
      -- It touches what belongs to others in an order of its own. So it steps aside before PostgreSQL
      -- finds that somebody else waits for it as well, and ends the other's request. And whom it has to
      -- remember something for may be gone at the same moment.
      perform pg_sleep(random() / 10);
    end;
  end loop;
  raise exception 'account_busy';
end $$;
