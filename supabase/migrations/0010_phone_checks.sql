-- Phone checks: a rider proves a number by calling from it. The service that runs the checks keeps
-- them here and is the only one who may touch them.

create table private.phone_checks (
  id uuid primary key,
  challenge_hash text not null,
  phone text not null,
  call_number text not null,
  account_id uuid references auth.users on delete cascade,
  client text,
  created_at timestamptz not null,
  expires_at timestamptz not null,
  called_at timestamptz
);
alter table private.phone_checks enable row level security;
comment on column private.phone_checks.challenge_hash is
  'SHA-256 of the secret that only the phone which began the check knows.';
comment on column private.phone_checks.account_id is
  'The signed-in account that confirms its number; none while signing in.';
create index on private.phone_checks (phone, created_at);
create index on private.phone_checks (client, created_at);

create function public.phone_check_start(
  p_id uuid, p_challenge_hash text, p_phone text, p_account uuid, p_client text,
  p_call_numbers text[], p_now timestamptz, p_expires_at timestamptz
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  started timestamptz[];
  free_number text;
  window_start timestamptz := p_now - interval '10 minutes';
begin
  perform pg_advisory_xact_lock(hashtext('phone_check ' || p_phone));
  delete from private.phone_checks where expires_at < p_now - interval '1 day';

  select array_agg(created_at order by created_at desc) into started
    from private.phone_checks where phone = p_phone and created_at > window_start;
  if cardinality(started) >= 5 then
    return jsonb_build_object('error', 'RATE_LIMITED',
      'retry_after', ceil(extract(epoch from started[5] - window_start)));
  end if;
  select array_agg(created_at order by created_at desc) into started
    from private.phone_checks where client = p_client and created_at > window_start;
  if cardinality(started) >= 30 then
    return jsonb_build_object('error', 'RATE_LIMITED',
      'retry_after', ceil(extract(epoch from started[30] - window_start)));
  end if;

  -- A call proves one check only: two open checks of a phone never share the number to call.
  -- Otherwise whoever starts a second one would be signed in by the rider's own call.
  select number into free_number
    from unnest(p_call_numbers) with ordinality as _ (number, position)
    where not exists (
      select from private.phone_checks c
      where c.phone = p_phone and c.call_number = number and c.expires_at > p_now)
    order by position limit 1;
  if free_number is null then
    return jsonb_build_object('error', 'ATTEMPT_IN_PROGRESS', 'retry_after', (
      select ceil(extract(epoch from min(expires_at) - p_now))
      from private.phone_checks where phone = p_phone and expires_at > p_now));
  end if;

  insert into private.phone_checks
    (id, challenge_hash, phone, call_number, account_id, client, created_at, expires_at)
  values
    (p_id, p_challenge_hash, p_phone, free_number, p_account, p_client, p_now, p_expires_at);
  return jsonb_build_object('call_number', free_number);
end $$;

create function public.phone_check_read(p_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select to_jsonb(c) from private.phone_checks c where c.id = p_id
$$;

create function public.phone_check_called(p_from text, p_to text, p_now timestamptz) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update private.phone_checks set called_at = p_now
    where phone = p_from and call_number = p_to and expires_at > p_now and called_at is null;
  return found;
end $$;
comment on function public.phone_check_called is 'A call has come in; false when no check waits for it.';

create function public.phone_account(p_phone text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('id', id, 'email', email) from auth.users where phone = ltrim(p_phone, '+')
$$;

grant execute on function public.phone_check_start, public.phone_check_read,
  public.phone_check_called, public.phone_account to service_role;
