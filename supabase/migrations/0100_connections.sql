-- Who is friends with whom, and who wants nothing to do with whom.

create table public.friendships (
  user_low uuid not null references public.profiles on delete cascade,
  user_high uuid not null references public.profiles on delete cascade,
  requester_id uuid not null,
  status text not null default 'pending' check (status in ('pending', 'accepted')),
  created_at timestamptz not null default clock_timestamp(),
  primary key (user_low, user_high),
  constraint friendships_pair_check check (
    user_low < user_high and requester_id in (user_low, user_high))
);
alter table public.friendships enable row level security;
create index on public.friendships (user_high);
create index friendships_open_requests on public.friendships (requester_id) where status = 'pending';
comment on table public.friendships is
  'One row for each pair, the lower id first; a request until it is accepted. Written by rider_connection only.';

grant select on public.friendships to authenticated;
create policy "Riders see their own friendships" on public.friendships
  for select to authenticated using ((select auth.uid()) in (user_low, user_high));

create table public.rider_blocks (
  blocker_id uuid not null references public.profiles on delete cascade,
  blocked_id uuid not null references public.profiles on delete cascade,
  created_at timestamptz not null default clock_timestamp(),
  primary key (blocker_id, blocked_id),
  constraint rider_blocks_pair_check check (blocker_id <> blocked_id)
);
alter table public.rider_blocks enable row level security;
create index on public.rider_blocks (blocked_id);
comment on table public.rider_blocks is
  'An area that has to tidy up after a block adds a trigger "after insert" here.';

grant select on public.rider_blocks to authenticated;
create policy "Riders see whom they block" on public.rider_blocks
  for select to authenticated using (blocker_id = (select auth.uid()));

create table private.rider_follows (
  follower_id uuid not null references public.profiles on delete cascade,
  followed_id uuid not null references public.profiles on delete cascade,
  primary key (follower_id, followed_id)
);
alter table private.rider_follows enable row level security;
create index on private.rider_follows (followed_id);

-- What other areas ask ----------------------------------------------------------------------------

create function private.are_friends(a uuid, b uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.friendships
    where user_low = least(a, b) and user_high = greatest(a, b) and status = 'accepted')
$$;

create function private.is_blocked(a uuid, b uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from public.rider_blocks where blocker_id = a and blocked_id = b)
    or exists (select from public.rider_blocks where blocker_id = b and blocked_id = a)
$$;
comment on function private.is_blocked is 'Whether one of the two blocks the other, whichever it is.';

-- Policies ask them too, and these run as the rider.
grant execute on function private.are_friends, private.is_blocked to authenticated;

create function public.rider_names(p_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.account();
  if cardinality(p_ids) > 100 then
    raise exception 'limit_exceeded';
  end if;
  return coalesce((
    select jsonb_agg(jsonb_build_object(
      'id', id, 'name', name, 'avatar_url', avatar_url, 'city', city, 'start_number', start_number))
    from public.profiles where id = any (p_ids)
  ), '[]');
end $$;
comment on function public.rider_names is
  'What a list shows of riders whose ids the caller has. The table itself opens to its owner only: '
  'rights to single columns hold for all rows, so that it would tell too much, or too little.';
grant execute on function public.rider_names to authenticated;

-- The one way to change a connection --------------------------------------------------------------

insert into private.notification_kinds (kind, push_type, target_fields) values
  ('friend_request', 'friend_request', '{peer_id}'),
  ('friend_accepted', 'friend_accepted', '{peer_id}');

create function private.connection_state(p_account uuid, p_peer uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'friendship', coalesce(f.status, 'none'),
    'requester_id', f.requester_id,
    'following', exists (
      select from private.rider_follows where follower_id = p_account and followed_id = p_peer),
    'blocked', private.is_blocked(p_account, p_peer),
    'blocked_by_me', exists (
      select from public.rider_blocks where blocker_id = p_account and blocked_id = p_peer))
  from (select) as one_row
  left join public.friendships f
    on f.user_low = least(p_account, p_peer) and f.user_high = greatest(p_account, p_peer)
$$;

create function private.tell_of_friendship(p_recipient uuid, p_kind text, p_actor uuid, p_body text)
returns void language sql security definer set search_path = '' as $$
  select private.notify(
    p_recipient, p_kind, p_actor, jsonb_build_object('peer_id', p_actor), name, p_body)
  from public.profiles where id = p_actor
$$;

create function private.request_friendship(p_account uuid, p_peer uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if (select count(*) from public.friendships
    where requester_id = p_account and status = 'pending') >= 300
  then
    raise exception 'limit_exceeded';
  end if;
  insert into public.friendships (user_low, user_high, requester_id)
    values (least(p_account, p_peer), greatest(p_account, p_peer), p_account)
    on conflict do nothing;
  if found then
    perform private.tell_of_friendship(p_peer, 'friend_request', p_account, 'Хочет дружить');
  end if;
end $$;

create function private.accept_friendship(p_account uuid, p_peer uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update public.friendships set status = 'accepted'
    where user_low = least(p_account, p_peer) and user_high = greatest(p_account, p_peer)
      and requester_id = p_peer and status = 'pending';
  if not found then
    return false;
  end if;
  update public.social_notifications set read_at = now()
    where recipient_id = p_account and actor_id = p_peer and kind = 'friend_request' and read_at is null;
  perform private.tell_of_friendship(
    p_peer, 'friend_accepted', p_account, 'Заявка принята, теперь вы друзья');
  return true;
end $$;
comment on function private.accept_friendship is 'Whether there was a request of the peer to accept.';

create function private.end_friendship(p_account uuid, p_peer uuid) returns void
language sql security definer set search_path = '' as $$
  delete from public.friendships
    where user_low = least(p_account, p_peer) and user_high = greatest(p_account, p_peer);
  -- An inbox that still asks for an answer would lead to nothing.
  delete from public.social_notifications
    where kind in ('friend_request', 'friend_accepted')
      and (recipient_id, actor_id) in ((p_account, p_peer), (p_peer, p_account));
$$;

create function private.block_rider(p_account uuid, p_peer uuid) returns void
language sql security definer set search_path = '' as $$
  insert into public.rider_blocks (blocker_id, blocked_id) values (p_account, p_peer)
    on conflict do nothing;
  select private.end_friendship(p_account, p_peer);
  delete from private.rider_follows
    where (follower_id, followed_id) in ((p_account, p_peer), (p_peer, p_account));
  delete from public.social_notifications where recipient_id = p_account and actor_id = p_peer;
$$;

create function public.rider_connection(p_peer uuid, p_action text, p_expected_owner uuid)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  account uuid := private.account(p_expected_owner);
begin
  if p_peer is null or p_peer = account or not exists (select from public.profiles where id = p_peer) then
    raise exception 'invalid_peer';
  end if;
  if p_action <> 'status' then
    -- Both riders may press at the same moment: the second finds what the first has done.
    perform pg_advisory_xact_lock(
      hashtextextended(concat('connection ', least(account, p_peer), greatest(account, p_peer)), 0));
  end if;
  if p_action in ('request', 'accept', 'follow') and private.is_blocked(account, p_peer) then
    raise exception 'blocked';
  end if;

  case p_action
    when 'status' then null;
    when 'request' then
      -- Whoever asks a rider that has asked already means yes.
      if not private.accept_friendship(account, p_peer) then
        perform private.request_friendship(account, p_peer);
      end if;
    when 'accept' then perform private.accept_friendship(account, p_peer);
    when 'remove' then perform private.end_friendship(account, p_peer);
    when 'block' then perform private.block_rider(account, p_peer);
    when 'unblock' then
      delete from public.rider_blocks where blocker_id = account and blocked_id = p_peer;
    when 'follow' then
      insert into private.rider_follows values (account, p_peer) on conflict do nothing;
    when 'unfollow' then
      delete from private.rider_follows where follower_id = account and followed_id = p_peer;
    else raise exception 'invalid_action';
  end case;
  return private.connection_state(account, p_peer);
end $$;
comment on function public.rider_connection is
  'Carries out an action and answers how the two stand now. Repeated, it changes nothing more.';
grant execute on function public.rider_connection to authenticated;
