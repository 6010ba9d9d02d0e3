-- Whoever deletes the account and signs in with the same number is still the same rider: suspended, blocked, and
-- with the same limits as before. Of the number only a mark stays, from which nobody reads it.

create table private.phone_key (
  id boolean primary key default true check (id),
  key text not null default concat(gen_random_uuid(), gen_random_uuid())
);
alter table private.phone_key enable row level security;
insert into private.phone_key default values;
comment on table private.phone_key is
  'Without it a mark can''t be compared with all numbers that there are. Who changes it forgets all marks.';

create function private.phone_mark(p_phone text) returns text
language sql stable security definer set search_path = '' as $$
  select encode(sha256(convert_to(key || ltrim(p_phone, '+'), 'UTF8')), 'hex') from private.phone_key
$$;

create table private.suspended_phones (
  mark text primary key,
  suspended_at timestamptz not null
);
alter table private.suspended_phones enable row level security;
comment on table private.suspended_phones is 'Of suspended accounts that were deleted.';

create table private.blocked_phones (
  blocker_id uuid not null references public.profiles on delete cascade,
  mark text not null,
  primary key (blocker_id, mark)
);
alter table private.blocked_phones enable row level security;
create index on private.blocked_phones (mark);
comment on table private.blocked_phones is 'Who had blocked an account that was deleted.';

-- Otherwise nobody would ever be suspended who deletes the account after each complaint.
alter table private.reports
  drop constraint reports_author_id_fkey,
  add foreign key (author_id) references public.profiles on delete set null,
  add column author_phone text;
create index on private.reports (author_phone) where author_phone is not null;
comment on column private.reports.author_phone is 'The mark of an author whose account is deleted.';

create or replace function public.chat_moderate(p_report_id bigint, p_action text, p_note text)
returns void language plpgsql security definer set search_path = '' as $$
declare
  moderator uuid := private.assert_moderator();
  report private.reports;
begin
  update private.reports set status = 'resolved', action = p_action, moderator_id = moderator,
      moderator_note = btrim(p_note), resolved_at = now()
    where id = p_report_id and status = 'open' returning * into report;
  if not found then
    raise exception 'report_not_open';
  elsif p_action = 'remove_content' then
    perform private.remove_reported_content(report.target_type, report.target_id);
  elsif p_action = 'suspend_user' then
    if report.author_id is not null then
      insert into private.community_members (profile_id, suspended_at) values (report.author_id, now())
        on conflict (profile_id) do update set suspended_at = now();
    elsif report.author_phone is not null then
      insert into private.suspended_phones values (report.author_phone, now()) on conflict do nothing;
    else
      raise exception 'author_unknown';
    end if;
  end if;
end $$;

create function private.remember_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.reports where author_id = old.id and status <> 'open';
  update private.reports set author_phone = private.phone_mark(old.phone) where author_id = old.id;
  insert into private.suspended_phones
    select private.phone_mark(old.phone), suspended_at from private.community_members
    where profile_id = old.id and suspended_at is not null
    on conflict do nothing;
  insert into private.blocked_phones
    select blocker_id, private.phone_mark(old.phone) from public.rider_blocks where blocked_id = old.id
    on conflict do nothing;
  return old;
end $$;
create trigger remember_phone before delete on auth.users for each row
  when (old.phone <> '' and old.phone_confirmed_at is not null) execute function private.remember_phone();

create function private.recognize_phone() returns trigger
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
  update private.reports set author_id = new.id, author_phone = null where author_phone = returning_mark;
  return null;
end $$;
-- After the profile, which a trigger of an earlier name creates.
create trigger recognize_phone after insert or update of phone, phone_confirmed_at on auth.users for each row
  when (new.phone <> '' and new.phone_confirmed_at is not null) execute function private.recognize_phone();

-- Finding riders by their numbers -----------------------------------------------------------------

alter table private.phone_lookups add column caller text;
update private.phone_lookups set caller = private.phone_mark(u.phone) from auth.users u where u.id = account_id;
delete from private.phone_lookups where caller is null;
alter table private.phone_lookups drop column account_id, add primary key (caller);
comment on column private.phone_lookups.caller is
  'The mark of the caller''s own number: a new account with it goes on where the old one ended.';

create or replace function private.count_phone_lookups(p_account uuid, p_phones text[]) returns void
language plpgsql security definer set search_path = '' as $$
declare
  own constant text := (select private.phone_mark(phone) from auth.users where id = p_account);
  asked integer[];
begin
  insert into private.phone_lookups (caller) values (own) on conflict do nothing;
  update private.phone_lookups set marks = array(
      select unnest(marks) union select hashtext(salt || phone) & 16777215 from unnest(p_phones) phone)
    where caller = own returning marks into asked;
  -- A full phone book has 2000 numbers, and people change phones.
  if cardinality(asked) > 5000 then
    raise exception 'contact_matching_rate_limited';
  end if;
end $$;

create table private.demo_phones (mark text primary key);
alter table private.demo_phones enable row level security;
comment on table private.demo_phones is 'Numbers that sign anybody in without a call.';

create function public.phone_is_demo(p_phone text) returns void
language sql security definer set search_path = '' as $$
  insert into private.demo_phones values (private.phone_mark(p_phone)) on conflict do nothing
$$;
comment on function public.phone_is_demo is 'The phone service says so before it signs somebody in.';
grant execute on function public.phone_is_demo to service_role;

create or replace function public.match_rider_contacts_v2(phone_numbers text[]) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if not exists (select from auth.users where id = account and phone_confirmed_at is not null) then
    raise exception 'phone_verification_required';
  elsif coalesce(cardinality(phone_numbers), 0) not between 1 and 200
    or exists (select from unnest(phone_numbers) phone where (phone ~ '^\+[1-9][0-9]{7,14}$') is not true)
  then
    raise exception 'invalid_phone_numbers';
  elsif exists (
    select from auth.users u join private.demo_phones on mark = private.phone_mark(u.phone) where u.id = account)
  then
    -- It belongs to nobody, so that nobody has these numbers in a phone book.
    return '[]';
  end if;
  perform private.count_phone_lookups(account, phone_numbers);
  return coalesce((
    select jsonb_agg(private.found_rider(p, account) || jsonb_build_object('matched_phone', '+' || u.phone))
    from auth.users u join public.profiles p on p.id = u.id
    where u.phone = any (array(select ltrim(phone, '+') from unnest(phone_numbers) phone))
      and u.phone_confirmed_at is not null and p.onboarding_completed and p.id <> account
      and not exists (select from private.hidden_phones where profile_id = p.id)
      and not private.is_blocked(account, p.id)
  ), '[]');
end $$;
