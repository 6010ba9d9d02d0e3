-- Somebody always looks for company near the demo account, also on a server that runs for days.

create function private.renew_trial_searches() returns void
language sql security definer set search_path = '' as $$
  insert into public.ride_searches as s
    (owner_id, latitude, longitude, audience, comment, expires_at, last_command)
  select p.id, latitude, longitude, 'everyone', comment, now() + minutes * interval '1 minute', trial
  from (values
    (2, 60.1507, 30.5411, 105, 'Кавголово, спокойный темп, часа на три. Жду у переезда.'),
    (3, 60.5561, 30.2187, 80, 'Покажу новую тропу к озеру. Нужна зубастая резина.'),
    (5, 59.9478, 30.6612, 55, ''),
    (4, 59.5893, 30.1142, 115, 'Учусь прыгать, буду рад совету.')
  ) _ (rider, latitude, longitude, minutes, comment)
  join public.profiles p on p.id = ('5eed0000-0000-4000-8000-' || lpad(rider::text, 12, '0'))::uuid
  cross join (values ('5eed0000-0000-4000-8000-000000130001'::uuid)) mark (trial)
  on conflict (owner_id) do update
    set expires_at = excluded.expires_at, revision = s.revision + 1
    -- Whoever signs in as one of them keeps what they change.
    where s.last_command = excluded.last_command and s.expires_at < now() + interval '15 minutes'
$$;
insert into private.upkeep_steps values ('renew_trial_searches');
