-- What a request may bring, so that one rider's request never costs the others theirs.

-- PostgreSQL also takes "-infinity" for a time. Phones read years of four digits.
create function private.is_phone_time(p_time timestamptz) returns boolean
language sql immutable
  -- Worked out in place, without a call for each point of a ride.
  return p_time between '0001-01-01T00:00:00Z' and '9999-12-31T00:00:00Z';
-- Phones write some of these tables themselves.
grant execute on function private.is_phone_time to authenticated, service_role;
alter table public.sessions add constraint sessions_times_check check (
  private.is_phone_time(started_at) and private.is_phone_time(finished_at)
  and private.is_phone_time(sync_source_finished_at)) not valid;
alter table public.track_points add constraint track_points_time_check check (
  private.is_phone_time(recorded_at)) not valid;
alter table public.garage_events add constraint garage_events_time_check check (
  private.is_phone_time(created_at)) not valid;
alter table private.ride_uploads add constraint ride_uploads_times_check check (
  private.is_phone_time((metadata ->> 'started_at')::timestamptz)
  and private.is_phone_time((metadata ->> 'finished_at')::timestamptz)) not valid;

-- A client asks guides, and asks for places, as riders ask each other: not all day long.
create function private.count_asked_guide() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform private.count_asking(new.profile_id, tg_table_name || (to_jsonb(new) ->> tg_argv[0]));
  return null;
end $$;
create trigger count_asked_guide after insert on private.guide_requests
  for each row execute function private.count_asked_guide('guide_id');
create trigger count_asked_guide after insert on private.guide_applications
  for each row execute function private.count_asked_guide('event_id');

create or replace function public.messenger_react(
  p_kind text, p_id uuid, p_message_id uuid, p_emoji text, p_selected boolean, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  message private.messages := private.take_message(p_kind, p_id, p_message_id, account);
  riders jsonb;
begin
  if p_selected is null or (p_emoji = any ('{👍,❤️,🔥,😂,🤝,👎}')) is not true then
    raise exception 'invalid_reaction';
  elsif message.deleted_at is not null then
    return private.message_json(message);
  end if;
  perform private.assert_may_write(p_kind, p_id, account);
  riders := coalesce((
    select r -> 'userIds' from jsonb_array_elements(message.reactions) r where r ->> 'emoji' = p_emoji), '[]');
  if (riders ? account::text) = p_selected then
    return private.message_json(message);
  end if;
  riders := case when p_selected then riders || to_jsonb(account) else riders - account::text end;
  message.reactions := (
    select coalesce(jsonb_agg(r order by position), '[]')
    from (
      select position, case r ->> 'emoji' when p_emoji then jsonb_set(r, '{userIds}', riders) else r end as r
      from jsonb_array_elements(
        case when riders <> '[]' and not message.reactions @> jsonb_build_array(jsonb_build_object('emoji', p_emoji))
          then message.reactions || jsonb_build_object('emoji', p_emoji, 'userIds', riders)
          else message.reactions end) with ordinality _ (r, position)
    ) _
    where r -> 'userIds' <> '[]');
  update private.messages set reactions = message.reactions where kind = p_kind and id = p_message_id;
  return private.message_json(message);
end $$;

-- Reactions without a sign, which nobody could take away.
update private.messages set reactions = jsonb_path_query_array(reactions, '$[*] ? (@.emoji != null)')
  where reactions @> '[{"emoji": null}]';

create or replace function public.chat_report(
  p_target_type text, p_target_id text, p_reason text, p_details text default ''
) returns text language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
  content record;
  report bigint;
begin
  if char_length(p_target_id) > 200 then
    raise exception 'content_not_reportable';
  end if;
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

-- Each health activity may have 12 MB, since some last for days.
create function private.limit_health() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if 500000000 < (
    -- As stored: nothing is unpacked for the sum.
    select sum(pg_column_size(activity)) from private.exploration_activities where profile_id = new.profile_id)
  then
    raise exception 'exploration_limit';
  end if;
  return null;
end $$;
create trigger limit_health after insert or update of activity on private.exploration_activities
  for each row when (new.activity is not null) execute function private.limit_health();

create or replace function public.exploration_list_activities(after_id text, page_size integer)
returns json language sql stable security definer set search_path = '' as $$
  select coalesce(json_agg(json_build_object(
      'id', id, 'deleted', deleted, 'revision', revision, 'activity', activity,
      'updatedAt', updated_at, 'deletedReason', deleted_reason) order by id), '[]')
  from (
    select * from private.exploration_activities
    where profile_id = private.account() and revision is not null and id > after_id collate "C"
    order by id limit least(greatest(page_size, 1), 25)
  ) page
$$;

create or replace function private.check_picture() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  picture text := to_jsonb(new) ->> tg_argv[1];
  folder text := '/storage/v1/object/public/rider-photos/' || (to_jsonb(new) ->> tg_argv[0]) || '/';
  origins text[] := array(
    select origin from private.picture_origins
    union select iss from substring(auth.jwt() ->> 'iss' from '^https?://[^/]+') iss where iss <> '');
begin
  if auth.uid() is null or coalesce(picture, '') = ''
    or tg_op = 'UPDATE' and picture = to_jsonb(old) ->> tg_argv[1]
  then
    return null;
  elsif origins = '{}' then
    -- The local backend has no name of its own: phones reach it by many. It is the one they ask.
    origins := array(
      select scheme || (nullif(current_setting('request.headers', true), '')::json ->> 'host')
      from unnest('{http://,https://}'::text[]) scheme);
  end if;
  if not exists (
    select from unnest(origins) origin
    where starts_with(picture, origin || folder)
      and substr(picture, length(origin || folder) + 1) ~ '^[A-Za-z0-9_.-]+$')
  then
    raise exception 'foreign_picture' using detail = tg_argv[1];
  end if;
  return null;
end $$;
