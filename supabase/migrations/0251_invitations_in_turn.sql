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
