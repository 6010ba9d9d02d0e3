-- Whoever signs out and in again is asked for a call each time: a check that has had its call is over.

create or replace function public.phone_check_start(
  p_id uuid, p_challenge_hash text, p_phone text, p_account uuid, p_client text,
  p_call_numbers text[], p_now timestamptz, p_expires_at timestamptz
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  window_start timestamptz := p_now - interval '10 minutes';
  sender text := coalesce(p_client, '');
  reached timestamptz;
  own_open integer;
  free_number text;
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

  -- A call proves one check only: a number stays with its check until the call comes or the time is
  -- over, also when the same sender has begun anew. Otherwise whoever shares the rider's network
  -- would be signed in by the rider's own call.
  select count(*) into own_open from private.phone_checks
    where phone = p_phone and client = sender and expires_at > p_now and called_at is null;
  if own_open < 2 then
    select number into free_number
      from unnest(p_call_numbers) with ordinality as _ (number, position)
      where not exists (
        select from private.phone_checks c
        where c.phone = p_phone and c.call_number = number and c.expires_at > p_now
          and c.called_at is null)
      order by position limit 1;
  end if;
  if free_number is null then
    return jsonb_build_object('error', 'ATTEMPT_IN_PROGRESS', 'retry_after', (
      select ceil(extract(epoch from min(expires_at) - p_now))
      from private.phone_checks
      where phone = p_phone and expires_at > p_now and called_at is null
        and (client = sender or own_open < 2)));
  end if;

  insert into private.phone_checks
    (id, challenge_hash, phone, call_number, account_id, client, created_at, expires_at)
  values
    (p_id, p_challenge_hash, p_phone, free_number, p_account, sender, p_now, p_expires_at);
  return jsonb_build_object('call_number', free_number);
end $$;
