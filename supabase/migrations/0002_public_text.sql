-- Texts that other riders read are free of obscene words. The app checks before it saves; this is
-- the same check for whoever doesn't use the app. The tables and rules are a copy of the app's
-- `lib/publicText/policy.json`, and a test tells when the two differ.

create table private.public_text_policy (
  id boolean primary key default true check (id),
  policy jsonb not null
);
alter table private.public_text_policy enable row level security;

create function private.replace_letters(p_text text, p_letters jsonb) returns text
language sql immutable set search_path = '' as $$
  select translate(p_text, string_agg(key, ''), string_agg(value, '')) from jsonb_each_text(p_letters)
$$;

create function private.is_public_text(p_text text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  policy jsonb := (select p.policy from private.public_text_policy p);
  rules text := (select string_agg(rule ->> 'pattern', '|') from jsonb_array_elements(policy -> 'rules') rule);
  plain text;
  spelled text;
  look_alikes text;
  letter record;
  words text[];
  candidate text;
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
    select coalesce(array_agg(regexp_replace(word, '(.)\1+', '\1', 'g') order by position), '{}') into words
      from regexp_split_to_table(spelled, '[^a-z]+') with ordinality as _ (word, position)
      where word <> '';
    for start in 1 .. cardinality(words) loop
      candidate := '';
      -- Short pieces may belong to one word that was typed with gaps.
      for piece in start .. least(start + (policy ->> 'maxParts')::int - 1, cardinality(words)) loop
        exit when policy -> 'allowTokens' ? words[piece];
        candidate := candidate || words[piece];
        if candidate ~ rules then
          return false;
        end if;
        exit when length(words[piece]) > 3;
      end loop;
    end loop;
  end loop;
  return true;
end $$;

create function private.check_public_texts() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  field text;
begin
  foreach field in array tg_argv loop
    if to_jsonb(new) ->> field is distinct from (case when tg_op = 'UPDATE' then to_jsonb(old) ->> field end)
      and not private.is_public_text(to_jsonb(new) ->> field)
    then
      raise exception 'public_text_rejected' using detail = field;
    end if;
  end loop;
  return new;
end $$;
comment on function private.check_public_texts is 'A trigger for the columns named as its arguments.';

insert into private.public_text_policy (policy) values ($policy$
{
  "version": 1,
  "uppercase": "ABCDEFGHIJKLMNOPQRSTUVWXYZАБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ",
  "lowercase": "abcdefghijklmnopqrstuvwxyzабвгдеёжзийклмнопрстуфхцчшщъыьэюя",
  "ignoredPattern": "[\u00AD\u0300-\u036F\u034F\u061C\u180E\u200B-\u200F\u202A-\u202E\u2060-\u206F\uFE00-\uFE0F\uFEFF]",
  "leet": {
    "0": "o",
    "1": "i",
    "3": "e",
    "4": "a",
    "5": "s",
    "7": "t",
    "8": "b",
    "@": "a",
    "$": "s"
  },
  "visual": {
    "a": "а",
    "c": "с",
    "e": "е",
    "o": "о",
    "p": "р",
    "x": "х",
    "y": "у",
    "k": "к",
    "m": "м",
    "b": "в"
  },
  "latin": {
    "а": "a",
    "е": "e",
    "о": "o",
    "р": "p",
    "с": "c",
    "у": "y",
    "х": "x",
    "к": "k",
    "в": "b",
    "т": "t",
    "м": "m",
    "н": "h",
    "і": "i",
    "υ": "u",
    "α": "a",
    "ο": "o"
  },
  "transliteration": {
    "а": "a",
    "б": "b",
    "в": "v",
    "г": "g",
    "д": "d",
    "е": "e",
    "ё": "e",
    "ж": "zh",
    "з": "z",
    "и": "i",
    "й": "i",
    "к": "k",
    "л": "l",
    "м": "m",
    "н": "n",
    "о": "o",
    "п": "p",
    "р": "r",
    "с": "s",
    "т": "t",
    "у": "u",
    "ф": "f",
    "х": "h",
    "ц": "ts",
    "ч": "ch",
    "ш": "sh",
    "щ": "sch",
    "ъ": "",
    "ы": "y",
    "ь": "",
    "э": "e",
    "ю": "yu",
    "я": "ya"
  },
  "allowTokens": [
    "ebay",
    "ebenezer",
    "ebonite",
    "ebonit",
    "blyaha",
    "blyahi",
    "blyahu",
    "e",
    "eba"
  ],
  "maxParts": 12,
  "rules": [
    {
      "id": "ru-huy",
      "pattern": "^(?:(?:bez|bes|na|ne|po|do|za|pere|pro|ras|raz(?!h))?(?:h|x|kh)u(?!yut|yaz|yas|i[dkm]|iti|ily)(?:i|y|li$|e(?:[gptv]|l(?!va)|n(?!as?$)|s[ao]s))|ni(?:h|x|kh)u(?:ya$|ev[ao])|[ao](?:h|x|kh)u(?:e(?:l(?:[aoi]|sya)?$|n(?:[aou]|i[ey])|t$|vsh)|itel))[a-z]*$"
    },
    {
      "id": "ru-pizd",
      "pattern": "^(?:(?:bez|bes|na|ne|po|o|do|za|ni|pere|pro|ra[sz]|ot|v|vy|s)(?!pizd(?:a[lnt]|y[hr]))|)p(?:izd(?!o[pr]|ah|atel|eli|e[bprv]|esh|p|r)|ezd(?:ets|yu|yai|[auy]$)|ied(?:a|oi|ets)$)[a-z]*$"
    },
    {
      "id": "ru-eb",
      "pattern": "^(?!podeba[lt]|veban[ai]|vebats)(?:u|v|vy|s|za|po|na|ot|pod|raz|ras|pere|pro|do|ne|nado|nedo|o)?(?:[iy]oban(?:i|y[ei]?$|ut|uyu|aya)|[iy]?eb(?:al(?:[aiou]?$|sya|is$|os$|nik)|an(?:$|[aeiu]|y[ieh]|ko$)|ats|atel|at$|etsya|et$|is$|isya|isch|l[oi]$|lan(?:[aeiuy]?$|om|ov|am|ah|sk)|ly(?:a|u|ei|am|ami|ah)$|livy|nul|nut|tvoyu|uch(?:i|aya|uyu|ie|ih|im|imi)$))[a-z]*$"
    },
    {
      "id": "ru-blya",
      "pattern": "^bl(?:ya|ia)+$"
    },
    {
      "id": "ru-blyad",
      "pattern": "^bl(?:ya|ia)[dt][a-z]*$"
    },
    {
      "id": "ru-mudak",
      "pattern": "^mud(?:ak(?:[aiue]|om|ov|am|ami|ah)?|ache|il[aoyiu]|ozvon[a-z]*)$"
    },
    {
      "id": "ru-pidor",
      "pattern": "^pid(?:[oa]r(?:[aiuy]|as[a-z]*|ov|om|am|ami|ah|sk[a-z]*|k[aiu])?|r[ie]l[a-z]*)$"
    },
    {
      "id": "ru-gandon",
      "pattern": "^g[ao]ndon(?:[aeuy]|om|ov|am|ami|ah|chik[a-z]*)?$"
    },
    {
      "id": "ru-zalupa",
      "pattern": "^zalup(?:[aeiuy]|oi|k[aiu]|it(?:sya)?)$"
    },
    {
      "id": "ru-shlyuha",
      "pattern": "^shly?u(?:h|x|kh|shk)[a-z]*$"
    },
    {
      "id": "ru-dolboeb",
      "pattern": "^(?:(?:dolb[oa]|mozg[oa])[iy]?eb(?:[aeuy]|om|ov|am|ami|ah|izm)?|u[iy]?eb(?:ok|k[aiu]|kom|kov|kam))$"
    },
    {
      "id": "ru-suka",
      "pattern": "^suk(?:a|i|u|e|oi|am|ami|ah|in|iny)$"
    },
    {
      "id": "en-fuck",
      "pattern": "^(?:mother)?fuck[a-z]*$"
    },
    {
      "id": "en-shit",
      "pattern": "^(?:bul|horse)shit(?:s|er|ers|ing)?$"
    },
    {
      "id": "en-bitch",
      "pattern": "^bitch(?:es|y|ing)?$"
    },
    {
      "id": "en-asshole",
      "pattern": "^a(?:r?se|s)hole?s?$"
    },
    {
      "id": "en-cunt",
      "pattern": "^cunt(?:s|y)?$"
    }
  ],
  "fields": {
    "profiles": ["name", "bio", "preferred_pace"],
    "motorcycles": ["brand", "model"],
    "clubs": ["name", "description"],
    "social_events": ["title", "description", "pace", "terrain", "meeting_area", "organizer"]
  }
}
$policy$);
