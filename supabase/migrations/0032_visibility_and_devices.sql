-- Who sees a rider on the map, and which phones get pushes. The app turns both off when a rider
-- signs out, so they come before the map and the notifications themselves.

create table private.geo_sessions (
  profile_id uuid primary key references public.profiles on delete cascade,
  id uuid not null unique default gen_random_uuid(),
  audience text not null check (audience in ('everyone', 'friends')),
  expires_at timestamptz not null
);
alter table private.geo_sessions enable row level security;

create function public.geo_set_audience(p_audience text, p_expected_owner uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  session private.geo_sessions;
begin
  delete from private.geo_sessions where profile_id = account;
  if p_audience = 'off' then
    return null;
  end if;
  insert into private.geo_sessions (profile_id, audience, expires_at)
    values (account, p_audience, now() + interval '2 hours') returning * into session;
  return jsonb_build_object('id', session.id, 'owner_id', account, 'expires_at', session.expires_at);
end $$;
comment on function public.geo_set_audience is '"off" always succeeds: it is sent after every sign-in.';

create table private.devices (
  token text primary key check (char_length(token) between 1 and 4096),
  profile_id uuid not null references public.profiles on delete cascade,
  registered_at timestamptz not null default now()
);
alter table private.devices enable row level security;
create index on private.devices (profile_id);

create function public.register_device(p_token text, p_active boolean, p_expected_owner uuid)
returns boolean language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if p_active then
    -- A phone belongs to whoever is signed in on it now.
    insert into private.devices (token, profile_id) values (p_token, account)
      on conflict (token) do update set profile_id = account, registered_at = now();
  else
    delete from private.devices where token = p_token and profile_id = account;
  end if;
  return p_active;
end $$;

grant execute on function public.geo_set_audience, public.register_device to authenticated;
