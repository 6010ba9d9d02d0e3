-- After twenty rings at one phone, further invitations to rides no longer counted: one clubmate could fill the list
-- of another with thousands.

create or replace function private.free_for_recording(p_account uuid, p_recipients jsonb) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  free uuid[];
begin
  if coalesce(jsonb_array_length(p_recipients), 0) not between 1 and 100
    or exists (select from jsonb_to_recordset(p_recipients) as _ (id uuid) where id is null or id = p_account)
  then
    raise exception 'invalid_recipients';
  elsif jsonb_array_length(p_recipients) + greatest(
    -- Rings remember what went with its group, invitations also those that nobody heard.
    (select count(*) from private.rings
      where ringer = private.asker(p_account) and kind = 'group_invitation' and created_at > now() - interval '1 hour'),
    (select count(*) from private.recording_invitations
      where inviter_id = p_account and created_at > now() - interval '1 hour')) > 300
  then
    raise exception 'rate_limited';
  end if;
  free := array(
    select id from jsonb_to_recordset(p_recipients) as _ (id uuid, source text, "clubId" uuid)
    where not private.is_blocked(p_account, id) and case source
      when 'friend' then private.are_friends(p_account, id)
      when 'club' then private.club_role("clubId", p_account) is not null and private.club_role("clubId", id) is not null
      else false end);
  if free = '{}' then
    raise exception 'recipient_unavailable';
  end if;
  return free;
end $$;
