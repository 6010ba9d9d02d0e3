-- The demo rider has been here before. Of all that the seed's riders have just sent, a handful still waits.

update public.social_notifications n
  set created_at = now() - place * interval '97 minutes',
    read_at = case when not waits then now() - interval '40 minutes' end
  from (
    select id, waits, row_number() over (order by waits desc, created_at desc) as place
    from (
      select id, created_at, kind in ('friend_request', 'invitation', 'club_invite', 'guide')
        and created_at = max(created_at) over (partition by kind) as waits
      from public.social_notifications
      where recipient_id = '5eed0000-0000-4000-8000-000000000001'
        and created_at > now() - interval '10 minutes'
    ) _
  ) planted
  where n.id = planted.id;
