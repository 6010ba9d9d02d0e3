-- Every open app asks for its chats each 15 s. What a rider sees there is found by indexes, however
-- much others have written and published.

create function private.events_of(p_rider uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select event_id from public.social_participations where profile_id = p_rider and status = 'going'
  union
  select id from public.social_events where author_id = p_rider
$$;
comment on function private.events_of is 'What a rider goes to or has published. "Author or going" in one condition reads all events.';

create or replace function private.chats_of(p_account uuid) returns table (
  kind text, id uuid, title text, avatar_url text, avatar_path text, status text, since timestamptz
) language sql stable security definer set search_path = '' as $$
  select 'direct', c.id, private.rider_label(p.id) ->> 'name', p.avatar_url, null, c.status, c.updated_at
  from public.dm_conversations c
  left join public.profiles p on p.id = case p_account when c.user_low then c.user_high else c.user_low end
  where p_account in (c.user_low, c.user_high)
  union all
  select 'team', c.id, c.name, null, c.avatar_path, null, m.joined_at
  from private.club_members m join private.clubs c on c.id = m.club_id where m.profile_id = p_account
  union all
  -- An author has been there from the start, and has read nothing by riding along.
  select 'event', e.id, e.title, null, null, null, case e.author_id when p_account then e.created_at else p.joined_at end
  from private.events_of(p_account) own
  join public.social_events e on e.id = own
  left join public.social_participations p on p.event_id = e.id and p.profile_id = p_account
  -- Once an event is over, a chat in which nobody wrote is of no use.
  where e.closes_at > now() or exists (select from public.social_messages where event_id = e.id)
$$;

create or replace function private.event_plans(p_rider uuid, p_viewer uuid) returns setof private.rider_plan
language sql stable security definer set search_path = '' as $$
  select 'event', e.id::text, e.starts_at, e.title, (e.starts_at at time zone e.timezone)::date, e.timezone,
    e.city, e.region, case e.author_id when p_rider then 'organizer' else 'going' end, e.audience
  from private.events_of(p_rider) own
  join public.social_events e on e.id = own
  left join public.social_participations p
    on p.event_id = e.id and p.profile_id = p_rider and p.status = 'going'
  where e.status = 'published' and e.closes_at > now()
    and private.can_see_event(e.id, p_viewer)
    -- Who goes without a public mark is known to the company only.
    and (e.author_id = p_rider or p.public_going
      or p.profile_id is not null and (p_viewer = p_rider or private.in_event_company(e.id, p_viewer)))
$$;

create or replace function private.unread_messages(p_kind text, p_chat uuid, p_account uuid, p_since timestamptz)
returns bigint language sql stable security definer set search_path = '' as $$
  select count(*) from (
    select from private.messages
    where kind = p_kind and chat_id = p_chat and profile_id is distinct from p_account and deleted_at is null
      and seq > coalesce((
        select last_read_seq from private.chat_settings
        where kind = p_kind and chat_id = p_chat and profile_id = p_account), 0)
      -- What was said before a rider came is no news.
      and (p_kind = 'direct' or created_at > p_since)
    -- The latest first: in a long chat the search ends at the hundredth.
    order by seq desc limit 100
  ) _
$$;

create or replace function public.messenger_inbox(
  p_before_at timestamptz default null, p_before_kind text default null, p_before_id uuid default null,
  p_filter text default null, p_query text default null
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  search text := private.search_text(left(btrim(p_query), 80));
begin
  return coalesce((
    select jsonb_agg(to_jsonb(page) - 'since' order by updated_at desc, kind collate "C" desc, id desc)
    from (
      select c.*, case when m is null then '' else private.message_preview(m) end as preview,
        coalesce((m).created_at, c.since) as updated_at, u.unread_count
      from private.chats_of(account) c
      left join lateral (
        select m from private.messages m where m.kind = c.kind and m.chat_id = c.id order by m.seq desc limit 1
      ) last on true
      cross join lateral private.unread_messages(c.kind, c.id, account, c.since) u (unread_count)
      where (p_filter is null or p_filter = 'unread' and u.unread_count > 0 or p_filter = c.kind)
        and (coalesce(search, ' ') = ' ' or strpos(private.search_text(c.title), search) > 0)
        and (p_before_at is null
          or (coalesce((m).created_at, c.since), c.kind collate "C", c.id) < (p_before_at, p_before_kind, p_before_id))
      order by updated_at desc, c.kind collate "C" desc, c.id desc limit 30
    ) page
  ), '[]');
end $$;

create or replace function public.messenger_history(
  p_kind text, p_id uuid, p_before integer default null, p_limit integer default 40,
  p_query text default null, p_around uuid default null
) returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  page integer := least(greatest(p_limit, 1), 100);
  search text := private.search_text(left(btrim(p_query), 80));
  first_word text := split_part(btrim(search), ' ', 1);
  named integer;
begin
  perform private.assert_in_chat(p_kind, p_id, private.account());
  if p_around is not null then
    select seq into named from private.messages where kind = p_kind and chat_id = p_id and id = p_around;
    if not found then
      return '[]';
    end if;
    p_before := named + page / 2;
  end if;
  return coalesce((
    select jsonb_agg(private.message_json(m) order by (m).seq desc)
    from (
      select m from private.messages m
      where kind = p_kind and chat_id = p_id and seq < coalesce(p_before, 2147483647)
        and (coalesce(search, ' ') = ' ' or deleted_at is null
          -- Looks for one word at first, since search_text takes its time for each message of a long chat.
          and strpos(replace(lower(body), 'ё', 'е'), first_word) > 0
          and strpos(private.search_text(body), search) > 0)
      order by seq desc limit page
    ) _
  ), '[]');
end $$;

create or replace function public.messenger_location_search(p_query text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  search text := private.search_text(left(btrim(p_query), 80));
begin
  perform private.account();
  if char_length(btrim(p_query)) < 2 then
    return '[]';
  end if;
  return coalesce((
    select jsonb_agg(jsonb_build_object(
      'latitude', place -> 'latitude', 'longitude', place -> 'longitude', 'label', left(place ->> 'name', 200),
      'sourceRef', jsonb_build_object('kind', 'place', 'id', place -> 'id')))
    from (
      select place from private.catalogs, json_array_elements(entries) place
      where kind = 'places' and strpos(private.search_text(place ->> 'name'), search) > 0
      order by char_length(place ->> 'name'), place ->> 'id' limit 8
    ) _
  ), '[]');
end $$;
