-- The demo rider's chat with support, longer than one page and with an unread answer; and a complaint,
-- which the demo rider may decide.

insert into private.support_messages (profile_id, direction, body, created_at, read_at)
select '5eed0000-0000-4000-8000-000000000001', case who when 'я' then 'incoming' else 'outgoing' end, body,
  written_at, case when who = 'VELQ' and days > 1 then written_at + interval '20 minutes' end
from (values
  (41, '19:02', 'я', 'Привет! Поставил приложение, а как записать заезд с выключенным экраном?'),
  (41, '19:20', 'VELQ', 'Алексей, здравствуйте! Нажмите «Запись» и спокойно гасите экран: запись идёт дальше, в шторке видно уведомление.'),
  (41, '19:21', 'VELQ', 'Если телефон экономит заряд, разрешите VELQ работать в фоне. Приложение само подскажет, где это включить.'),
  (41, '19:34', 'я', 'Нашёл, включил. В субботу проверю'),
  (41, '19:36', 'VELQ', 'Хорошей субботы! Напишите, как прошло.'),
  (37, '20:11', 'я', 'Проверил: 62 км по Кавголово, трек целый, даже в овраге не потерялся'),
  (37, '20:12', 'я', 'Только подъёмов насчитало меньше, чем у друга в часах'),
  (37, '21:05', 'VELQ', 'Спасибо, что вернулись с ответом! Часы часто складывают и мелкую дрожь высоты. Мы считаем подъём от нескольких метров, поэтому цифра меньше, но ближе к правде.'),
  (37, '21:09', 'я', 'Понял, пусть друг завидует честным цифрам'),
  (37, '21:10', 'VELQ', 'Так ему и передайте 🙂'),
  (30, '08:47', 'я', 'Доброе утро. Можно ли перенести в гараж старые записи об обслуживании? У меня тетрадка за три года'),
  (30, '09:30', 'VELQ', 'Доброе утро! Да: в карточке мотоцикла добавьте работу и поставьте прошедшую дату и моточасы. Напоминания посчитаются от последней записи.'),
  (30, '09:31', 'VELQ', 'Всю тетрадь переносить не обязательно, хватит последней замены по каждому узлу.'),
  (30, '09:52', 'я', 'О, это быстро. Масло, фильтр, поршень, колодки — четыре строчки'),
  (30, '10:04', 'VELQ', 'Именно так. И пробег до капремонта появится сам.'),
  (23, '22:15', 'я', 'Есть идея: показывать на карте, где после дождя стоит вода'),
  (23, '22:16', 'я', 'У нас под Лемболово половина гатей уходит на неделю'),
  (22, '11:40', 'VELQ', 'Хорошая мысль! Записали. Пока можно отметить это в чате выезда, его видят все, кто едет.'),
  (22, '11:58', 'я', 'Так и сделаю, спасибо'),
  (15, '18:20', 'я', 'Не получается загрузить фото в профиль, крутится и всё'),
  (15, '18:41', 'VELQ', 'Посмотрим. Вы сейчас в лесу или дома на вайфае?'),
  (15, '18:43', 'я', 'На даче, одна палка связи'),
  (15, '18:50', 'VELQ', 'Похоже, дело в связи. Попробуйте ещё раз ближе к дороге: фото мы уменьшаем, оно весит меньше мегабайта.'),
  (14, '12:05', 'я', 'Доехал до города, загрузилось с первого раза'),
  (14, '12:09', 'VELQ', 'Отлично! Красивый кадр, кстати.'),
  (8, '17:30', 'я', 'Как пригласить друга, если он ещё не зарегистрирован?'),
  (8, '17:44', 'VELQ', 'Откройте «Райдеры» → «Друзья» → «Контакты» и отправьте ему ссылку. После регистрации он появится у вас в списке.'),
  (8, '17:47', 'я', 'Отправил двоим, один уже поставил'),
  (8, '17:49', 'VELQ', 'Тогда до встречи на выездах!'),
  (3, '21:12', 'я', 'Трасса «Красный карьер» на карте стоит метров на триста южнее, чем ворота на самом деле'),
  (3, '21:14', 'я', 'Могу в выходные записать точку у самых ворот'),
  (2, '10:20', 'VELQ', 'Было бы здорово! Пришлите сюда координаты или снимок экрана с точкой.'),
  (2, '19:45', 'я', 'Вот: 59.7368, 30.0871. Ворота зелёные, слева будка сторожа'),
  (1, '11:15', 'VELQ', 'Спасибо, Алексей! Передвинули метку. С ближайшим обновлением карты её увидят все.')
) as lines (days, clock, who, body)
cross join lateral (
  select date_trunc('day', now()) - days * interval '1 day' + clock::time - interval '3 hours' as written_at
) _;

insert into private.community_members (profile_id, is_moderator)
  values ('5eed0000-0000-4000-8000-000000000001', true)
  on conflict (profile_id) do update set is_moderator = true;

-- In a club that the demo rider doesn't belong to, so that the complaint is all they see of it.
with club as (
  select c.id, (
    select max(created_at) from public.club_messages m where m.club_id = c.id) as latest, array(
    select profile_id from private.club_members m where m.club_id = c.id order by joined_at desc limit 2) as riders
  from private.clubs c
  where private.club_role(c.id, '5eed0000-0000-4000-8000-000000000001') is null
  order by c.name limit 1
), message as (
  insert into private.messages (kind, chat_id, id, seq, profile_id, body, content, reactions, created_at)
  select 'team', id, '5eed0016-0000-4000-8000-000000000001', coalesce((
      select max(seq) from public.club_messages m where m.club_id = club.id), 0) + 1, riders[1],
    'Распродажа экипировки со склада! Шлемы по 990 ₽, только сегодня. Предоплата на карту, пишите в личку.',
    '{"v": 2, "kind": "text"}', '[]', greatest(latest, now() - interval '5 hours')
  from club
  returning id, profile_id, body
)
insert into private.reports
  (reporter_id, author_id, target_type, target_id, reason, details, snapshot, evidence_missing, created_at)
select club.riders[2], message.profile_id, 'club_message', message.id, 'spam',
  'Третье такое объявление за неделю, и всегда просит предоплату.', message.body, false, now() - interval '4 hours'
from club, message;
