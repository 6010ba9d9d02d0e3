-- Whoever complained again in other words was told that the complaint is registered, and nobody ever read those words.

create or replace function public.chat_report(
  p_target_type text, p_target_id text, p_reason text, p_details text default ''
) returns text language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account();
  told constant text := btrim(coalesce(p_details, ''));
  content record;
  report bigint;
begin
  if char_length(p_target_id) > 200 then
    raise exception 'content_not_reportable';
  end if;
  -- Pressed twice, also at the same moment, it is still one complaint. Other words are one of their own, and so is a
  -- text that has changed since: added to the first, a moderator who is deciding on that one would never read them.
  perform from public.profiles where id = account for no key update;
  select * into content from private.reported_content(p_target_type, p_target_id);
  select id into report from private.reports
    where reporter_id = account and target_type = p_target_type and target_id = p_target_id
      and reason = p_reason and told in (details, '') and status = 'open'
      and snapshot = coalesce(content.content, snapshot);
  if found then
    return report::text;
  elsif (select count(*) from private.reports
    where reporter_id = account and created_at > now() - interval '1 day') >= 50
  then
    raise exception 'rate_limit';
  end if;
  insert into private.reports
    (reporter_id, author_id, target_type, target_id, reason, details, snapshot, evidence_missing)
  values (account, content.author_id, p_target_type, p_target_id, p_reason, told,
    coalesce(content.content, ''), content.content is null)
  returning id into report;
  return report::text;
end $$;
