-- The demo account rides within a day's trip of Saint Petersburg.

update public.social_preferences
  set ride_latitude = 59.9386, ride_longitude = 30.3141, ride_radius_km = 150
  where profile_id = '5eed0000-0000-4000-8000-000000000001' and ride_latitude is null;
