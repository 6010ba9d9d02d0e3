-- A new project grants everybody whatever is created in `public`. The first migration ends that before it
-- creates anything. A dump that is restored whole creates everything first, fills the tables then, and gives
-- its rights last, but takes none back: anybody could answer phone checks with the app's public key. Only the
-- checks of tables run in between, so one of them takes back what nobody meant to grant.

create function private.take_back_rights() returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  kind text;
begin
  if has_function_privilege('anon', 'public.run_upkeep(text)', 'execute') then
    loop
      begin
        execute (
          select 'lock table ' || string_agg(oid::regclass::text, ', ') || ' in share update exclusive mode nowait'
          from pg_class where relkind = 'r' and relnamespace = 'public'::regnamespace);
        exit;
      exception when lock_not_available then
        -- A restore may run several jobs: one of them would fail if both changed the same table.
        perform pg_sleep(random() / 10);
      end;
    end loop;
    foreach kind in array '{tables,sequences,functions}'::text[] loop
      execute format('revoke all on all %s in schema public from public, anon, authenticated', kind);
      execute format('alter default privileges in schema public revoke all on %s from anon, authenticated', kind);
    end loop;
    alter default privileges revoke execute on functions from public;
    raise warning 'Tables and functions came from a dump: see docs/backups.md';
  end if;
  return true;
end $$;
comment on function private.take_back_rights is
  'Always true. Does nothing in a project that was made by migrations: there the public key never runs the upkeep.';
alter table private.upkeep_steps add check (private.take_back_rights());
