-- After new places all riders are due at once. Whose land comes next is then read from an index.

create index exploration_accounts_in_turn on private.exploration_accounts (asked desc, revision)
  where again_at is not null or revision <> confirmed_revision;
create or replace function public.exploration_next_account() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', profile_id, 'revision', revision, 'healthConsent', health_consent, 'snapshot', snapshot)
  from private.exploration_accounts
  where again_at <= now() or (again_at is null and revision <> confirmed_revision)
  order by asked desc, revision limit 1
$$;
drop index private.exploration_accounts_due;
