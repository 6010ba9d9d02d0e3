-- A call for help without a place was dated all the same, as if the others knew where the rider is.

update private.recording_incidents set measured_at = null
  where lat is null or not private.is_phone_time(measured_at);
alter table private.recording_incidents add constraint recording_incidents_time_check check (
  private.is_phone_time(measured_at));

create or replace function private.call_for_help(p_account uuid, p_group uuid, p_call jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  place private.recording_incidents;
begin
  -- Whoever is sent away at this moment either calls from outside, or stays for the call.
  perform from private.recording_members where group_id = p_group and profile_id = p_account for update;
  if not found then
    raise exception 'group_unavailable';
  end if;
  if num_nonnulls(p_call ->> 'lat', p_call ->> 'lng') = 2 then
    place.lat := (p_call ->> 'lat')::double precision;
    place.lng := (p_call ->> 'lng')::double precision;
    place.measured_at := least((p_call ->> 'measuredAt')::timestamptz, now());
  end if;
  insert into private.recording_incidents (id, group_id, author_id, lat, lng, measured_at)
    values ((p_call ->> 'commandId')::uuid, p_group, p_account, place.lat, place.lng, place.measured_at)
    on conflict do nothing;
  if found then
    perform private.tell_recording(p_account, p_group, 'group_sos', 'Нужна помощь на заезде');
    return;
  end if;
  -- The rider tries again and was told that the others get the place of this try. Without one they keep the last.
  update private.recording_incidents set lat = coalesce(place.lat, lat), lng = coalesce(place.lng, lng),
      measured_at = coalesce(place.measured_at, measured_at)
    where group_id = p_group and author_id = p_account and closed_at is null;
  if not found then
    raise exception 'sos_closed';
  end if;
end $$;
