-- Outings and trainings around the newcomer's home, and some far away: behind and ahead, for everybody,
-- for friends and for the invited. Days count from the coming Saturday, or from today without a week.

create temporary table outings on commit drop as
select *, ('5eed0012-0000-4000-8000-' || lpad(number::text, 12, '0'))::uuid as id from (values
  (1, 3, 'everyone', 0, 0, '10:00', 300, 'enduro', '{beginner,intermediate}'::text[],
    'Пески и сосны за Токсово', 'Токсово', 'Ленинградская область', 'Карьер за станцией', 60.1562, 30.5214,
    'Круг около 40 км: песчаный карьер, просеки, пара простых подъёмов. Ждём всех на развилках, обед на озере. Возьмите воду и запасную камеру.',
    'Под самого медленного', 'Песок, просеки, один брод по ступицу; сложное можно объехать.',
    'Парковка у шлагбаума справа от переезда, собираемся за полчаса.', '{2,5,8}', '{}'),
  (2, 7, 'everyone', null, 1, '18:30', 150, 'mx', '{intermediate,advanced}',
    'Вечерняя тренировка: старты и повороты', 'Красное Село', 'Санкт-Петербург', 'Трасса «Красный карьер»', 59.7351, 30.0862,
    'Полчаса стартов с решётки, потом повороты парами. Трасса политая, вход по предварительной записи у сторожа.',
    'Быстро', 'Утрамбованный песок, два стола и гребёнка.',
    'Паддок слева от ворот, у синего контейнера.', '{4,5}', '{}'),
  (3, 2, 'friends', 0, 1, '09:30', 420, 'enduro', '{intermediate,advanced}',
    'Болота и гати у Лемболово', 'Лемболово', 'Ленинградская область', 'Лес к западу от озера', 60.3702, 30.2903,
    'Для тех, кто не боится воды. Две группы: гати и объезд по холмам. Лебёдка и стропа у меня есть.',
    'Бодро', 'Гати, корни, глина. После дождя — по оси.',
    'Поворот у магазина, дальше 300 метров по грунтовке.', '{3,6}', '{}'),
  (4, 6, 'invite', 0, 1, '10:00', 360, 'enduro', '{intermediate,advanced}',
    'Камни и подъёмы под Выборгом', 'Выборг', 'Ленинградская область', 'Скалы за посёлком Гвардейское', 60.7018, 28.9167,
    'Покажу новый каменный подъём и спуск к заливу. Группа небольшая, поэтому зову адресно. Защита обязательна.',
    'Средний', 'Гранит, мох, узкие полки. Мокрые камни проходим пешком.',
    'Стоянка у старой лесопилки, после моста налево.', '{2}', '{1,3}'),
  (5, 1, 'everyone', 1, 0, '11:00', 240, 'enduro', '{beginner}',
    'Для новичков: спокойно и с чаем', 'Кавголово', 'Ленинградская область', 'Лыжные холмы', 60.1728, 30.5311,
    'Зову тех, кто только начинает или давно не ездил. Едем по широким тропам, учимся вставать на подножки, в конце чай из термоса.',
    'Спокойный', 'Широкие тропы, песчаные холмы, без бродов.',
    'Нижняя парковка у холмов, ищите оранжевый прицеп.', '{4,8,2}', '{}'),
  (6, 3, 'everyone', 1, 1, '09:00', 540, 'enduro', '{advanced}',
    'Карельский перешеек за день: 120 км', 'Сосново', 'Ленинградская область', 'От Сосново до Ладоги и обратно', 60.5531, 30.2474,
    'Длинный круг с заправкой на середине. Запас хода от 80 км, иначе берите канистру. Темп ровный, без гонок.',
    'Бодрый, без гонок', 'Просеки, каменистые подъёмы, три брода до колена.',
    'Заправка на въезде в посёлок, стартуем ровно в девять.', '{2,6}', '{}'),
  (7, 5, 'everyone', null, 3, '19:00', 120, 'enduro', '{beginner,intermediate}',
    'Настройка подвески в поле', 'Всеволожск', 'Ленинградская область', 'Поле у Румболовской горы', 60.0288, 30.6496,
    'Выставим просадку и щелчки под ваш вес, потом проверим на кочках. Инструмент и весы привезу.',
    'Спокойный', 'Ровное поле и короткая кочкарная прямая.',
    'Съезд сразу за автобусной остановкой.', '{1,4}', '{}'),
  (8, 7, 'everyone', 0, 1, '10:00', 240, 'mx', '{beginner}',
    'Кросс с нуля: первая трасса', 'Гатчина', 'Ленинградская область', 'Учебный круг у аэродрома', 59.5602, 30.0735,
    'Стойка, тормоза, низкие прыжки. Группа до восьми человек, два круга для привыкания и много остановок.',
    'Спокойный', 'Плоский грунтовый круг, два пологих стола.',
    'Ворота со стороны леса, звоните, если закрыто.', '{4,8}', '{}'),
  (9, 2, 'everyone', 2, 0, '10:00', 1740, 'enduro', '{intermediate,advanced}',
    'Два дня в Карелии с ночёвкой', 'Сортавала', 'Республика Карелия', 'Ладожские шхеры', 61.7031, 30.6915,
    'Суббота — скалы и озёра, ночёвка на турбазе, воскресенье — старые финские дороги. Место на базе бронируем вместе до среды.',
    'Средний', 'Гранит, щебень, лесные дороги. Один длинный подъём.',
    'Турбаза «Северная», дальний домик у воды.', '{3,6,5}', '{}'),
  (10, 8, 'friends', 1, 1, '12:00', 180, 'enduro', '{beginner}',
    'Прогулка вокруг озёр', 'Приозерск', 'Ленинградская область', 'Озёра к югу от города', 60.9862, 30.0987,
    'Без спешки: две просеки, пляж, фотографии. Подойдёт для туристических эндуро.',
    'Спокойный', 'Сухие просеки, местами песок.',
    'Площадка у лодочной станции.', '{3}', '{}'),
  (11, 6, 'everyone', 2, 1, '10:30', 300, 'enduro', '{intermediate}',
    'Тропы Коробицыно', 'Коробицыно', 'Ленинградская область', 'Склоны за горнолыжным курортом', 60.5081, 29.7489,
    'Склоны пустые до зимы. Подъёмы с разбега и без, спуски на технику. Кому тяжело — есть объезды.',
    'Средний', 'Травянистые склоны, корни, короткие крутые подъёмы.',
    'Верхняя парковка, с краю.', '{2}', '{}'),
  (12, 4, 'everyone', null, 2, '18:00', 120, 'mx', '{beginner}',
    'Ищу компанию на вечерний кросс', 'Гатчина', 'Ленинградская область', 'Учебный круг у аэродрома', 59.5602, 30.0735,
    'Езжу второй месяц, одному скучно. Покатаемся по кругу, снимем друг друга на видео.',
    'Спокойный', 'Плоский грунтовый круг.', 'У ворот в шесть.', '{8}', '{}'),
  (13, 3, 'invite', 1, 0, '08:30', 480, 'enduro', '{advanced}',
    'Разведка новой петли', 'Орехово', 'Ленинградская область', 'Лес между Орехово и Сосново', 60.4717, 30.2571,
    'Нужны двое-трое, кто умеет ездить по приборам и не расстроится из-за упавших деревьев. Пила с собой.',
    'Как получится', 'Неизвестность: бурелом, ручьи, старые дороги.',
    'Платформа Орехово, со стороны леса.', '{5}', '{1}'),
  (14, 5, 'everyone', 3, 0, '10:00', 300, 'enduro', '{beginner,intermediate}',
    'Лужские полигоны', 'Луга', 'Ленинградская область', 'Песчаные танковые дороги', 58.7389, 29.8462,
    'Сосновый бор и белый песок. Пыльно, берите очки на смену.',
    'Средний', 'Глубокий песок, длинные прямые.', 'Кафе на въезде, дальше колонной.', '{7}', '{}'),
  (15, 7, 'everyone', 1, 0, '12:00', 360, 'mx', '{intermediate,advanced}',
    'Клубная гонка «Красный песок»', 'Красное Село', 'Санкт-Петербург', 'Трасса «Красный карьер»', 59.7351, 30.0862,
    'Два заезда по 15 минут плюс круг, классы 125, 250 и «Хобби». Номера на бортах обязательны.',
    'Гонка', 'Песок, столы, гребёнка, длинная стартовая прямая.', 'Регистрация в паддоке с десяти.', '{5,1}', '{}'),
  (16, 2, 'everyone', 0, 0, '12:00', 180, 'enduro', '{beginner}',
    'Женский выезд: только девушки', 'Всеволожск', 'Ленинградская область', 'Бернгардовский лес', 60.0312, 30.6178,
    'Спокойный темп, никто не торопит. Поможем завести, поднять и посмеяться.',
    'Спокойный', 'Сухие тропинки и один пригорок.', 'Стоянка у лесопарка.', '{6}', '{}'),
  -- Called off
  (17, 8, 'everyone', 0, 1, '11:00', 240, 'enduro', '{beginner}',
    'Ладожский берег', 'Приозерск', 'Ленинградская область', 'Берег у устья Вуоксы', 61.0392, 30.1723,
    'Обещают ливень и ветер с озера, переносим на другие выходные.',
    'Спокойный', 'Песчаный берег и просека.', 'У маяка.', '{1,3}', '{}'),
  (18, 1, 'everyone', 2, 0, '10:00', 240, 'enduro', '{intermediate}',
    'Просеки под Рощино', 'Рощино', 'Ленинградская область', 'Лес у Рощинки', 60.2437, 29.6049,
    'Отменил: лесники закрыли въезд до конца месяца.', 'Средний', 'Просеки и мелкие ручьи.', 'Станция.', '{5}', '{}'),
  -- Behind
  (19, 3, 'everyone', -2, 0, '10:00', 300, 'enduro', '{intermediate}',
    'Лемболовская кругосветка', 'Лемболово', 'Ленинградская область', 'Вокруг озера', 60.3702, 30.2903,
    'Проехали 52 км, вытащили троих. Спасибо всем!', 'Средний', 'Корни, гати, песок.', 'Платформа.', '{1,2,5,6}', '{}'),
  (20, 1, 'everyone', -3, 1, '11:00', 240, 'enduro', '{beginner}',
    'Знакомство с карьером', 'Токсово', 'Ленинградская область', 'Карьер за станцией', 60.1562, 30.5214,
    'Привыкали к песку и ловили баланс.', 'Спокойный', 'Песок.', 'Шлагбаум.', '{1,4,8}', '{}'),
  (21, 7, 'everyone', -4, 0, '10:00', 180, 'mx', '{advanced}',
    'Прыжковая тренировка', 'Красное Село', 'Санкт-Петербург', 'Трасса «Красный карьер»', 59.7351, 30.0862,
    'Разбирали приземления, снимали видео.', 'Быстро', 'Столы и двойные.', 'Паддок.', '{5}', '{}'),
  (22, 6, 'friends', -5, 0, '09:00', 1800, 'enduro', '{advanced}',
    'Скалы и палатки', 'Выборг', 'Ленинградская область', 'Побережье залива', 60.7018, 28.9167,
    'Два дня по камням, ночевали в палатках.', 'Бодро', 'Гранит.', 'Лесопилка.', '{2,3}', '{}'),
  -- Elsewhere
  (23, 5, 'everyone', 1, 0, '10:00', 300, 'enduro', '{intermediate}',
    'Дмитровские овраги', 'Дмитров', 'Московская область', 'Овраги у Яхромы', 56.3012, 37.4846,
    'Буду в Москве на неделе, составьте компанию. Покажите, где тут ездят!',
    'Средний', 'Глина, овраги, крутые выезды.', 'Парковка у подъёмника.', '{}', '{}'),
  (24, 2, 'everyone', 2, 0, '09:00', 420, 'enduro', '{advanced}',
    'Хребты над Геленджиком', 'Геленджик', 'Краснодарский край', 'Маркотхский хребет', 44.6089, 38.1247,
    'Море с одной стороны, горы с другой. Подъём затяжной, следим за температурой.',
    'Бодро', 'Щебень, серпантины, сухие русла.', 'Смотровая площадка.', '{6}', '{}'),
  (25, 8, 'everyone', 1, 1, '10:00', 300, 'enduro', '{beginner,intermediate}',
    'Уральские каменные реки', 'Сысерть', 'Свердловская область', 'Тальков Камень', 56.4942, 60.7907,
    'Сосны, озеро и старые дороги золотопромышленников.', 'Средний', 'Камни, корни, грунтовка.', 'Въезд в парк.', '{}', '{}'),
  (26, 6, 'everyone', 3, 0, '10:00', 600, 'enduro', '{advanced}',
    'К подножию Авачинского вулкана', 'Елизово', 'Камчатский край', 'Сухая речка', 53.2017, 158.6823,
    'По руслу до базы, дальше по шлаку, сколько пустит снег. Обязательно спутниковая связь.',
    'Ровный', 'Русло, вулканический шлак, снежники.', 'Мост через Сухую речку.', '{}', '{}'),
  (27, 4, 'everyone', 2, 1, '11:00', 180, 'mx', '{beginner,intermediate}',
    'Тренировка в Коврове', 'Ковров', 'Владимирская область', 'Мотокроссовая трасса', 56.3297, 41.2853,
    'Приехал на неделю к родным, мотоцикл с собой. Ищу, с кем стоять на старте.',
    'Средний', 'Чернозём, перепады высот.', 'Паддок у судейской.', '{7}', '{}'),
  (28, 3, 'everyone', 4, 0, '10:00', 4200, 'enduro', '{advanced}',
    'Три дня по Алтаю', 'Горно-Алтайск', 'Республика Алтай', 'Семинский хребет', 51.9581, 85.9603,
    'Перевалы, броды, ночёвки в кемпингах. Машина сопровождения везёт вещи.',
    'Средний', 'Горные дороги, броды до полуметра.', 'Кемпинг у Катуни.', '{2,5}', '{}'),
  (29, 5, 'everyone', 2, 0, '12:00', 180, 'enduro', '{beginner}',
    'Балтийские дюны', 'Янтарный', 'Калининградская область', 'Старый янтарный карьер', 54.8706, 19.9397,
    'Карьер разрешён для въезда, на пляж не выезжаем.', 'Спокойный', 'Песок и щебень.', 'У смотровой.', '{}', '{}'),
  (30, 2, 'invite', 2, 0, '10:00', 300, 'enduro', '{intermediate,advanced}',
    'Ночной лес с фарами', 'Васкелово', 'Ленинградская область', 'Лес у Васкелово', 60.3804, 30.3625,
    'Стартуем в сумерках, фары и запасные батареи обязательны. Маршрут короткий, зато запомнится.',
    'Спокойный', 'Знакомые тропы, но в темноте.', 'Платформа, крайний вагон.', '{1,3}', '{1}')
) _ (number, author, audience, week, day, at, minutes, discipline, experiences, title, city, region, area,
  latitude, longitude, description, pace, terrain, details, going, invited);

create temporary table outing_riders on commit drop as
select o.id as event_id, p.id as profile_id, rider.*
from outings o
cross join lateral (
  select number, true as goes from unnest(o.going::integer[]) number
  union all
  select number, false from unnest(o.invited::integer[]) number where number <> all (o.going::integer[])
) rider
join public.profiles p on p.id = ('5eed0000-0000-4000-8000-' || lpad(rider.number::text, 12, '0'))::uuid;

insert into public.social_events (
    id, author_id, kind, audience, title, description, region, city, meeting_area, public_lat, public_lng,
    location_precision, starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain,
    organizer, created_at)
  select o.id, p.id, case number when 15 then 'race' else 'ride' end, audience, title, description, region, o.city, area,
    latitude, longitude, case when discipline = 'mx' then 'venue' else 'area' end,
    (first_day + day + at::time) at time zone zone, minutes, zone, discipline, experiences, pace, terrain,
    case number when 15 then 'Мотоклуб «Красный карьер»' end,
    least(now(), (first_day + day + at::time) at time zone zone) - number * interval '7 hours'
  from outings o
  join public.profiles p on p.id = ('5eed0000-0000-4000-8000-' || lpad(author::text, 12, '0'))::uuid
  cross join lateral (
    select case region when 'Калининградская область' then 'Europe/Kaliningrad'
      when 'Свердловская область' then 'Asia/Yekaterinburg' when 'Республика Алтай' then 'Asia/Krasnoyarsk'
      when 'Камчатский край' then 'Asia/Kamchatka' else 'Europe/Moscow' end as zone,
      (now() at time zone 'Europe/Moscow')::date as today) place
  cross join lateral (
    select case when week is null then today else today + (6 - extract(isodow from today)::integer + 7) % 7 + 7 * week end
      as first_day) _;

insert into public.social_event_meetings (event_id, meeting_details, latitude, longitude)
  select id, details, latitude + 0.0031, longitude - 0.0043 from outings join public.social_events using (id);

insert into public.social_participations (event_id, profile_id, status, public_going, joined_at)
  select event_id, profile_id, 'going', true, e.created_at + number * interval '1 hour'
  from outing_riders join public.social_events e on e.id = event_id where goes;

insert into public.social_event_invitations (event_id, profile_id, status)
  select event_id, profile_id, case when goes then 'accepted' else 'pending' end
  from outing_riders join public.social_events e on e.id = event_id where audience = 'invite';

insert into public.social_transport (event_id, profile_id, mode, bike_spaces, passenger_spaces, note)
  select event_id, profile_id, mode, bikes, seats, note
  from (values
    (2, 'offer', 1, 2, 'Прицеп на два мотоцикла, еду из Озерков в 8:00.'),
    (3, 'offer', 2, 1, 'Фургон, место для двоих. Стропы есть.'),
    (4, 'need', 0, 1, 'Нужно место в прицепе от Гатчины, бензин пополам.'),
    (8, 'need', 0, 0, 'Ищу, кто подвезёт мотоцикл из Приозерска.')
  ) _ (number, mode, bikes, seats, note)
  join outing_riders using (number) where goes;

insert into public.event_bookmarks (profile_id, event_id)
  select p.id, e.id from public.profiles p, public.social_events e
  where p.id = '5eed0000-0000-4000-8000-000000000001'
    and e.id in (select id from outings where number in (6, 9, 28));

insert into private.event_clubs (event_id, club_id)
  select e.id, club_id from public.social_events e join private.club_members on profile_id = author_id
  where e.id in (select id from outings where number in (1, 3, 5, 6, 9, 11));

-- What the newcomer hears of it
select private.notify(r.profile_id, 'invitation', e.author_id, jsonb_build_object('event_id', e.id), e.title,
    p.name || ' приглашает: ' || private.event_when(e))
  from outing_riders r
  join public.social_events e on e.id = r.event_id join public.profiles p on p.id = e.author_id
  where not r.goes;

update public.social_events set status = 'cancelled', revision = 2
  where id in (select id from outings where number in (17, 18));
select private.tell_event_company(e, 'cancelled', 'Отменено: ' || private.event_when(e))
  from public.social_events e where id in (select id from outings where number in (17, 18));

-- Outings ahead never run out: each one comes round again five weeks after its day.
create function private.renew_trial_outings() returns void
language sql security definer set search_path = '' as $$
  update public.social_events set
      starts_at = starts_at + interval '35 days' * ceil(extract(epoch from now() - starts_at) / 3024000),
      revision = revision + 1
    where id between '5eed0012-0000-4000-8000-000000000001' and '5eed0012-0000-4000-8000-000000000030'
      and closes_at < now() - interval '1 day'
      -- These are behind from the first day on.
      and id not between '5eed0012-0000-4000-8000-000000000019' and '5eed0012-0000-4000-8000-000000000022'
$$;
insert into private.upkeep_steps values ('renew_trial_outings');
