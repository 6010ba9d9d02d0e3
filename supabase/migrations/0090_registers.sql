-- Registers: what every area adds to is a table, and an area inserts its own rows. Functions that
-- each area had to write anew would undo the additions of the others.

-- What riders can report ------------------------------------------------------------------------

create table private.reportable_kinds (
  kind text primary key,
  reader text not null
    check (to_regprocedure(format('private.%I(text)', reader)) is not null),
  remover text
    check (to_regprocedure(format('private.%I(text)', remover)) is not null)
);
alter table private.reportable_kinds enable row level security;
comment on table private.reportable_kinds is
  'Each kind with two functions of the schema private that take the id as text.';
comment on column private.reportable_kinds.reader is
  'Answers the author and the text: (p_id text, out author_id uuid, out content text).';
comment on column private.reportable_kinds.remover is
  'Takes the content away; null for a kind that moderators can''t remove.';

create or replace function private.reported_content(
  p_type text, p_id text, out author_id uuid, out content text
) language plpgsql stable security definer set search_path = '' as $$
declare
  known private.reportable_kinds;
begin
  select * into known from private.reportable_kinds where kind = p_type;
  if not found then
    raise exception 'content_not_reportable';
  end if;
  execute format('select author_id, content from private.%I($1)', known.reader)
    into author_id, content using p_id;
end $$;
comment on function private.reported_content is 'Author and text of a reported thing.';

create or replace function private.remove_reported_content(p_type text, p_id text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  remover text := (select k.remover from private.reportable_kinds k where k.kind = p_type);
begin
  if remover is null then
    raise exception 'content_not_removable';
  end if;
  execute format('select private.%I($1)', remover) using p_id;
end $$;

-- The register says which kinds there are.
alter table private.reports drop constraint reports_target_type_check;

-- What others see of a profile ------------------------------------------------------------------

create table private.profile_fields (
  field text primary key,
  reported boolean not null,
  removable boolean not null
);
alter table private.profile_fields enable row level security;
comment on table private.profile_fields is 'The columns of public.profiles that other riders see.';
comment on column private.profile_fields.reported is 'A complaint about the rider keeps its text.';
comment on column private.profile_fields.removable is
  'Goes back to its default when a moderator removes the content of a profile.';
insert into private.profile_fields (field, reported, removable) values
  ('id', false, false),
  ('name', true, true),
  ('avatar_url', false, true),
  ('city', true, false),
  ('start_number', false, false),
  ('preferred_pace', true, true),
  ('bio', true, true),
  ('social_links', true, true);

create function private.reported_profile(p_id text, out author_id uuid, out content text)
language sql stable security definer set search_path = '' as $$
  select p.id, (
    select string_agg(text, E'\n' order by f.field <> 'name', f.field)
    from private.profile_fields f
    cross join lateral (
      select case jsonb_typeof(to_jsonb(p) -> f.field)
        when 'array' then (
          select string_agg(item, E'\n') from jsonb_array_elements_text(to_jsonb(p) -> f.field) item)
        else to_jsonb(p) ->> f.field end as text
    ) _
    where f.reported and text <> '')
  from public.profiles p where p.id::text = p_id
$$;

create function private.remove_reported_profile(p_id text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  execute (
    select format('update public.profiles set %s where id::text = $1',
      string_agg(format('%I = default', field), ', '))
    from private.profile_fields where removable
  ) using p_id;
end $$;

insert into private.reportable_kinds (kind, reader, remover) values
  ('profile', 'reported_profile', 'remove_reported_profile');

create function private.rider_motorcycles(p_id uuid, p_limit integer) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(to_jsonb(m) order by m.is_primary desc, m.created_at desc), '[]')
  from (
    select * from public.motorcycles where profile_id = p_id
    order by is_primary desc, created_at desc limit p_limit
  ) m
$$;

create or replace function private.rider_card(p_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select (
    select jsonb_object_agg(f.field, to_jsonb(p) -> f.field) from private.profile_fields f
  ) || jsonb_build_object(
    'region', nullif(s.profile_region, ''), 'disciplines', coalesce(s.disciplines, '{}'),
    'experience', s.experience, 'motorcycles', private.rider_motorcycles(p_id, 3)
  )
  from public.profiles p left join public.social_preferences s on s.profile_id = p.id
  where p.id = p_id
$$;
comment on function private.rider_card is
  'The public side of a rider, the same wherever one is shown. Lists need no whole garage.';

create or replace function public.rider_profile_v2(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.account();
  return private.rider_card(p_id)
    || jsonb_build_object('motorcycles', private.rider_motorcycles(p_id, null));
end $$;

-- Files of accounts -----------------------------------------------------------------------------

create table private.account_folders (bucket_id text primary key);
alter table private.account_folders enable row level security;
comment on table private.account_folders is
  'Buckets where each account has a folder with its id as name; it goes with the account.';
insert into private.account_folders values ('rider-photos');

create or replace function private.abandon_files() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.abandoned_folders (bucket_id, folder)
    select bucket_id, old.id::text from private.account_folders
    on conflict do nothing;
  return old;
end $$;

-- Upkeep ----------------------------------------------------------------------------------------

create table private.upkeep_steps (
  step text primary key check (to_regprocedure(format('private.%I()', step)) is not null)
);
alter table private.upkeep_steps enable row level security;
comment on table private.upkeep_steps is
  'Functions of the schema private without arguments that run every hour or so.';

create function private.remove_expired_rows() returns void
language sql security definer set search_path = '' as $$
  delete from private.diagnostic_reports where created_at < now() - interval '30 days';
  delete from private.phone_checks where expires_at < now() - interval '1 day';
  delete from private.account_deletions where requested_at < now() - interval '7 days';
$$;
insert into private.upkeep_steps values ('remove_expired_rows');

create or replace function public.run_upkeep() returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  next_step text;
begin
  for next_step in select step from private.upkeep_steps order by step loop
    execute format('select private.%I()', next_step);
  end loop;
  return coalesce((select jsonb_agg(to_jsonb(f)) from private.abandoned_folders f), '[]');
end $$;

-- Notifications ---------------------------------------------------------------------------------

create table private.notification_kinds (
  kind text primary key,
  push_type text not null,
  target_fields text[] not null default '{}' check (target_fields <@ '{
    event_id, club_id, group_id, peer_id, race_id, conversation_id, guide_target_type,
    guide_target_id, weekend_from, weekend_to, weekend_scope, recommendation}')
);
alter table private.notification_kinds enable row level security;
comment on column private.notification_kinds.push_type is
  'The type that the push carries; mostly the kind itself, but "direct_message" for "dm".';
comment on column private.notification_kinds.target_fields is
  'What an entry of this kind must say about the thing that it opens.';

create table public.social_notifications (
  id uuid primary key default gen_random_uuid(),
  recipient_id uuid not null references public.profiles on delete cascade,
  actor_id uuid references public.profiles on delete cascade,
  kind text not null references private.notification_kinds,
  title text not null,
  body text not null,
  target jsonb not null,
  created_at timestamptz not null default clock_timestamp(),
  read_at timestamptz
);
alter table public.social_notifications enable row level security;
create index on public.social_notifications (recipient_id, created_at desc);
create index on public.social_notifications (recipient_id) where read_at is null;
create index on public.social_notifications (actor_id);
comment on table public.social_notifications is
  'The inbox of every rider, and the source of their pushes. Written by private.notify only.';

grant select on public.social_notifications to authenticated;
create policy "Riders read their own notifications" on public.social_notifications
  for select to authenticated using (recipient_id = (select auth.uid()));

create function private.notify(
  p_recipient uuid, p_kind text, p_actor uuid, p_target jsonb, p_title text, p_body text
) returns void language plpgsql security definer set search_path = '' as $$
declare
  expected text[] := (select target_fields from private.notification_kinds where kind = p_kind);
begin
  if expected is null then
    raise exception 'unknown_notification_kind' using detail = p_kind;
  elsif not jsonb_strip_nulls(p_target) ?& expected
    or exists (select from jsonb_object_keys(p_target) key where key <> all (expected))
  then
    raise exception 'invalid_notification_target' using detail = p_kind;
  elsif p_recipient = p_actor then
    return;
  end if;
  -- Ten messages of one rider in one chat are one entry, the latest.
  delete from public.social_notifications
    where recipient_id = p_recipient and kind = p_kind and actor_id is not distinct from p_actor
      and target = p_target and read_at is null;
  insert into public.social_notifications (recipient_id, actor_id, kind, title, body, target)
    select id, p_actor, p_kind, left(btrim(p_title), 200), coalesce(left(btrim(p_body), 500), ''), p_target
    from public.profiles where id = p_recipient;
end $$;
comment on function private.notify is
  'Tells a rider what another one did (or the system, without an actor). Nobody hears of their own acts.';

create function public.social_notification_inbox() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return coalesce((
    select jsonb_agg(
      jsonb_build_object(
        'event_id', null, 'club_id', null, 'group_id', null, 'peer_id', null, 'race_id', null,
        'conversation_id', null, 'guide_target_type', null, 'guide_target_id', null,
        'weekend_from', null, 'weekend_to', null, 'weekend_scope', null)
      || n.target
      || jsonb_build_object(
        'id', n.id, 'recipient_id', n.recipient_id, 'actor_id', n.actor_id, 'kind', n.kind,
        'title', n.title, 'body', n.body, 'created_at', n.created_at, 'read_at', n.read_at,
        'avatar_url', p.avatar_url)
      order by n.created_at desc, n.id)
    from (
      select * from public.social_notifications where recipient_id = account
      order by created_at desc, id limit 200
    ) n
    left join public.profiles p on p.id = coalesce(n.actor_id,
      case when n.target ->> 'guide_target_type' = 'profile'
        then (n.target ->> 'guide_target_id')::uuid end)
  ), '[]');
end $$;
comment on function public.social_notification_inbox is 'The latest entries of the caller, newest first.';

create function public.social_read_notification(p_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  update public.social_notifications set read_at = now()
    where id = p_id and recipient_id = account and read_at is null;
end $$;

create function private.remove_old_notifications() returns void
language sql security definer set search_path = '' as $$
  delete from public.social_notifications where created_at < now() - interval '180 days'
$$;
insert into private.upkeep_steps values ('remove_old_notifications');

grant execute on function public.social_notification_inbox, public.social_read_notification
  to authenticated;
