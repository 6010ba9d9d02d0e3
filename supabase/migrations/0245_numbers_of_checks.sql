-- A call signs in only whoever was given the number for it, also when it comes late, or again.

-- The number stays with its check when the account that began it is deleted.
alter table private.phone_checks drop constraint phone_checks_account_id_fkey;

create function private.number_kept_until(p_check private.phone_checks) returns timestamptz
language sql immutable set search_path = '' as $$
  -- Riders dial again what they have called, and the telephone provider may report a call twice.
  -- Without a call it may have been a stranger's check, and strangers must not use up all numbers.
  select coalesce(p_check.called_at + interval '1 hour', p_check.expires_at + interval '5 minutes')
$$;
comment on function private.number_kept_until is
  'Until then calls of this phone to this number belong to this check, and no other one gets the number.';

create or replace function public.phone_check_start(
  p_id uuid, p_challenge_hash text, p_phone text, p_account uuid, p_client text,
  p_call_numbers text[], p_now timestamptz, p_expires_at timestamptz
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  window_start timestamptz := p_now - interval '10 minutes';
  sender text := coalesce(p_client, '');
  reached timestamptz;
  own_end timestamptz;
  next_number text;
  kept_until timestamptz;
begin
  perform pg_advisory_xact_lock(hashtext('phone_check ' || p_phone));
  delete from private.phone_checks where expires_at < p_now - interval '1 day';

  -- The start that has to grow old before there may be another one. A whole mobile network can
  -- share one address, so a sender alone has plenty.
  select max(created_at) into reached from (
    (select created_at from private.phone_checks
      where phone = p_phone and client = sender and created_at > window_start
      order by created_at desc offset 4 limit 1)
    union all
    (select created_at from private.phone_checks where phone = p_phone and created_at > window_start
      order by created_at desc offset 29 limit 1)
    union all
    (select created_at from private.phone_checks where client = sender and created_at > window_start
      order by created_at desc offset 299 limit 1)
  ) _;
  if reached is not null then
    return jsonb_build_object('error', 'RATE_LIMITED',
      'retry_after', ceil(extract(epoch from reached - window_start)));
  end if;

  select min(expires_at) into own_end from private.phone_checks
    where phone = p_phone and client = sender and expires_at > p_now and called_at is null
    having count(*) >= 2;
  if own_end is not null then
    return jsonb_build_object('error', 'ATTEMPT_IN_PROGRESS',
      'retry_after', ceil(extract(epoch from own_end - p_now)));
  end if;

  -- Also when the same sender begins anew: whoever shares the rider's network would be signed in by
  -- the rider's own call. The number that was free the longest is the least likely to be called yet.
  select number, kept.until into next_number, kept_until
    from unnest(p_call_numbers) with ordinality as _ (number, position)
    cross join lateral (
      select max(private.number_kept_until(c)) as until from private.phone_checks c
      where c.phone = p_phone and c.call_number = number) kept
    order by kept.until nulls first, position limit 1;
  if kept_until > p_now then
    return jsonb_build_object('error', 'RATE_LIMITED',
      'retry_after', ceil(extract(epoch from kept_until - p_now)));
  end if;

  insert into private.phone_checks
    (id, challenge_hash, phone, call_number, account_id, client, created_at, expires_at)
  values
    (p_id, p_challenge_hash, p_phone, next_number, p_account, sender, p_now, p_expires_at);
  return jsonb_build_object('call_number', next_number);
end $$;

create or replace function public.phone_check_called(p_from text, p_to text, p_now timestamptz) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  is_awaited boolean;
begin
  select coalesce(bool_or(expires_at > p_now and called_at is null), false) into is_awaited
    from private.phone_checks where phone = p_from and call_number = p_to;
  -- Whoever has called in vain calls again, and the number stays theirs for another hour.
  update private.phone_checks set called_at = p_now where phone = p_from and call_number = p_to;
  return is_awaited;
end $$;
comment on column private.phone_checks.called_at is 'The latest call. It confirms the phone until the check expires.';
