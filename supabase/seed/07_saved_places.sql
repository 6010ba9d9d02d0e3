-- Tracks around home that the demo account means to ride.

insert into public.place_favorites (profile_id, place_id, created_at)
select '5eed0000-0000-4000-8000-000000000001', place_id, now() - days * interval '1 day'
from (values
  ('trial:track-1', 60), -- the one with drawings of its loops
  ('osm:way/526474749', 40), -- Игора Драйв
  ('osm:way/643536936', 12), -- ДОСААФ Мототрек
  ('osm:way/128625130', 3) -- Мотокроссовая трасса, Кировск
) _ (place_id, days);
