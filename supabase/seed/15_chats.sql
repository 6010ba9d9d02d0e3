-- The demo rider's chats: an old friend with a long history, a friend who has just written, a stranger
-- who asks, the company of an outing, and a club. `riders` have the numbers of the other seed files.

create temporary table talks (
  position integer generated always as identity, chat text, days integer, at time, rider integer, body text
) on commit drop;

insert into talks (chat, days, at, rider, body) values
  ('marina', 61, '18:02', 2, 'Привет! Это ты сегодня на оранжевом выдернул меня из болота у Токсово?'),
  ('marina', 61, '18:09', 1, 'Привет! Я. Правда, мотоцикл выдернул, а ты вышла сама'),
  ('marina', 61, '18:10', 2, 'Вышла без левого сапога, прошу заметить'),
  ('marina', 61, '18:11', 1, 'Сапог у меня в багажнике 🙂'),
  ('marina', 61, '18:12', 2, 'Нашёлся! Я уже мысленно купила новые'),
  ('marina', 61, '18:15', 1, 'Верну в субботу. Поедешь?'),
  ('marina', 61, '18:16', 2, 'Теперь уж придётся'),
  ('marina', 58, '20:30', 1, 'В субботу к десяти у переезда, нормально?'),
  ('marina', 58, '20:41', 2, 'Давай в половину. Мне ещё цепь натянуть'),
  ('marina', 58, '20:42', 1, 'Хорошо. Бензина на сколько у тебя?'),
  ('marina', 58, '20:44', 2, 'Километров на семьдесят, если не буксовать'),
  ('marina', 58, '20:45', 1, 'То есть на сорок'),
  ('marina', 58, '20:45', 2, 'Обидно, но честно'),
  ('marina', 56, '15:20', 2, 'Доехала, отмыла. Под глиной оказался синий мотоцикл'),
  ('marina', 56, '15:31', 1, 'А под синим?'),
  ('marina', 56, '15:32', 2, 'Там уже я отмываю себя'),
  ('marina', 56, '15:40', 1, 'Тридцать восемь километров, три брода, ноль потерянных сапог'),
  ('marina', 56, '15:41', 2, 'Личный рекорд'),
  ('marina', 49, '21:05', 2, 'Слушай, а какое масло ты в вилку льёшь?'),
  ('marina', 49, '21:12', 1, 'Пятёрку. Дима Осипов советует для моего веса'),
  ('marina', 49, '21:13', 2, 'А для моего?'),
  ('marina', 49, '21:14', 1, 'Спроси у Димы, я на такое не отвечаю'),
  ('marina', 49, '21:14', 2, 'Мудро'),
  ('marina', 44, '19:47', 1, 'Нашёл новую просеку за Кавголово. Сухая, песок и сосны'),
  ('marina', 44, '19:50', 2, 'Завалы есть?'),
  ('marina', 44, '19:51', 1, 'Два. Один перелезли, второй объехали справа'),
  ('marina', 44, '19:52', 2, 'Возьму пилу'),
  ('marina', 44, '19:53', 1, 'Возьми ещё бутерброды, как в прошлый раз'),
  ('marina', 44, '19:54', 2, 'Вот зачем меня зовут'),
  ('marina', 42, '17:28', 2, 'Просека отличная! И второй завал теперь просто поворот'),
  ('marina', 42, '17:33', 1, 'Ты пилишь быстрее, чем я завожусь'),
  ('marina', 42, '17:34', 2, 'Кнопку нажми, у тебя стартер'),
  ('marina', 42, '17:35', 1, 'Стартер тоже грустит'),
  ('marina', 42, '17:36', 2, 'Аккумулятор проверь. У меня так же начиналось'),
  ('marina', 41, '12:15', 1, 'Ты права, 11,9 вольта. Заказал новый'),
  ('marina', 41, '12:20', 2, 'Литиевый?'),
  ('marina', 41, '12:21', 1, 'Да, минус два килограмма'),
  ('marina', 41, '12:22', 2, 'Теперь догонишь меня. Может быть'),
  ('marina', 35, '22:10', 2, 'Завтра дождь с обеда. Едем раньше?'),
  ('marina', 35, '22:14', 1, 'В семь у шлагбаума'),
  ('marina', 35, '22:15', 2, 'В семь я ещё не человек. В восемь'),
  ('marina', 35, '22:16', 1, 'В восемь и кофе с меня'),
  ('marina', 35, '22:16', 2, 'Договорились'),
  ('marina', 34, '08:11', 2, 'Стою у шлагбаума. Кофе не вижу'),
  ('marina', 34, '08:12', 1, 'Кофе за поворотом, едет на 300 EXC'),
  ('marina', 34, '13:40', 1, 'Успели! Ливень начался, когда я закрывал гараж'),
  ('marina', 34, '13:52', 2, 'А я его поймала на последних трёх километрах. Зато мыть не надо'),
  ('marina', 27, '19:20', 1, 'Как колено?'),
  ('marina', 27, '19:34', 2, 'Синее, но гнётся. Наколенники спасли'),
  ('marina', 27, '19:35', 1, 'Тот корень я обвёл на карте'),
  ('marina', 27, '19:36', 2, 'Назови его моим именем'),
  ('marina', 27, '19:37', 1, 'Корень Ковалёвой. Звучит'),
  ('marina', 20, '20:02', 2, 'Я снова в строю! Только давай без камней'),
  ('marina', 20, '20:06', 1, 'Карьер и озеро. Ни одного камня, обещаю'),
  ('marina', 20, '20:07', 2, 'Беру купальник'),
  ('marina', 18, '18:45', 2, 'Один камень был'),
  ('marina', 18, '18:47', 1, 'Он лежал на дне озера, это не считается'),
  ('marina', 18, '18:48', 2, 'Нога считает иначе 😄'),
  ('marina', 13, '21:30', 1, 'Саша Ветров спрашивает, можно ли ему с нами. Первый сезон'),
  ('marina', 13, '21:33', 2, 'Конечно. Все когда-то ехали первый раз'),
  ('marina', 13, '21:34', 1, 'Тогда круг попроще и побольше остановок'),
  ('marina', 13, '21:35', 2, 'И чай. Новичков держат на чае'),
  ('marina', 11, '16:50', 1, 'Саша в восторге. Спрашивает, когда снова'),
  ('marina', 11, '16:58', 2, 'Он упал девять раз и каждый раз смеялся. Наш человек'),
  ('marina', 11, '16:59', 1, 'Десять. Один за шлагбаумом, ты уже уехала'),
  ('marina', 8, '19:15', 2, 'Слышала, у Лемболово гати подсохли?'),
  ('marina', 8, '19:22', 1, 'Игорь вчера проезжал, говорит, вода по ступицу'),
  ('marina', 8, '19:23', 2, 'У Игоря всё по ступицу'),
  ('marina', 8, '19:24', 1, 'А потом оказывается по сиденье'),
  ('marina', 8, '19:25', 2, 'Беру забродники'),
  ('marina', 6, '17:05', 2, 'По сиденье'),
  ('marina', 6, '17:06', 1, 'Я предупреждал'),
  ('marina', 6, '17:08', 2, 'Воздушный фильтр сохнет на батарее, кот охраняет'),
  ('marina', 6, '17:09', 1, 'Кот надёжный?'),
  ('marina', 6, '17:10', 2, 'Уже спит на нём'),
  ('marina', 4, '20:40', 1, 'На выходных делаю выезд для новичков. Поможешь замыкать?'),
  ('marina', 4, '20:48', 2, 'Помогу. Трос, аптечка и чай с меня'),
  ('marina', 4, '20:49', 1, 'Ты лучшая'),
  ('marina', 4, '20:50', 2, 'Я знаю, где ты живёшь и сколько у тебя печенья'),
  ('marina', 3, '19:30', 1, 'Печенье купил. Два вида'),
  ('marina', 3, '19:41', 2, 'Вот это подготовка'),
  ('marina', 2, '21:02', 2, 'Проехала маршрут. Всё сухо, одна лужа, и ту можно обойти'),
  ('marina', 2, '21:10', 1, 'Спасибо! Точку сбора скину в чат выезда'),
  ('marina', 2, '21:11', 2, 'И напиши про воду с собой, в прошлый раз забыли двое'),
  ('marina', 2, '21:12', 1, 'Записал'),
  ('marina', 1, '19:03', 2, 'Проверь давление, на песке 0,9 хватит'),
  ('marina', 1, '19:20', 1, 'Сделал. До встречи!'),

  ('igor', 9, '20:15', 3, 'Алексей, привет! Ты говорил, что продаёшь старую резину?'),
  ('igor', 9, '20:31', 1, 'Привет! Да, Golden Tyre, остаток миллиметров восемь. Забирай так'),
  ('igor', 9, '20:33', 3, 'Ого, спасибо! С меня трек по Лемболово'),
  ('igor', 8, '12:10', 3, 'Держи: первая половина по гатям, дальше холмы. Воды по ступицу, честно'),
  ('igor', 8, '12:40', 1, 'Марина уже не верит 🙂'),
  ('igor', 1, '20:51', 3, 'Завтра еду смотреть мост через Волчью. Если он жив, маршрут короче на десять километров'),
  ('igor', 1, '20:52', 3, 'Нужен второй, одному через реку скучно. Ты как?'),

  ('stranger', 1, '18:37', 105, 'Алексей, добрый вечер! Видел ваш выезд для новичков. Я из Кировска, CRF300L, могу взять горелку и гречку на всех. Возьмёте?'),

  ('outing', 3, '20:05', 1, 'Всем привет! Собираемся на нижней парковке, ищите оранжевый прицеп'),
  ('outing', 3, '20:12', 4, 'Ура! А шлем с очками или можно просто с визором?'),
  ('outing', 3, '20:15', 2, 'Лучше с очками: песок найдёт любую щель'),
  ('outing', 3, '20:18', 8, 'Я на DR-Z, она тяжёлая. Не буду всех задерживать?'),
  ('outing', 3, '20:21', 1, 'Темп по самому спокойному. Ждём на каждой развилке'),
  ('outing', 2, '21:14', 1, 'Возьмите по литру воды и что-нибудь сладкое. Чай будет'),
  ('outing', 2, '21:20', 8, 'Беру пряники'),
  ('outing', 2, '21:22', 4, 'А я фотоаппарат! Будет видно, кто как падает'),
  ('outing', 1, '19:45', 2, 'Маршрут сухой, проверила. Одна лужа, и та воспитанная'),
  ('outing', 1, '19:58', 4, 'Уже не могу уснуть'),

  ('club', 12, '19:10', 7, 'Кто-нибудь пробовал новую смесь 1:50 на Motorex?'),
  ('club', 12, '19:24', 5, 'Езжу второй месяц. Свеча цвета какао, дыма меньше'),
  ('club', 12, '19:26', 1, 'А запах?'),
  ('club', 12, '19:27', 5, 'Правильный'),
  ('club', 5, '20:40', 3, 'В субботу карьер в девять, после обеда лес. Кто со мной?'),
  ('club', 5, '20:44', 1, 'Я на обе части'),
  ('club', 5, '20:52', 6, 'Только лес, утром работаю'),
  ('club', 5, '21:03', 2, 'Карьер. Песок сам себя не перелопатит'),
  ('club', 1, '17:20', 5, 'Привёз из мастерской стенд для карбюраторов. В четверг могу помочь с настройкой'),
  ('club', 1, '17:31', 6, 'Запишите меня первой! Мой на низах захлёбывается'),
  ('club', 1, '17:33', 5, 'Записал. Жиклёры захвати, какие есть');

create function pg_temp.rider(number integer) returns uuid language sql immutable as $$
  select ('5eed0000-0000-4000-8000-' || lpad(number::text, 12, '0'))::uuid
$$;

create temporary table talk_places on commit drop as
select chat, kind, id::uuid as id, peer, unread from (values
  ('marina', 'direct', '5eed0015-0000-4000-8000-000000000001', 2, 0),
  ('igor', 'direct', '5eed0015-0000-4000-8000-000000000002', 3, 2),
  ('stranger', 'direct', '5eed0015-0000-4000-8000-000000000003', 105, 1),
  ('outing', 'event', '5eed0012-0000-4000-8000-000000000005', null, 2),
  ('club', 'team', '5eed0011-0000-4000-8000-000000000001', null, 3)
) _ (chat, kind, id, peer, unread);

insert into private.community_members (profile_id, terms_version, terms_accepted_at)
  select id, '2026-09-06', now() - interval '70 days' from public.profiles
  where id in (select pg_temp.rider(rider) from talks)
  on conflict (profile_id) do update
    set terms_version = excluded.terms_version, terms_accepted_at = excluded.terms_accepted_at;

insert into public.dm_conversations (id, user_low, user_high, requester_id, status)
  select id, least(pg_temp.rider(1), pg_temp.rider(peer)), greatest(pg_temp.rider(1), pg_temp.rider(peer)),
    pg_temp.rider(peer), case chat when 'stranger' then 'pending' else 'accepted' end
  from talk_places where peer in (select right(id::text, 12)::integer from public.profiles where id::text like '5eed0000-%');

-- Whoever talks in the club has belonged to it for a while.
insert into private.club_members as m (club_id, profile_id, joined_at)
  select distinct p.id, r.id, now() - interval '3 months'
  from talks t join talk_places p using (chat) join public.profiles r on r.id = pg_temp.rider(t.rider)
  where p.kind = 'team'
  on conflict (club_id, profile_id) do update set joined_at = least(m.joined_at, excluded.joined_at);

insert into private.messages (kind, chat_id, id, seq, profile_id, body, content, created_at)
  select p.kind, p.id, gen_random_uuid(), row_number() over (partition by chat order by position), r.id, t.body,
    '{"v": 2, "kind": "text"}',
    ((now() at time zone 'Europe/Moscow')::date - days + at) at time zone 'Europe/Moscow'
  from talks t join talk_places p using (chat) join public.profiles r on r.id = pg_temp.rider(t.rider)
  order by position;

update private.messages set reactions = jsonb_build_array(
    jsonb_build_object('emoji', '😂', 'userIds', jsonb_build_array(pg_temp.rider(1))))
  where body in ('Уже спит на нём', 'А я фотоаппарат! Будет видно, кто как падает', 'По сиденье');

update public.dm_conversations c
  set updated_at = (select max(created_at) from public.dm_messages where conversation_id = c.id);

select private.save_chat_settings(p.kind, p.id, r.id,
    (select max(seq) from private.messages m where m.kind = p.kind and m.chat_id = p.id)
      - case when r.id = pg_temp.rider(1) then p.unread else 0 end, null)
  from talk_places p join public.profiles r on r.id in (pg_temp.rider(1), pg_temp.rider(p.peer));
