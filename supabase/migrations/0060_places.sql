-- Places that riders saved for their next trip. The places themselves ship with the app.

create table public.place_favorites (
  profile_id uuid not null references public.profiles on delete cascade,
  place_id text not null,
  created_at timestamptz not null default now(),
  primary key (profile_id, place_id)
);
alter table public.place_favorites enable row level security;
comment on column public.place_favorites.place_id is
  'Of any catalog, also of one that this database has never seen: a refused id would hold up the '
  'phone''s whole queue.';

grant select, delete on public.place_favorites to authenticated;
grant insert (profile_id, place_id) on public.place_favorites to authenticated;

create policy "Riders read their own saved places" on public.place_favorites
  for select to authenticated using (profile_id = (select auth.uid()));
create policy "Riders save places for themselves" on public.place_favorites
  for insert to authenticated with check (profile_id = (select auth.uid()));
create policy "Riders remove their own saved places" on public.place_favorites
  for delete to authenticated using (profile_id = (select auth.uid()));
