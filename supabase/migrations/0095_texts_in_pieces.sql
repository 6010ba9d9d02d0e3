-- Obscene words typed letter by letter are found also when they hold "е" or "ё": the words "e" and
-- "eba" end a join only where Cyrillic letters are read as Latin ones, as in "её вал" and "Ева Т.".

update private.public_text_policy set policy = policy || '{
  "allowTokens": ["ebay", "ebenezer", "ebonite", "ebonit", "blyaha", "blyahi", "blyahu"],
  "latinAllowTokens": ["e", "eba"]
}';

create or replace function private.is_public_text(p_text text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  policy jsonb := (select p.policy from private.public_text_policy p);
  -- "(?n)": the patterns hold for each line.
  rules text := '(?n)' || (
    select string_agg(rule ->> 'pattern', '|') from jsonb_array_elements(policy -> 'rules') rule);
  allowed text[] := array(select jsonb_array_elements_text(policy -> 'allowTokens'));
  latin_allowed text[] := array(select jsonb_array_elements_text(policy -> 'latinAllowTokens'));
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
      if word = any (allowed) or look_alikes = 'latin' and word = any (latin_allowed) then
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
