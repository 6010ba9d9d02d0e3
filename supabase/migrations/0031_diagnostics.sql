-- Reports that riders agreed to send: how recording went on their phones, without places or texts.

create table private.diagnostic_reports (
  id bigint generated always as identity primary key,
  profile_id uuid not null references public.profiles on delete cascade,
  report jsonb not null,
  created_at timestamptz not null default now()
);
alter table private.diagnostic_reports enable row level security;
create index on private.diagnostic_reports (profile_id, created_at);
create index on private.diagnostic_reports (created_at);
comment on table private.diagnostic_reports is 'Kept for 30 days, which the app promises.';

create function public.diagnostic_report_submit(p_expected_owner uuid, p_report jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if p_report ->> 'format' is distinct from 'velq-diagnostics-v1' or length(p_report::text) > 2000000 then
    raise exception 'invalid_report';
  elsif (select count(*) from private.diagnostic_reports
    where profile_id = account and created_at > now() - interval '1 day') >= 10
  then
    raise exception 'rate_limit';
  end if;
  insert into private.diagnostic_reports (profile_id, report) values (account, p_report);
  return jsonb_build_object('accepted', true);
end $$;
grant execute on function public.diagnostic_report_submit to authenticated;

-- Upkeep ----------------------------------------------------------------------------------------

create function public.run_upkeep() returns jsonb
language plpgsql security definer set search_path = '' as $$
begin
  delete from private.diagnostic_reports where created_at < now() - interval '30 days';
  delete from private.phone_checks where expires_at < now() - interval '1 day';
  delete from private.account_deletions where requested_at < now() - interval '7 days';
  return coalesce((select jsonb_agg(to_jsonb(f)) from private.abandoned_folders f), '[]');
end $$;
comment on function public.run_upkeep is
  'Removes what is past its time; answers the folders whose files the caller must remove.';

create function public.forget_abandoned_folder(p_bucket text, p_folder text) returns void
language sql security definer set search_path = '' as $$
  delete from private.abandoned_folders where bucket_id = p_bucket and folder = p_folder
$$;
grant execute on function public.run_upkeep, public.forget_abandoned_folder to service_role;
