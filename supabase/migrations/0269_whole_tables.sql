-- A hosted project refuses every `update` and `delete` without `where`, also within functions: no land was ever explored
-- there, since the places never arrived.

create or replace function public.exploration_publish_catalog(p_catalog text) returns void
language plpgsql security definer set search_path = '' set statement_timeout = '10min' as $$
begin
  insert into private.exploration_catalog as c (version, content)
    values (p_catalog::json ->> 'version', p_catalog::json)
    on conflict (only_one) do update set version = excluded.version, content = excluded.content
      where c.version <> excluded.version;
  if found then
    -- As private.change_exploration, for all at once.
    update private.exploration_accounts set revision = revision + 1, again_at = null where true;
    notify exploration_due;
  end if;
end $$;

-- Policies can't be asked about a row that is gone, so everybody who listened heard of each deletion, with the row's key.
alter publication supabase_realtime set (publish = 'insert, update');
