-- What riders see of each other beyond the profile.

create function public.rider_earned_badges(p_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.account();
  return coalesce((
    select jsonb_agg(jsonb_build_object(
      'id', b.id, 'name', b.name, 'description', b.description, 'icon', s.icon, 'iconUrl', null,
      'earned', true, 'earnedAt', date_trunc('second', e.earned_at))
      order by e.earned_at desc, s.sort_order, b.tier_order desc)
    from private.earned_badges e
    join private.badges b on b.id = e.badge_id
    join private.badge_series s on s.id = b.series_id
    where e.profile_id = p_id
  ), '[]');
end $$;
comment on function public.rider_earned_badges is 'The badges on a rider''s page, the newest first.';
grant execute on function public.rider_earned_badges to authenticated;
