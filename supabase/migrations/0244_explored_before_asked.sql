-- The land of every rider with rides is computed, not only of those whose phones have asked for it: a
-- new phone would show nothing until its second look.

alter table private.exploration_accounts add asked boolean not null default true;
alter table private.exploration_accounts alter asked set default false;
comment on table private.exploration_accounts is 'Riders whose explored land is computed.';
comment on column private.exploration_accounts.asked is
  'Whether a phone wants to see it: such riders come first.';

create or replace function private.exploration_account() returns private.exploration_accounts
language plpgsql security definer set search_path = '' as $$
declare
  account private.exploration_accounts;
begin
  insert into private.exploration_accounts as a (profile_id, asked) values (private.account(), true)
    on conflict (profile_id) do update set asked = true where not a.asked;
  if found then
    notify exploration_due;
  end if;
  select * into account from private.exploration_accounts where profile_id = private.account();
  return account;
end $$;

create or replace function private.ride_explores() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.status = 'completed' and new.sync_state = 'upload_complete' then
    insert into private.exploration_accounts (profile_id) values (new.profile_id) on conflict do nothing;
    perform private.change_exploration(new.profile_id);
  end if;
  return null;
end $$;

comment on function private.change_exploration is
  'Counts a change of the activities, so that the job looks at them.';

create or replace function public.exploration_next_account() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', profile_id, 'revision', revision, 'healthConsent', health_consent, 'snapshot', snapshot)
  from private.exploration_accounts
  where again_at <= now() or (again_at is null and revision <> confirmed_revision)
  order by not asked, revision limit 1
$$;

insert into private.exploration_accounts (profile_id)
  select distinct profile_id from public.sessions
  where status = 'completed' and sync_state = 'upload_complete'
  on conflict do nothing;
notify exploration_due;
