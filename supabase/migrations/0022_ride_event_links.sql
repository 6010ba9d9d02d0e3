-- The event or race that a ride belongs to. A rider may change it on several devices, so every
-- change says on which revision it rests.

create table private.ride_links (
  session_id uuid primary key references public.sessions on delete cascade,
  revision integer not null,
  target_kind text,
  target_id text,
  foreign key (target_kind, target_id) references private.recording_targets (kind, id)
);
alter table private.ride_links enable row level security;
create index on private.ride_links (target_kind, target_id);

create table private.ride_link_commands (
  id uuid primary key,
  session_id uuid not null references public.sessions on delete cascade,
  answer jsonb not null,
  created_at timestamptz not null default now()
);
alter table private.ride_link_commands enable row level security;
create index on private.ride_link_commands (session_id);

create function private.ride_link_snapshot(p_session uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'sessionId', p_session,
    'revision', coalesce(l.revision, 0),
    'initialized', l.session_id is not null,
    'target', case when t.id is not null then
      jsonb_build_object('kind', t.kind, 'id', t.id, 'title', t.title, 'date', t.date) end,
    'unavailable', t.removed_at is not null)
  from (select) as one_row
  left join private.ride_links l on l.session_id = p_session
  left join private.recording_targets t on t.kind = l.target_kind and t.id = l.target_id
$$;

create function public.session_event_links_read(p_session_ids uuid[], p_expected_owner uuid)
returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if cardinality(p_session_ids) > 500 then
    raise exception 'limit_exceeded';
  end if;
  return coalesce((
    select jsonb_agg(private.ride_link_snapshot(id))
    from public.sessions where id = any (p_session_ids) and profile_id = account
  ), '[]');
end $$;

create function public.session_event_link_set(
  p_session_id uuid, p_target jsonb, p_expected_revision integer, p_command_id uuid, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
  ride public.sessions;
  answer jsonb;
begin
  select * into ride from public.sessions where id = p_session_id and profile_id = account for update;
  if not found then
    raise exception 'session_not_uploaded';
  elsif ride.status = 'recording' then
    raise exception 'session_not_finished';
  end if;
  -- The answer may have been lost: a command that has been carried out answers as it did then.
  select c.answer into answer from private.ride_link_commands c
    where c.id = p_command_id and c.session_id = p_session_id;
  if found then
    return answer;
  end if;

  answer := private.ride_link_snapshot(p_session_id);
  if (answer ->> 'revision')::integer <> p_expected_revision then
    answer := jsonb_build_object('conflict', true, 'current', answer);
  else
    if p_target is not null then
      if coalesce(p_target ->> 'kind' in ('event', 'race') and p_target ->> 'id' <> '', false) is false then
        raise exception 'invalid_recording_context';
      end if;
      perform private.assert_recording_target(p_target ->> 'kind', p_target ->> 'id');
    end if;
    insert into private.ride_links (session_id, revision, target_kind, target_id)
      values (p_session_id, p_expected_revision + 1, p_target ->> 'kind', p_target ->> 'id')
      on conflict (session_id) do update set
        revision = excluded.revision, target_kind = excluded.target_kind, target_id = excluded.target_id;
    answer := private.ride_link_snapshot(p_session_id);
  end if;
  insert into private.ride_link_commands (id, session_id, answer)
    values (p_command_id, p_session_id, answer);
  return answer;
end $$;

grant execute on function public.session_event_links_read, public.session_event_link_set to authenticated;
