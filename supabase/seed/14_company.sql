-- Friends of the demo account are on their way and call it along, also on a server that runs for days.

create function private.renew_trial_company() returns void
language plpgsql security definer set search_path = '' as $$
declare
  company uuid := '5eed0014-0000-4000-8000-000000000001';
  demo uuid := '5eed0000-0000-4000-8000-000000000001';
  caller public.profiles;
begin
  select * into caller from public.profiles where id = '5eed0000-0000-4000-8000-000000000003';
  if caller.id is null then
    return;
  end if;
  insert into private.recording_groups (id) values (company) on conflict do nothing;
  insert into private.recording_members as m
      (group_id, profile_id, activity, sharing, lat, lng, measured_at)
    select company, p.id, 'recording', true, latitude, longitude, now()
    from (values (3, 60.1507, 30.5411), (2, 60.1512, 30.5398)) _ (rider, latitude, longitude)
    join public.profiles p on p.id = ('5eed0000-0000-4000-8000-' || lpad(rider::text, 12, '0'))::uuid
    order by rider desc
    on conflict (group_id, profile_id) do update set last_seen_at = now(), measured_at = now()
      where m.sharing and m.lat is not null;
  insert into private.recording_invitations (group_id, profile_id, inviter_id)
    select company, id, caller.id from public.profiles where id = demo on conflict do nothing;
  if found then
    perform private.notify(demo, 'group_invitation', caller.id, jsonb_build_object('group_id', company),
      caller.name, 'Зовёт кататься вместе');
  end if;
  update private.recording_invitations set expires_at = now() + interval '24 hours'
    where group_id = company and status = 'pending';
end $$;
insert into private.upkeep_steps values ('renew_trial_company');
