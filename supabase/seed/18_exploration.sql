-- The demo rider looks first: his explored land is ready when somebody signs in.

update private.exploration_accounts set asked = true
  where profile_id = '5eed0000-0000-4000-8000-000000000001';
