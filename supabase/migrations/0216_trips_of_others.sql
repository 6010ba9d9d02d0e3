-- An agreed trip is out of sight for whoever no longer has a part in it, also in the lists of the guides' screen.

create or replace function public.guide_my_dashboard() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account();
begin
  return jsonb_build_object(
    'profile', (select private.guide_json(g, account) from private.guide_profiles g where id = account),
    'applications', coalesce((
      select jsonb_agg(jsonb_build_object(
          'id', a.id, 'profile_id', a.profile_id, 'event_id', a.event_id, 'title', e.title,
          'party_size', a.party_size, 'status', a.status)
        order by e.starts_at desc, a.created_at desc)
      from private.guide_applications a
      join private.guide_trips t using (event_id) join public.social_events e on e.id = a.event_id
      where account in (a.profile_id, t.guide_id) and private.can_see_trip(t, account)), '[]'),
    'requests', coalesce((
      select jsonb_agg(private.request_json(r) || jsonb_build_object('data', r.data - 'program')
        order by r.created_at desc)
      from private.guide_requests r where account in (r.profile_id, r.guide_id)), '[]'),
    'trips', coalesce((
      select jsonb_agg(
        jsonb_build_object('id', e.id, 'title', e.title, 'starts_at', e.starts_at, 'status', e.status)
        order by e.starts_at, e.id)
      from private.guide_trips t join public.social_events e on e.id = t.event_id
      where t.guide_id = account), '[]'),
    'invitations', coalesce((
      select jsonb_agg(jsonb_build_object('event_id', e.id, 'title', e.title, 'status', l.status)
        order by e.starts_at, e.id)
      from private.guide_leaders l
      join private.guide_trips t using (event_id) join public.social_events e on e.id = l.event_id
      where l.profile_id = account and private.can_see_trip(t, account)), '[]'));
end $$;

-- That somebody is out is told by nobody: other news of a trip are for those who still see it.
create or replace function private.decide_leader(
  p_account uuid, p_trip uuid, p_peer uuid, p_decision text, p_revision integer
) returns void language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips := private.locked_trip(p_trip);
  leader private.guide_leaders;
  next_status text := case p_decision
    when 'accept' then 'accepted' when 'decline' then 'declined' when 'revoke' then 'revoked' end;
begin
  if p_account is distinct from (case p_decision when 'revoke' then trip.guide_id else p_peer end) then
    raise exception 'forbidden';
  end if;
  select * into leader from private.guide_leaders where event_id = p_trip and profile_id = p_peer for update;
  if next_status is null or leader.status is null
    or leader.status <> 'pending' and (p_decision <> 'revoke' or leader.status <> 'accepted')
  then
    raise exception 'invalid_transition';
  end if;
  perform private.assert_revision(leader.revision, p_revision);
  if p_decision = 'accept' then
    if not private.is_trip_ahead(p_trip) then
      raise exception 'trip_closed';
    end if;
    perform private.join_trip(p_trip, p_peer);
  elsif leader.status = 'accepted' then
    perform private.leave_event(p_peer, p_trip);
  end if;
  update private.guide_leaders set status = next_status, revision = revision + 1
    where event_id = p_trip and profile_id = p_peer;
  perform private.tell_of_guide(
      case p_decision when 'revoke' then p_peer else trip.guide_id end,
      case when p_decision <> 'revoke' then p_account end, 'trip', p_trip, title,
      case p_decision when 'accept' then 'Второй гид принял приглашение'
        when 'decline' then 'Второй гид отклонил приглашение'
        else 'Приглашение ведущим отозвано' end)
    from public.social_events where id = p_trip;
end $$;
