-- What an account may do among other riders, complaints and their moderation, and the end of an
-- account.

create table private.community_settings (
  id boolean primary key default true check (id),
  enabled boolean not null default true,
  terms_version text not null
);
alter table private.community_settings enable row level security;
insert into private.community_settings (terms_version) values ('2026-09-06');

create table private.community_members (
  profile_id uuid primary key references public.profiles on delete cascade,
  terms_version text,
  terms_accepted_at timestamptz,
  suspended_at timestamptz,
  is_moderator boolean not null default false
);
alter table private.community_members enable row level security;
comment on column private.community_members.is_moderator is 'Set by hand: there is no screen for it.';

create table private.account_deletions (
  account_id uuid primary key,
  reference uuid not null default gen_random_uuid(),
  requested_at timestamptz not null default now()
);
alter table private.account_deletions enable row level security;
comment on table private.account_deletions is
  'Kept for a few days: a phone whose request got no answer asks again with its old token.';

create function private.community_state(p_account uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'enabled', s.enabled,
    'terms_accepted', m.terms_version is not distinct from s.terms_version,
    'terms_version', s.terms_version,
    'phone_verified', exists (
      select from auth.users u where u.id = p_account and u.phone_confirmed_at is not null),
    'account_deletion_pending', exists (
      select from private.account_deletions d where d.account_id = p_account),
    'suspended', m.suspended_at is not null,
    'is_moderator', coalesce(m.is_moderator, false))
  from private.community_settings s
  left join private.community_members m on m.profile_id = p_account
$$;

create function public.chat_get_state() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return private.community_state(private.account());
end $$;

create function public.chat_accept_terms(p_version text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if p_version is distinct from (select terms_version from private.community_settings) then
    raise exception 'terms_outdated';
  end if;
  insert into private.community_members (profile_id, terms_version, terms_accepted_at)
    values (account, p_version, now())
    on conflict (profile_id) do update
      set terms_version = excluded.terms_version, terms_accepted_at = excluded.terms_accepted_at;
  return private.community_state(account);
end $$;

-- Complaints ------------------------------------------------------------------------------------

create table private.reports (
  id bigint generated always as identity primary key,
  reporter_id uuid references public.profiles on delete set null,
  author_id uuid references public.profiles on delete cascade,
  target_type text not null check (target_type in (
    'profile', 'dm_message', 'event_message', 'club_message', 'guide_profile', 'guide_program')),
  target_id text not null,
  reason text not null check (reason in (
    'spam', 'harassment', 'violence', 'sexual_content', 'child_safety', 'illegal_content', 'other')),
  details text not null check (char_length(details) <= 2000),
  snapshot text not null,
  evidence_missing boolean not null,
  status text not null default 'open' check (status in ('open', 'resolved')),
  action text check (action in ('dismiss', 'remove_content', 'suspend_user')),
  moderator_id uuid references public.profiles on delete set null,
  moderator_note text,
  created_at timestamptz not null default now(),
  resolved_at timestamptz
);
alter table private.reports enable row level security;
create index on private.reports (status, created_at);
create index on private.reports (reporter_id, created_at);
create index on private.reports (author_id);
comment on column private.reports.snapshot is
  'What was reported, as it read then: its author may change it later.';

create function private.reported_content(p_type text, p_id text, out author_id uuid, out content text)
language plpgsql stable security definer set search_path = '' as $$
begin
  if p_type = 'profile' then
    select id, concat_ws(E'\n', name, city, bio, preferred_pace, nullif(array_to_string(social_links, E'\n'), ''))
      into author_id, content from public.profiles where id::text = p_id;
  end if;
end $$;
comment on function private.reported_content is
  'Author and text of a reported thing. Each area that can be reported adds its kind here.';

create function private.remove_reported_content(p_type text, p_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if p_type = 'profile' then
    update public.profiles set name = default, bio = null, preferred_pace = null, avatar_url = null,
      social_links = '{}' where id::text = p_id;
  else
    raise exception 'content_not_removable';
  end if;
end $$;

create function public.chat_report(
  p_target_type text, p_target_id text, p_reason text, p_details text default ''
) returns text language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
  content record;
  report bigint;
begin
  -- Pressed twice, it is still one complaint.
  select id into report from private.reports
    where reporter_id = account and target_type = p_target_type and target_id = p_target_id
      and reason = p_reason and status = 'open';
  if found then
    return report::text;
  elsif (select count(*) from private.reports
    where reporter_id = account and created_at > now() - interval '1 day') >= 50
  then
    raise exception 'rate_limit';
  end if;
  select * into content from private.reported_content(p_target_type, p_target_id);
  insert into private.reports
    (reporter_id, author_id, target_type, target_id, reason, details, snapshot, evidence_missing)
  values (account, content.author_id, p_target_type, p_target_id, p_reason, btrim(p_details),
    coalesce(content.content, ''), content.content is null)
  returning id into report;
  return report::text;
end $$;

create function private.assert_moderator() returns uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if not exists (select from private.community_members where profile_id = account and is_moderator) then
    raise exception 'forbidden';
  end if;
  return account;
end $$;

create function public.chat_moderation_queue(p_status text default 'open', p_limit integer default 50)
returns jsonb language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.assert_moderator();
  return coalesce((
    select jsonb_agg(jsonb_build_object(
      'id', id::text, 'created_at', created_at, 'reason', reason, 'target_type', target_type,
      'snapshot', snapshot, 'evidence_missing', evidence_missing, 'details', details,
      'status', status, 'action', action, 'moderator_note', moderator_note) order by position)
    from (
      -- Open ones wait their turn; of the resolved ones the latest decision is the first.
      select *, row_number() over (order by resolved_at desc nulls last, created_at, id) as position
      from private.reports where status = p_status
      order by position limit least(greatest(p_limit, 1), 200)
    ) page
  ), '[]');
end $$;

create function public.chat_moderate(p_report_id bigint, p_action text, p_note text)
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
    if report.author_id is null then
      raise exception 'author_unknown';
    end if;
    insert into private.community_members (profile_id, suspended_at) values (report.author_id, now())
      on conflict (profile_id) do update set suspended_at = now();
  end if;
end $$;

-- The end of an account -------------------------------------------------------------------------

create table private.abandoned_folders (
  bucket_id text not null,
  folder text not null,
  primary key (bucket_id, folder)
);
alter table private.abandoned_folders enable row level security;
comment on table private.abandoned_folders is
  'Files of deleted accounts. Only the storage service can remove them, so upkeep does it.';

create function private.abandon_files() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.abandoned_folders values ('rider-photos', old.id::text) on conflict do nothing;
  return old;
end $$;
create trigger abandon_files after delete on public.profiles
  for each row execute function private.abandon_files();

create function public.chat_request_account_deletion() returns text
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  insert into private.account_deletions (account_id) values (account) on conflict do nothing;
  -- All that belongs to the account goes with it: every table refers to it with a cascade.
  delete from auth.users where id = account;
  return (select reference::text from private.account_deletions where account_id = account);
end $$;
comment on function public.chat_request_account_deletion is
  'Deletes the caller''s account at once; asked again, it answers the same reference.';

grant execute on function public.chat_get_state, public.chat_accept_terms, public.chat_report,
  public.chat_moderation_queue, public.chat_moderate, public.chat_request_account_deletion
  to authenticated;
