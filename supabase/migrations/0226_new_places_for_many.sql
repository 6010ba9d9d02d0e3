-- New places mean that the land of all riders is computed anew.

create or replace function public.exploration_publish_catalog(p_catalog text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into private.exploration_catalog as c (version, content)
    values (p_catalog::json ->> 'version', p_catalog::json)
    on conflict (only_one) do update set version = excluded.version, content = excluded.content
      where c.version <> excluded.version;
  if found then
    -- As private.change_exploration, for all at once.
    update private.exploration_accounts set revision = revision + 1, again_at = null;
    notify exploration_due;
  end if;
end $$;
-- Hosted projects give a request the time that its function names.
alter function public.exploration_publish_catalog set statement_timeout = '10min';

-- Then everybody waits, and each round of the job looks for the next one.
create index exploration_accounts_due on private.exploration_accounts (revision)
  where again_at is not null or revision <> confirmed_revision;
