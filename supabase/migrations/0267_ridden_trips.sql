-- Whoever had ridden with a guide could still cancel the booking, days later, and so could the guide: the trip then read
-- as if nobody had gone.

create or replace function private.cancel_application(p_account uuid, p_id uuid, p_revision integer) returns void
language plpgsql security definer set search_path = '' as $$
declare
  trip private.guide_trips;
  application private.guide_applications;
begin
  select t.* into trip from private.guide_trips t
    join private.guide_applications a using (event_id)
    where a.id = p_id and p_account in (a.profile_id, t.guide_id);
  if not found then
    raise exception 'forbidden';
  end if;
  application := private.locked_application(p_id, p_revision);
  if application.status = 'confirmed' and exists (
    select from public.social_events
    where id = trip.event_id and starts_at + make_interval(mins => duration_minutes) <= now())
  then
    raise exception 'application_closed';
  end if;
  update private.guide_applications set revision = revision + 1,
      status = case p_account when profile_id then 'withdrawn' else 'cancelled' end
    where id = p_id;
  perform private.leave_event(application.profile_id, trip.event_id);
  -- An agreed trip is for this client alone, who can ask for it again as long as it is ahead.
  update private.guide_trips t set recruiting = true, revision = t.revision + 1
    from public.social_events e
    where t.event_id = trip.event_id and e.id = t.event_id and e.audience = 'invite' and not t.recruiting
      and private.is_trip_ahead(e.id);
  perform private.tell_of_guide(
      case p_account when trip.guide_id then application.profile_id else trip.guide_id end,
      case when p_account <> trip.guide_id then p_account end, 'trip', trip.event_id, trip.terms ->> 'title',
      case p_account when trip.guide_id then 'Гид отменил вашу заявку' else name || ': заявка отменена' end)
    from public.profiles where id = application.profile_id;
end $$;
