-- Answers to invitations took their locks in an order of their own, and whoever was gone stopped a whole outing.

create or replace function public.social_decide_invitation(p_event_id uuid, p_accept boolean, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  -- Before the invitation, as whoever comes, invites or sends away.
  perform from public.social_events where id = p_event_id for no key update;
  update public.social_event_invitations set status = case when p_accept then 'accepted' else 'declined' end
    where event_id = p_event_id and profile_id = account and status = 'pending';
  if not found then
    raise exception 'invitation_unavailable';
  elsif p_accept then
    perform private.join_event(account, p_event_id, false);
  end if;
  return '{"ok": true}';
end $$;

create or replace function private.people_of(p_people jsonb) returns table (id uuid, club_id uuid)
language plpgsql stable security definer set search_path = '' as $$
begin
  -- Each of them is looked up.
  if jsonb_array_length(p_people) > 100 then
    raise exception 'invitation_limit';
  end if;
  return query
    select person.id, person.club_id from jsonb_to_recordset(p_people) as person (id uuid, club_id uuid)
    join public.profiles p on p.id = person.id;
end $$;
comment on function private.people_of is
  'Whom a request invites, as friends or as members of a club, without those whose accounts are gone.';

create or replace function private.publish_event(p_account uuid, p_id uuid, p_input jsonb, p_people jsonb)
returns public.social_events language plpgsql security definer set search_path = '' as $$
declare
  published public.social_events;
  -- An outing can be proposed to a rider whom one would like to know.
  stranger constant uuid := (
    select id from private.people_of(p_people)
    where club_id is null and p_input ->> 'audience' <> 'friends' and not private.are_friends(p_account, id)
    order by id limit 1);
  -- This one is among them, and so are those that are cancelled or deleted by now.
  of_today constant bigint := private.count_today(p_account, 'publish');
begin
  perform private.assert_may_gather(p_account);
  if (p_input ->> 'starts_at')::timestamptz <= now() then
    raise exception 'event_closed';
  elsif exists (select from public.social_events where id = p_id) then
    raise exception 'revision_conflict';
  elsif p_input ->> 'audience' = 'invite' and not exists (select from private.people_of(p_people)) then
    raise exception 'invitees_required';
  elsif of_today > 50 or private.has_enough_ahead(p_account) then
    raise exception 'event_limit';
  end if;
  if stranger is not null then
    perform private.count_asking(p_account, 'event ' || stranger);
  end if;
  published := private.write_event(p_id, p_account, 1, p_input);
  perform private.invite_to_event(published, p_account, p_people, stranger);
  -- Whoever publishes one after another doesn't ring at everybody's door each time.
  if published.audience = 'everyone' and published.kind = 'ride' and of_today <= 5 then
    perform private.announce_event(published);
  end if;
  return published;
end $$;
