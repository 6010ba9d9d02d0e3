-- Riders find whom they know by the numbers in their phone book. What is asked for is neither kept
-- nor logged: refusals here never repeat a number.

create table private.hidden_phones (
  profile_id uuid primary key references public.profiles on delete cascade
);
alter table private.hidden_phones enable row level security;
comment on table private.hidden_phones is 'Riders who can''t be found by their number.';

create function public.get_my_phone_discovery() returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return not exists (select from private.hidden_phones where profile_id = account);
end $$;

create function public.set_my_phone_discovery(discoverable boolean) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  if discoverable is null then
    raise exception 'invalid_setting';
  elsif discoverable then
    delete from private.hidden_phones where profile_id = account;
  else
    insert into private.hidden_phones values (account) on conflict do nothing;
  end if;
  return discoverable;
end $$;

-- How much of the country one account may look through ---------------------------------------------

create table private.phone_lookups (
  account_id uuid primary key references public.profiles on delete cascade,
  since timestamptz not null default now(),
  -- Without it one could choose numbers whose marks are there already, and ask for them for nothing.
  salt uuid not null default gen_random_uuid(),
  marks integer[] not null default '{}'
);
alter table private.phone_lookups enable row level security;
comment on column private.phone_lookups.marks is
  'One mark for each number asked for since then. It fits dozens of other numbers, too: no number can be read from it, it only tells a new one from those that were asked for before.';

create function private.count_phone_lookups(p_account uuid, p_phones text[]) returns void
language plpgsql security definer set search_path = '' as $$
declare
  asked integer[];
begin
  insert into private.phone_lookups (account_id) values (p_account) on conflict do nothing;
  update private.phone_lookups set marks = array(
      select unnest(marks) union select hashtext(salt || phone) & 16777215 from unnest(p_phones) phone)
    where account_id = p_account returning marks into asked;
  -- A full phone book has 2000 numbers, and people change phones.
  if cardinality(asked) > 5000 then
    raise exception 'contact_matching_rate_limited';
  end if;
end $$;
comment on function private.count_phone_lookups is
  'Fails when the account has asked for more numbers in a month than a phone book holds. The same numbers can be asked for again and again.';

create function private.forget_phone_lookups() returns void
language sql security definer set search_path = '' as $$
  delete from private.phone_lookups where since < now() - interval '30 days'
$$;
insert into private.upkeep_steps values ('forget_phone_lookups');

-- Who is found --------------------------------------------------------------------------------------

create function private.found_rider(p public.profiles, p_viewer uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', p.id, 'name', p.name, 'level', p.level, 'city', p.city, 'avatar_url', p.avatar_url,
    'start_number', p.start_number, 'is_following', exists (
      select from private.rider_follows where follower_id = p_viewer and followed_id = p.id))
$$;

create function public.match_rider_contacts_v2(phone_numbers text[]) returns jsonb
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
comment on function public.match_rider_contacts_v2 is
  'The riders behind some numbers of a phone book, each with the number that led to them.';

create function public.find_riders(query_text text, page_offset integer, page_size integer)
returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  typed text := replace(lower(btrim(left(query_text, 80))), 'ё', 'е');
begin
  return coalesce((
    select jsonb_agg(private.found_rider(p, account) order by lower(p.name), p.id)
    from (
      select * from public.profiles p
      where onboarding_completed and is_visible and id <> account
        and strpos(replace(lower(name), 'ё', 'е'), typed) > 0
        and not private.is_blocked(account, id)
      order by lower(name), id
      offset greatest(page_offset, 0) limit least(greatest(page_size, 1), 100)
    ) p
  ), '[]');
end $$;
comment on function public.find_riders is 'Riders by a part of their name; an empty text finds all.';

grant execute on function public.get_my_phone_discovery, public.set_my_phone_discovery,
  public.match_rider_contacts_v2, public.find_riders to authenticated;
