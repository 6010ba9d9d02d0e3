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

create table private.left_phones (
  mark text primary key,
  account_id uuid not null references auth.users on delete cascade
);
alter table private.left_phones enable row level security;
create index on private.left_phones (account_id);
comment on table private.left_phones is 
  'Earlier numbers of accounts that have another one now. What is lifted from the account is lifted from them, too.';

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
