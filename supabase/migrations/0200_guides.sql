-- Guides: their profiles, which moderators approve, and the routes that they offer.

create table private.guide_settings (
  id boolean primary key default true check (id),
  enabled boolean not null default true
);
alter table private.guide_settings enable row level security;
insert into private.guide_settings default values;
comment on column private.guide_settings.enabled is
  'False while nothing new may be published or asked for. What has been agreed goes on.';

create function private.guide_texts(p_data jsonb) returns text
language sql immutable set search_path = '' as $$
  select coalesce(string_agg(p_data ->> field, E'\n'), '')
  from unnest('{title,description,experience,pace,terrain,distance_km,requirements,included,excluded,
    cancellation}'::text[]) field
$$;
comment on function private.guide_texts is 'All that a guide has written in a profile or a route.';

create function private.guide_area_keys(p_area jsonb) returns text[]
language sql immutable set search_path = '' as $$
  select array[
    'region ' || region,
    case when city = '' then 'whole ' || region else 'city ' || region || ' ' || city end]
  from (
    select concat_ws(' ', p_area #>> '{searchArea,countryCode}', p_area #>> '{searchArea,regionId}'),
      coalesce(p_area #>> '{searchArea,cityId}', '')
  ) _ (region, city)
$$;

create function private.guide_areas(p_data jsonb) returns text[]
language sql immutable set search_path = '' as $$
  select coalesce(array_agg(key), '{}')
  from jsonb_array_elements(p_data -> 'areas') area, unnest(private.guide_area_keys(area)) key
$$;
comment on function private.guide_areas is
  'Where a guide rides, as keys to search by: each area gives its region, and its city or that it is a whole region.';

create table private.guide_profiles (
  id uuid primary key references public.profiles on delete cascade,
  revision integer not null default 1,
  state text not null check (state in ('draft', 'pending', 'approved', 'changes')),
  hidden boolean not null default false,
  suspended boolean not null default false,
  note text not null default '' check (char_length(note) <= 2000),
  draft jsonb not null,
  data jsonb,
  approved_at timestamptz,
  draft_texts text not null generated always as (private.guide_texts(draft)) stored,
  areas text[] not null generated always as (private.guide_areas(data)) stored,
  visible boolean not null generated always as (data is not null and not hidden and not suspended) stored
);
alter table private.guide_profiles enable row level security;
create index on private.guide_profiles (approved_at desc, id) where visible;
create trigger check_public_texts after insert or update on private.guide_profiles for each row
  execute function private.check_public_texts('draft_texts');
comment on column private.guide_profiles.draft is 'What was last sent to the moderators.';
comment on column private.guide_profiles.data is 'What riders see: the version that was approved last.';
comment on column private.guide_profiles.approved_at is
  'Of the first approval, so that the catalog keeps its order while riders turn its pages.';

create table private.guide_programs (
  id uuid primary key,
  guide_id uuid not null references private.guide_profiles on delete cascade,
  revision integer not null default 1,
  published boolean not null default true,
  suspended boolean not null default false,
  data jsonb not null,
  created_at timestamptz not null default clock_timestamp(),
  texts text not null generated always as (private.guide_texts(data)) stored
);
alter table private.guide_programs enable row level security;
create index on private.guide_programs (guide_id);
create trigger check_public_texts after insert or update on private.guide_programs for each row
  execute function private.check_public_texts('texts');

-- Who may do what ---------------------------------------------------------------------------------

create function private.assert_may_guide(p_account uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  state jsonb := private.community_state(p_account);
begin
  perform private.assert_may_gather(p_account);
  if not (state -> 'enabled')::boolean or (state -> 'account_deletion_pending')::boolean then
    raise exception 'forbidden';
  elsif not (state -> 'terms_accepted')::boolean then
    raise exception 'chat_terms_required';
  end if;
end $$;
comment on function private.assert_may_guide is
  'Guides and their riders arrange things with each other: the rules for chats hold, with codes that the guides'' screens know.';

create function private.assert_guides_open() returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not (select enabled from private.guide_settings) then
    raise exception 'guides_disabled';
  end if;
end $$;

create function private.assert_revision(p_known integer, p_expected integer) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if p_known is distinct from p_expected then
    raise exception 'revision_conflict';
  end if;
end $$;

create function private.is_guide_visible(p_guide uuid, p_viewer uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from private.guide_profiles where id = p_guide and visible)
    and not private.is_blocked(p_guide, p_viewer)
$$;

create function private.organizing_guide(p_account uuid) returns private.guide_profiles
language plpgsql stable security definer set search_path = '' as $$
declare
  guide private.guide_profiles;
begin
  select * into guide from private.guide_profiles where id = p_account;
  if guide.data is null then
    raise exception 'moderation_required';
  elsif not guide.visible then
    raise exception 'guide_unavailable';
  end if;
  return guide;
end $$;
comment on function private.organizing_guide is 'Fails unless the account may publish routes and trips.';

-- What riders hear --------------------------------------------------------------------------------

insert into private.notification_kinds (kind, push_type, target_fields) values
  ('guide', 'guide', '{guide_target_type, guide_target_id}');

create function private.tell_of_guide(
  p_recipient uuid, p_actor uuid, p_type text, p_id uuid, p_title text, p_body text
) returns void language sql security definer set search_path = '' as $$
  select private.notify(p_recipient, 'guide', p_actor,
    jsonb_build_object('guide_target_type', p_type, 'guide_target_id', p_id), p_title, p_body)
$$;

-- What guides send --------------------------------------------------------------------------------

create function private.has_length(p_text text, p_least integer, p_most integer) returns boolean
language sql immutable set search_path = '' as $$
  select char_length(btrim(coalesce(p_text, ''), E' \t\r\n')) between p_least and p_most
$$;

create function private.fields_of(p_record jsonb, p_fields text[]) returns jsonb
language sql immutable set search_path = '' as $$
  select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(p_record) where key = any (p_fields)
$$;
comment on function private.fields_of is 'The record without fields that nobody asked for.';

create function private.is_guide_area(p_area jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select private.has_length(p_area ->> 'label', 1, 300)
    and coalesce(p_area #>> '{searchArea,cityId}', p_area #>> '{searchArea,regionId}', '') <> ''
    and length(p_area::text) <= 8000
$$;

create function private.assert_guide_photos(p_guide uuid, p_photos jsonb) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if p_photos is null or jsonb_array_length(p_photos) > 6 then
    raise exception 'invalid_photos';
  elsif exists (
    select from jsonb_array_elements_text(p_photos) path
    where not starts_with(path, p_guide || '/') or not exists (
      select from storage.objects where bucket_id = 'guide-photos' and name = path))
  then
    raise exception 'invalid_photo';
  end if;
end $$;

create function private.guide_form(p_guide uuid, p_input jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  if not private.has_length(p_input ->> 'title', 3, 100)
    or not private.has_length(p_input ->> 'description', 10, 4000)
  then
    raise exception 'invalid_description';
  elsif not private.has_length(p_input ->> 'experience', 3, 2000) then
    raise exception 'invalid_experience';
  elsif coalesce(jsonb_array_length(p_input -> 'areas'), 0) not between 1 and 12 or exists (
    select from jsonb_array_elements(p_input -> 'areas') area where not private.is_guide_area(area))
  then
    raise exception 'invalid_areas';
  end if;
  perform private.assert_guide_photos(p_guide, p_input -> 'photos');
  return private.fields_of(p_input, '{title,description,experience,areas,photos}');
end $$;
comment on function private.guide_form is 'The profile as a guide sends it, once it passes the checks.';

create function private.program_terms(p_guide uuid, p_input jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  if not private.has_length(p_input ->> 'title', 3, 100)
    or not private.has_length(p_input ->> 'description', 10, 4000)
  then
    raise exception 'invalid_description';
  elsif not private.has_length(p_input ->> 'included', 3, 2000)
    or not private.has_length(p_input ->> 'excluded', 0, 2000)
    or not private.has_length(p_input ->> 'cancellation', 3, 2000)
  then
    raise exception 'invalid_terms';
  elsif p_input ->> 'difficulty' not in ('beginner', 'intermediate', 'advanced')
    or p_input ->> 'difficulty' is null
    or exists (
      select from unnest('{pace,terrain,distance_km,requirements}'::text[]) field
      where not private.has_length(p_input ->> field, 0, 2000))
  then
    raise exception 'invalid_route';
  elsif p_input ->> 'price_minor' is null then
    raise exception 'invalid_price_minor';
  elsif (p_input ->> 'price_minor')::bigint not between 0 and 1000000000
    or coalesce(p_input ->> 'price_unit', '') not in ('person', 'group')
    or coalesce(p_input ->> 'price_period', '') not in ('trip', 'day')
    or coalesce((p_input ->> 'days')::integer, 0) not between 1 and 30
  then
    raise exception 'invalid_price';
  elsif coalesce((p_input ->> 'max_party')::integer, 0) not between 1 and 50 then
    raise exception 'invalid_party';
  end if;
  perform private.assert_guide_photos(p_guide, p_input -> 'photos');
  return '{"rental": false, "price_from": false}' || private.fields_of(p_input, '{title,description,
    difficulty,pace,terrain,distance_km,requirements,included,excluded,cancellation,photos,rental,days,
    max_party,price_minor,price_unit,price_period,price_from}');
end $$;
comment on function private.program_terms is 'A route with its price as a guide sends it, once it passes the checks.';

create function private.guide_total(p_terms jsonb, p_party integer) returns bigint
language sql immutable set search_path = '' as $$
  select (p_terms ->> 'price_minor')::bigint
    * case p_terms ->> 'price_unit' when 'person' then p_party else 1 end
    * case p_terms ->> 'price_period' when 'day' then (p_terms ->> 'days')::integer else 1 end
$$;
comment on function private.guide_total is 'Kopecks for the whole company.';

create function private.save_guide_profile(p_account uuid, p_input jsonb, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  guide private.guide_profiles;
  form jsonb;
begin
  perform private.assert_guides_open();
  select * into guide from private.guide_profiles where id = p_account for update;
  if guide.state = 'pending' then
    raise exception 'profile_pending';
  end if;
  perform private.assert_revision(guide.revision, p_revision);
  form := private.guide_form(p_account, p_input);
  if guide.state = 'approved' and guide.data = form then
    raise exception 'profile_already_submitted';
  end if;
  -- Two first profiles at the same moment: the second one finds the revision of the other.
  insert into private.guide_profiles as g (id, state, draft) values (p_account, 'pending', form)
    on conflict (id) do update set state = 'pending', draft = excluded.draft, revision = g.revision + 1
      where g.revision = p_revision;
  if not found then
    raise exception 'revision_conflict';
  end if;
  perform private.tell_of_guide(profile_id, p_account, 'profile', p_account, form ->> 'title',
      'Анкета гида ждёт проверки')
    from private.community_members where is_moderator;
end $$;

create function private.show_guide_profile(p_account uuid, p_hidden boolean, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  guide private.guide_profiles;
begin
  select * into guide from private.guide_profiles where id = p_account for update;
  if guide.data is null then
    raise exception 'moderation_required';
  end if;
  perform private.assert_revision(guide.revision, p_revision);
  update private.guide_profiles set hidden = p_hidden, revision = revision + 1 where id = p_account;
end $$;

create function private.own_program(p_account uuid, p_id uuid, p_revision integer)
returns private.guide_programs language plpgsql security definer set search_path = '' as $$
declare
  program private.guide_programs;
begin
  select * into program from private.guide_programs where id = p_id for update;
  if program.guide_id <> p_account then
    raise exception 'forbidden';
  end if;
  perform private.assert_revision(program.revision, p_revision);
  return program;
end $$;

create function private.save_program(p_account uuid, p_id uuid, p_input jsonb, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  terms jsonb;
begin
  perform private.assert_guides_open();
  perform private.organizing_guide(p_account);
  perform private.own_program(p_account, p_id, p_revision);
  terms := private.program_terms(p_account, p_input);
  if p_revision is not null then
    update private.guide_programs set data = terms, published = true, revision = revision + 1 where id = p_id;
  elsif 50 <= (select count(*) from private.guide_programs where guide_id = p_account) then
    raise exception 'rate_limited';
  else
    insert into private.guide_programs (id, guide_id, data) values (p_id, p_account, terms);
  end if;
end $$;

create function private.hide_program(p_account uuid, p_id uuid, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if (private.own_program(p_account, p_id, p_revision)).id is null then
    raise exception 'program_unavailable';
  end if;
  update private.guide_programs set published = false, revision = revision + 1 where id = p_id;
end $$;

-- Moderation, by the team's hand --------------------------------------------------------------------

create function private.guide_decide(p_guide uuid, p_state text, p_suspended boolean, p_note text, p_body text)
returns void language plpgsql security definer set search_path = '' as $$
declare
  guide private.guide_profiles;
begin
  update private.guide_profiles set
      state = coalesce(p_state, state), suspended = p_suspended, note = coalesce(p_note, ''),
      data = case p_state when 'approved' then draft else data end,
      approved_at = coalesce(approved_at, case p_state when 'approved' then clock_timestamp() end),
      revision = revision + 1
    where id = p_guide returning * into guide;
  if not found then
    raise exception 'guide_unavailable';
  end if;
  perform private.tell_of_guide(p_guide, null, 'profile', p_guide, guide.draft ->> 'title', p_body);
end $$;

create function private.guide_approve(p_guide uuid) returns void
language sql security definer set search_path = '' as $$
  select private.guide_decide(p_guide, 'approved', false, null, 'Анкета гида одобрена')
$$;
comment on function private.guide_approve is
  'Shows the latest version of a guide''s profile to riders; also ends a suspension. select private.guide_approve(''<account id>'');';

create function private.guide_ask_changes(p_guide uuid, p_note text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if not private.has_length(p_note, 1, 2000) then
    raise exception 'reason_required';
  elsif not exists (select from private.guide_profiles where id = p_guide and state = 'pending') then
    raise exception 'invalid_transition';
  end if;
  perform private.guide_decide(p_guide, 'changes', suspended, p_note, 'Исправьте анкету: ' || p_note)
    from private.guide_profiles where id = p_guide;
end $$;
comment on function private.guide_ask_changes is
  'Sends a profile that waits for its check back to the guide, with a remark. Riders go on seeing the version approved before.';

create function private.guide_suspend(p_guide uuid, p_note text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if not private.has_length(p_note, 1, 2000) then
    raise exception 'reason_required';
  end if;
  perform private.guide_decide(p_guide, null, true, p_note, 'Публикация приостановлена: ' || p_note);
end $$;
comment on function private.guide_suspend is
  'Takes a guide out of the catalog until the next private.guide_approve. Agreed trips stay as they are.';

create function private.guide_suspend_program(p_program uuid, p_suspended boolean) returns void
language sql security definer set search_path = '' as $$
  update private.guide_programs set suspended = p_suspended, revision = revision + 1 where id = p_program
$$;
comment on function private.guide_suspend_program is 'Hides a single route from riders, or shows it again.';

create function private.reported_guide_profile(p_id text, out author_id uuid, out content text)
language sql stable security definer set search_path = '' as $$
  select id, private.guide_texts(data) from private.guide_profiles where id::text = p_id and data is not null
$$;
create function private.reported_guide_program(p_id text, out author_id uuid, out content text)
language sql stable security definer set search_path = '' as $$
  select guide_id, texts from private.guide_programs where id::text = p_id
$$;
create function private.remove_reported_guide_profile(p_id text) returns void
language sql security definer set search_path = '' as $$
  select private.guide_suspend(p_id::uuid, 'Анкета нарушает правила общения')
$$;
create function private.remove_reported_guide_program(p_id text) returns void
language sql security definer set search_path = '' as $$
  select private.guide_suspend_program(p_id::uuid, true)
$$;
insert into private.reportable_kinds (kind, reader, remover) values
  ('guide_profile', 'reported_guide_profile', 'remove_reported_guide_profile'),
  ('guide_program', 'reported_guide_program', 'remove_reported_guide_program');

-- Photos --------------------------------------------------------------------------------------------

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
  values ('guide-photos', 'guide-photos', false, 1048576, '{image/jpeg}');
insert into private.account_folders values ('guide-photos');
