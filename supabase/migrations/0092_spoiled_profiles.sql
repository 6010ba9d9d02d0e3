-- No rider can slow the backend down, spoil the lists that others read, or learn who looks at them.

-- Public texts ----------------------------------------------------------------------------------

create or replace function private.is_public_text(p_text text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  policy jsonb := (select p.policy from private.public_text_policy p);
  -- "(?n)": the patterns hold for each line.
  rules text := '(?n)' || (
    select string_agg(rule ->> 'pattern', '|') from jsonb_array_elements(policy -> 'rules') rule);
  allowed text[] := array(select jsonb_array_elements_text(policy -> 'allowTokens'));
  max_parts integer := policy ->> 'maxParts';
  plain text;
  spelled text;
  look_alikes text;
  letter record;
  repeated text;
  word text;
  candidates text[];
begin
  plain := regexp_replace(normalize(normalize(p_text, nfkc), nfd), policy ->> 'ignoredPattern', '', 'g');
  plain := translate(plain, policy ->> 'uppercase', policy ->> 'lowercase');
  plain := private.replace_letters(plain, policy -> 'leet');
  -- By sound, with Latin look-alikes read as Cyrillic, with Cyrillic ones read as Latin.
  foreach look_alikes in array array['', 'visual', 'latin'] loop
    spelled := case when look_alikes = '' then plain
      else private.replace_letters(plain, policy -> look_alikes) end;
    for letter in select key, value from jsonb_each_text(policy -> 'transliteration') loop
      spelled := replace(spelled, letter.key, letter.value);
    end loop;
    -- Letter by letter: one pattern for all, "(.)\1+", takes seconds for a long word.
    foreach repeated in array string_to_array('abcdefghijklmnopqrstuvwxyz', null) loop
      spelled := regexp_replace(spelled, repeated || '{2,}', repeated, 'g');
    end loop;
    -- Short pieces may belong to one word that was typed with gaps: each word ends all the
    -- candidates that began a few pieces before it.
    candidates := '{}';
    for word in
      select piece from regexp_split_to_table(spelled, '[^a-z]+') piece where piece <> ''
    loop
      if word = any (allowed) then
        candidates := '{}';
        continue;
      end if;
      candidates := array(
        select earlier || word from unnest(candidates[greatest(cardinality(candidates) - max_parts + 2, 1) :]) earlier
      ) || word;
      if array_to_string(candidates, E'\n') ~ rules then
        return false;
      elsif length(word) > 3 then
        candidates := '{}';
      end if;
    end loop;
  end loop;
  return true;
end $$;

create or replace function private.check_public_texts() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  stored jsonb := to_jsonb(new);
  earlier jsonb := case when tg_op = 'UPDATE' then to_jsonb(old) else '{}' end;
  field text;
begin
  foreach field in array tg_argv loop
    if stored ->> field is distinct from earlier ->> field then
      -- Reading takes time: a column without a rule for its length must not cost minutes.
      if length(stored ->> field) > 20000 then
        raise exception 'public_text_too_long' using detail = field;
      elsif not private.is_public_text(stored ->> field) then
        raise exception 'public_text_rejected' using detail = field;
      end if;
    end if;
  end loop;
  return null;
end $$;
comment on function private.check_public_texts is
  'An "after" trigger for the columns named as its arguments: the table''s own rules for lengths come first, and a save that changes nothing passes.';

drop trigger check_public_texts on public.profiles;
create trigger check_public_texts after insert or update on public.profiles
  for each row execute function private.check_public_texts('name', 'bio', 'preferred_pace');
drop trigger check_public_texts on public.motorcycles;
create trigger check_public_texts after insert or update on public.motorcycles
  for each row execute function private.check_public_texts('brand', 'model');

-- Names -----------------------------------------------------------------------------------------

create function private.visible_text(p_text text) returns text
language sql immutable set search_path = '' as $$
  select regexp_replace(p_text,
    '[\s\u0085\u00A0\u00AD\u034F\u061C\u115F\u1160\u1680\u17B4\u17B5\u180B-\u180E\u2000-\u200F\u2028-\u202F\u205F-\u206F\u2800\u3000\u3164\uFE00-\uFE0F\uFEFF\uFFA0]',
    '', 'g')
$$;
comment on function private.visible_text is
  'The characters of a text that riders see. Empty: a name of spaces and invisible characters.';

create or replace function private.require_rider_name() returns trigger
language plpgsql set search_path = '' as $$
begin
  -- A moderator may take a name away; riders themselves can't go back to having none.
  if current_user = 'authenticated' then
    if lower(private.visible_text(new.name)) in ('', 'райдер') then
      raise exception 'rider_name_required';
    end if;
    new.name := btrim(regexp_replace(new.name, '[[:cntrl:]\u2028\u2029]+', ' ', 'g'));
  end if;
  return new;
end $$;
grant execute on function private.visible_text to authenticated;

-- Lengths ---------------------------------------------------------------------------------------

create function private.fits(p_texts text[], p_count integer, p_length integer) returns boolean
language sql immutable set search_path = '' as $$
  select cardinality(p_texts) <= p_count
    and not exists (select from unnest(p_texts) item where item is null or length(item) > p_length)
$$;
comment on function private.fits is 'For `check` rules of lists: so many texts at most, each so long at most.';
grant execute on function private.fits to authenticated;

-- What is too long already would make every later change of its row fail, also by the server.
update public.profiles set avatar_url = null where length(avatar_url) > 1000;
update public.profiles set interests = '{}' where not private.fits(interests, 50, 100);
update public.profiles set social_links = '{}' where not private.fits(social_links, 5, 4000);
update public.motorcycles set photo_url = null where length(photo_url) > 1000;
update public.motorcycles set brand = 'Без марки' where private.visible_text(brand) = '';
update public.motorcycles set model = 'Без модели' where private.visible_text(model) = '';
update public.social_preferences set
  city = left(city, 100), region = left(region, 100), profile_region = left(profile_region, 100),
  disciplines = array(select distinct unnest(disciplines)),
  ride_regions = case when private.fits(ride_regions, 100, 100) then ride_regions else '{}' end,
  race_regions = case when private.fits(race_regions, 100, 100) then race_regions else '{}' end
where greatest(length(city), length(region), length(profile_region)) > 100
  or cardinality(disciplines) > 2
  or not private.fits(ride_regions, 100, 100) or not private.fits(race_regions, 100, 100);

alter table public.profiles
  add constraint profiles_avatar_url_check check (length(avatar_url) <= 1000),
  add constraint profiles_lists_check check (
    private.fits(interests, 50, 100) and private.fits(social_links, 5, 4000));
alter table public.motorcycles
  add constraint motorcycles_photo_url_check check (length(photo_url) <= 1000),
  add constraint motorcycles_names_check check (
    private.visible_text(brand) <> '' and private.visible_text(model) <> '');
alter table public.social_preferences
  add constraint social_preferences_places_check check (
    length(city) <= 100 and length(region) <= 100 and length(profile_region) <= 100
    and private.fits(ride_regions, 100, 100) and private.fits(race_regions, 100, 100)),
  add constraint social_preferences_few_disciplines_check check (cardinality(disciplines) <= 2);

create function private.limit_motorcycles() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if (select count(*) from public.motorcycles where profile_id = new.profile_id) > 100 then
    raise exception 'limit_exceeded';
  end if;
  return null;
end $$;
create trigger limit_motorcycles after insert on public.motorcycles
  for each row execute function private.limit_motorcycles();

-- Pictures --------------------------------------------------------------------------------------

create table private.picture_origins (
  origin text primary key check (origin ~ '^https?://[^/]+$')
);
alter table private.picture_origins enable row level security;
comment on table private.picture_origins is
  'Further addresses of this project, such as a domain of its own or an earlier one. The one in the riders'' tokens counts by itself.';

create function private.check_picture() returns trigger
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
    -- The local backend knows no address of its own: phones reach it by many.
    origins := array[substring(picture from '^https?://[^/]+')];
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
comment on function private.check_picture is
  'An "after" trigger with the names of two columns: the owner and the address of a picture. Only files of the owner pass: another server would learn who looks at them, and when.';

create trigger check_picture after insert or update on public.profiles
  for each row execute function private.check_picture('id', 'avatar_url');
create trigger check_picture after insert or update on public.motorcycles
  for each row execute function private.check_picture('profile_id', 'photo_url');

-- The riders' list ------------------------------------------------------------------------------

create function private.search_text(p_text text) returns text
language sql immutable set search_path = '' as $$
  select ' ' || regexp_replace(replace(lower(btrim(p_text)), 'ё', 'е'), '[-\s]+', ' ', 'g')
$$;
comment on function private.search_text is
  'For searches: "ё" finds "е", and each word begins with a space, so that words are found by their beginning.';

create or replace function public.rider_directory_v2(
  p_search text, p_region text, p_discipline text, p_experience text, p_offset integer, p_limit integer
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  search text := replace(lower(btrim(p_search)), 'ё', 'е');
begin
  return coalesce((
    select jsonb_agg(private.rider_card(found.id) order by found.position)
    from (
      select p.id, row_number() over (order by lower(p.name), p.id) as position
      from public.profiles p left join public.social_preferences s on s.profile_id = p.id
      where p.onboarding_completed and p.is_visible and p.id <> account
        and (p_search = '' or strpos(replace(lower(p.name), 'ё', 'е'), search) > 0
          or p.start_number = btrim(p_search))
        -- By whole words: "Омская область" is no part of "Томская область".
        and (p_region = ''
          or strpos(private.search_text(concat_ws(' ', p.city, s.profile_region)), private.search_text(p_region)) > 0)
        and (p_discipline = '' or p_discipline = any (s.disciplines))
        and (p_experience = '' or s.experience = p_experience)
      order by position
      offset greatest(p_offset, 0) limit least(greatest(p_limit, 1), 100)
    ) found
  ), '[]');
end $$;
