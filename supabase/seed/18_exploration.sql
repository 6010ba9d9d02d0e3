-- The demo rider has looked at his explored land before, so that it is ready when somebody signs in.

insert into private.exploration_accounts (profile_id)
  select id from public.profiles where id = '5eed0000-0000-4000-8000-000000000001'
  on conflict do nothing;
