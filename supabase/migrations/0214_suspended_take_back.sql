-- A suspended rider reaches nobody new, but takes back whatever is out there: places of trips, requests, routes.

create or replace function private.assert_may_gather(p_account uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  state jsonb := private.community_state(p_account);
begin
  if not (state -> 'phone_verified')::boolean then
    raise exception 'phone_verification_required';
  elsif (state -> 'suspended')::boolean then
    raise exception 'forbidden_while_suspended';
  end if;
end $$;

-- Cancelling leaves the title alone.
create trigger check_may_reach_all after insert or update of title on public.social_events
  for each row execute function private.check_may_reach_all();

create table private.askings (
  asker text not null,
  asked text not null,
  created_at timestamptz not null default now()
);
alter table private.askings enable row level security;
create index on private.askings (asker, asked);
create index on private.askings (created_at);
comment on table private.askings is
  'Who has lately asked whom for something, by the asker''s phone: a new account with it begins with what the old one did.';
insert into private.askings (asker, asked, created_at)
  select private.phone_mark(u.phone), request, c.created_at from private.commands c join auth.users u on u.id = account_id
  where u.phone <> '' and c.created_at > now() - interval '1 day';

create function private.asker(p_account uuid) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce(private.phone_mark(nullif(phone, '')), id::text) from auth.users where id = p_account
$$;

create function private.asked_today(p_account uuid, p_what text) returns bigint
language sql stable security definer set search_path = '' as $$
  select count(*) from private.askings
  where asker = private.asker(p_account) and asked = md5('ask ' || p_what) and created_at > now() - interval '1 day'
$$;

create function private.count_today(p_account uuid, p_what text) returns bigint
language plpgsql security definer set search_path = '' as $$
begin
  -- Nobody's id stays here when the account is gone.
  insert into private.askings (asker, asked) values (private.asker(p_account), md5('ask ' || p_what));
  return private.asked_today(p_account, p_what);
end $$;
comment on function private.count_today is
  'How often this phone''s rider has asked for the same within a day, this time included.';

create or replace function private.count_asking(p_account uuid, p_whom text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if private.count_today(p_account, p_whom) > 5 then
    raise exception 'limit_exceeded';
  end if;
end $$;

create function private.forget_askings() returns void
language sql security definer set search_path = '' as $$
  delete from private.askings where created_at < now() - interval '1 day'
$$;
insert into private.upkeep_steps values ('forget_askings');

create or replace function private.request_friendship(p_account uuid, p_peer uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform private.assert_may_gather(p_account);
  if (select count(*) from public.friendships
    where requester_id = p_account and status = 'pending') >= 300
  then
    raise exception 'limit_exceeded';
  end if;
  insert into public.friendships (user_low, user_high, requester_id)
    values (least(p_account, p_peer), greatest(p_account, p_peer), p_account)
    on conflict do nothing;
  if found then
    perform private.count_asking(p_account, 'friend ' || p_peer);
    perform private.tell_of_friendship(p_peer, 'friend_request', p_account, 'Хочет дружить');
  end if;
end $$;

create function private.takes_back(p_action text, p_input jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(
    p_action in ('profile_hide', 'program_hide', 'trip_cancel', 'application_cancel', 'request_close')
    or p_action = 'trip_recruitment' and not (p_input ->> 'open')::boolean
    or p_action = 'leader_invite' and p_input ? 'decision'
    or p_input ->> 'decision' = 'decline', false)
$$;
comment on function private.takes_back is 'Of the actions of `guide_command`: whether others are asked for nothing by it.';

create or replace function public.guide_command(
  p_command uuid, p_action text, p_id uuid, p_input jsonb, p_expected_revision integer, p_expected_owner uuid
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if not private.is_new_command(
    account, p_command, jsonb_build_array(p_action, p_id, p_input, p_expected_revision))
  then
    return jsonb_build_object('id', p_id);
  end if;
  if not private.takes_back(p_action, p_input) then
    perform private.assert_may_guide(account);
  end if;
  if p_action like 'profile_%' and p_id is distinct from account then
    raise exception 'forbidden';
  end if;
  case p_action
    when 'profile_save_submit' then
      perform private.save_guide_profile(account, p_input, p_expected_revision);
    when 'profile_show' then
      perform private.show_guide_profile(account, false, p_expected_revision);
    when 'profile_hide' then
      perform private.show_guide_profile(account, true, p_expected_revision);
    when 'program_save' then
      perform private.save_program(account, p_id, p_input, p_expected_revision);
    when 'program_hide' then
      perform private.hide_program(account, p_id, p_expected_revision);
    when 'trip_save' then
      perform private.save_trip(account, p_id, p_input, p_expected_revision);
    when 'trip_recruitment' then
      perform private.set_recruitment(account, p_id, (p_input ->> 'open')::boolean, p_expected_revision);
    when 'trip_cancel' then
      perform private.cancel_trip(account, p_id, p_expected_revision);
    when 'leader_invite' then
      if p_input ? 'decision' then
        perform private.decide_leader(account, p_id, (p_input ->> 'peer')::uuid, 'revoke', p_expected_revision);
      else
        perform private.invite_leader(account, p_id, (p_input ->> 'peer')::uuid, p_expected_revision);
      end if;
    when 'leader_decide' then
      perform private.decide_leader(
        account, p_id, account, p_input ->> 'decision', p_expected_revision);
    when 'apply' then
      perform private.apply_for_trip(account, p_command, p_id, p_input, p_expected_revision);
    when 'application_decide' then
      perform private.decide_application(account, p_id, p_input ->> 'decision', p_expected_revision);
    when 'application_cancel' then
      perform private.cancel_application(account, p_id, p_expected_revision);
    when 'request_create' then
      perform private.create_request(account, p_id, p_input);
    when 'request_dates' then
      perform private.change_request_dates(account, p_id, p_input, p_expected_revision);
    when 'request_close' then
      perform private.close_request(account, p_id, p_expected_revision);
    when 'offer_save' then
      perform private.save_offer(account, p_id, p_input, p_expected_revision);
    when 'offer_accept' then
      perform private.accept_offer(account, p_command, p_id, p_expected_revision);
    else
      raise exception 'invalid_action';
  end case;
  return jsonb_build_object('id', p_id);
end $$;
