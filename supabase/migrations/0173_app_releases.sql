-- The version of the app that each store has, so that the app can tell its rider of a newer one.

create table public.mobile_app_releases (
  channel text primary key check (channel in ('appstore', 'testflight', 'rustore', 'apk')),
  version text not null check (version ~ '^(0|[1-9]\d{0,8})(\.(0|[1-9]\d{0,8})){0,2}$'),
  build text not null check (build ~ '^\d+(\.\d+)*$'),
  url text not null check (url ~ '^https://'),
  enabled boolean not null default true,
  -- The app reads times to the millisecond.
  expires_at timestamptz(3),
  revision bigint not null default 1 check (revision between 1 and 9007199254740991),
  check (channel <> 'testflight' or expires_at is not null)
);
alter table public.mobile_app_releases enable row level security;
comment on table public.mobile_app_releases is 'Written by hand when a store has published a version.';

create function private.count_release_revision() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.revision := old.revision + 1;
  return new;
end $$;
create trigger count_revision before update on public.mobile_app_releases
  for each row execute function private.count_release_revision();

-- Also before anybody has signed in.
grant select on public.mobile_app_releases to anon, authenticated;
create policy "Everybody sees the latest versions" on public.mobile_app_releases
  for select to anon, authenticated using (true);
