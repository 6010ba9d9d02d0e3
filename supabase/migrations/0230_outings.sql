-- Outings: what their form accepts is accepted here, and guided trips count places, not accounts.

update public.social_events set title = 'Без названия' where private.visible_text(title) = '';
alter table public.social_events drop constraint social_events_title_check,
  -- The form counts as phones do, for which one emoji is two characters.
  add constraint social_events_title_check check (
    char_length(btrim(title)) between 2 and 120 and private.visible_text(title) <> '');

create or replace function public.calendar_attendance(p_targets jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
  race_ids text[];
  event_ids uuid[];
begin
  if jsonb_array_length(p_targets) > 200 then
    raise exception 'limit_exceeded';
  end if;
  select array_agg(id) filter (where kind = 'race'),
      array_agg(id::uuid) filter (where
        case kind when 'event' then private.can_see_event(id::uuid, account) end)
    into race_ids, event_ids
    from jsonb_to_recordset(p_targets) as _ (kind text, id text);

  return coalesce((
    with targets as (
      -- Of a guided trip all places count that the guide has confirmed; a cancelled one has none.
      select 'race' as kind, r.id, private.is_race_closed(r) as closed, null::integer as places,
        exists (
          select from private.race_marks m
          where m.race_id = r.id and m.profile_id = account and m.saved) as saved
      from private.calendar_races r where r.id = any (race_ids)
      union all
      select 'event', e.id::text,
        e.status = 'cancelled' or e.closes_at <= now()
          -- To whoever was sent away, until the author's next invitation.
          or e.audience <> 'invite' and exists (
            select from private.event_removals r where r.event_id = e.id and r.profile_id = account)
            and not private.may_join_event(e, account),
        case when e.management_kind = 'guide' then private.places_used(e.id) end,
        exists (select from public.event_bookmarks b where b.event_id = e.id and b.profile_id = account)
      from public.social_events e where e.id = any (event_ids)
    ), friends as materialized (
      select r.id, jsonb_build_object('profile_id', r.id, 'name', r.name, 'avatar_url', r.avatar_url) as friend
      from private.friends_of(account) id join public.profiles r using (id)
    ), marks as (
      select coalesce(race_id, event_id::text) as id,
        bool_or(profile_id = account) as going,
        bool_or(profile_id = account and is_public) as public_going,
        count(*) filter (where is_public) as count,
        count(f.id) as friend_count,
        jsonb_agg(friend order by friend ->> 'name', f.id) filter (where f.id is not null) as friends
      from private.calendar_marks left join friends f on f.id = profile_id and is_public
      where race_id = any (race_ids) or event_id = any (event_ids)
      group by race_id, event_id
    )
    select jsonb_agg(jsonb_build_object(
      'kind', t.kind, 'id', t.id, 'going', coalesce(m.going, false),
      'public_going', coalesce(m.public_going, false), 'saved', t.saved, 'closed', t.closed,
      'count', coalesce(t.places, m.count, 0),
      'friend_count', coalesce(m.friend_count, 0),
      'friends', coalesce(m.friends, '[]'), 'managed', t.places is not null))
    from targets t left join marks m using (id)
  ), '[]');
end $$;
