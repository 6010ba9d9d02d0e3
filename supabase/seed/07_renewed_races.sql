-- The trial races never run out: when none lies ahead, all of them move to the coming weeks.

-- Only whole dates: the times at which something was noted stay.
create function private.move_dates(p_json json, p_days integer) returns json
language sql immutable set search_path = '' as $$
  select string_agg(part || coalesce('"' || (dates[1]::date + p_days) || '"', ''), '' order by n)::json
  from regexp_split_to_table(p_json::text, '"\d{4}-\d\d-\d\d"') with ordinality _ (part, n)
  left join regexp_matches(p_json::text, '"(\d{4}-\d\d-\d\d)"', 'g') with ordinality __ (dates, n)
    using (n)
$$;

create function private.renew_trial_races() returns void
language plpgsql security definer set search_path = '' as $$
declare
  trial record;
  weeks integer;
begin
  select metadata, entries into trial from private.catalogs
    where kind = 'races' and metadata ->> 'dataset_id' = 'velq-trial-races';
  if not found or exists (
    select from json_array_elements(trial.entries) race
    where race ->> 'status' = 'announced' and (race ->> 'start_date')::date >= current_date
  ) then
    return;
  end if;
  -- The first one was held last Saturday, or a week ago today.
  select (current_date - min((race ->> 'start_date')::date) - 1) / 7 into weeks
    from json_array_elements(trial.entries) race;
  perform public.publish_catalog('races',
    private.move_dates(trial.metadata, weeks * 7), private.move_dates(trial.entries, weeks * 7));
end $$;
insert into private.upkeep_steps values ('renew_trial_races');
