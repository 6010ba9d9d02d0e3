-- With a field of another action, a suspended rider could do anything as a guide and as a client of guides.

create or replace function private.takes_back(p_action text, p_input jsonb) returns boolean
language sql immutable set search_path = '' as $$
  -- Of the input, each action may only ask for what it reads itself.
  select coalesce(case
    when p_action in ('profile_hide', 'program_hide', 'trip_cancel', 'application_cancel', 'request_close') then true
    when p_action = 'trip_recruitment' then not (p_input ->> 'open')::boolean
    when p_action = 'leader_invite' then p_input ? 'decision'
    when p_action in ('leader_decide', 'application_decide') then p_input ->> 'decision' = 'decline'
  end, false)
$$;
