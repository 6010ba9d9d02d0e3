-- Whoever has called in vain calls again: each call keeps the number away from other checks for another hour.

create or replace function public.phone_check_called(p_from text, p_to text, p_now timestamptz) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  is_awaited boolean;
begin
  select coalesce(bool_or(expires_at > p_now and called_at is null), false) into is_awaited
    from private.phone_checks where phone = p_from and call_number = p_to;
  update private.phone_checks set called_at = p_now where phone = p_from and call_number = p_to;
  return is_awaited;
end $$;
comment on column private.phone_checks.called_at is 'The latest call. It confirms the phone until the check expires.';
