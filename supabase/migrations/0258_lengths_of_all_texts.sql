-- Every text that riders send has a length. What is stored already isn't read again for that.

alter table public.place_favorites add check (char_length(place_id) <= 1000) not valid;
alter table private.clubs add check (char_length(avatar_path) <= 1000) not valid;
alter table private.listings add check (char_length(accepted) <= 32) not valid;
