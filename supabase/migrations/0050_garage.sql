-- The garage: what riders did to their motorcycles, as a log that phones exchange.

create table public.garage_events (
  id uuid not null,
  owner_id uuid not null references public.profiles on delete cascade,
  motorcycle_id uuid not null,
  kind text not null,
  payload jsonb not null,
  created_at timestamptz not null,
  -- By owner first: nobody can occupy the id of another rider's event.
  primary key (owner_id, id)
);
alter table public.garage_events enable row level security;
comment on table public.garage_events is
  'Rows are added by append_garage_event and never change. What is due is worked out by the app.';
comment on column public.garage_events.motorcycle_id is
  'No reference: the log outlives a motorcycle that its rider removes.';

grant select on public.garage_events to authenticated;
create policy "Riders read their own garage log" on public.garage_events
  for select to authenticated using (owner_id = (select auth.uid()));

create function private.garage_payload_keys(p_kind text) returns text[]
language sql immutable set search_path = '' as $$
  select case p_kind
    when 'settings' then
      '{engineType,fuelSystem,notificationsEnabled,warningDays,warningHours,year}'::text[]
    when 'template' then '{baselineDate,baselineHours,engineType}'
    when 'task' then
      '{baselineDate,baselineHours,customInterval,dueDateOverride,dueHoursOverride,enabled,id,interval,source,title,unit}'
    when 'service' then '{date,hours,note,recordId,taskIds}'
    when 'service_void' then '{recordId}'
    when 'reading' then '{coveredUsageIds,hours,note,observedAt}'
    when 'usage' then '{endedAt,hours,sessionId,source}'
  end
$$;
comment on function private.garage_payload_keys is
  'The fields of each kind of event; null for an unknown kind. Phones refuse a log with others.';

create function public.append_garage_event(
  p_event_id uuid, p_motorcycle_id uuid, p_kind text, p_payload jsonb, p_created_at timestamptz,
  p_expected_owner uuid
) returns public.garage_events language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  sent public.garage_events :=
    row(p_event_id, account, p_motorcycle_id, p_kind, p_payload, p_created_at);
  stored public.garage_events;
begin
  if jsonb_typeof(p_payload) is distinct from 'object'
    or length(p_payload::text) > 250000
    or array(select key collate "C" from jsonb_object_keys(p_payload) key order by 1)
      is distinct from private.garage_payload_keys(p_kind)
  then
    raise exception 'invalid_garage_event';
  end if;
  -- A motorcycle that nobody has is one that the rider has removed; its log still arrives.
  if exists (select from public.motorcycles where id = p_motorcycle_id and profile_id <> account) then
    raise exception 'forbidden' using errcode = '42501';
  end if;
  insert into public.garage_events select sent.* on conflict (owner_id, id) do nothing;
  select * into stored from public.garage_events where owner_id = account and id = p_event_id;
  if stored is distinct from sent then
    raise exception 'garage_event_id_conflict';
  end if;
  return stored;
end $$;
comment on function public.append_garage_event is
  'Adds an event to the caller''s log. Sent again after a lost answer, it answers as the first time.';
grant execute on function public.append_garage_event to authenticated;
