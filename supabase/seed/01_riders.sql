-- Riders around Saint Petersburg, so that a newcomer doesn't ride alone. The first is the demo
-- account. Only for local backends: nobody can call from these numbers.

create temporary table newcomers on commit drop as
select *, ('5eed0000-0000-4000-8000-' || lpad(number::text, 12, '0'))::uuid as id from (values
  (1, '79990000000', 'Алексей Демидов', '77', 'Санкт-Петербург', 'Санкт-Петербург', 'intermediate', '{enduro,mx}'::text[],
    'Катаюсь по выходным, люблю песок и карьеры. Всегда рад компании на полдня.', 'Спокойно, с остановками', 'KTM', '300 EXC', 293),
  (2, '79990000002', 'Марина Ковалёва', '12', 'Всеволожск', 'Ленинградская область', 'advanced', '{enduro}',
    'Эндуро с 2018 года. Знаю все болота вокруг Токсово и как из них выбраться.', 'Бодро', 'Husqvarna', 'FE 350', 350),
  (3, '79990000003', 'Игорь Лаптев', '404', 'Сосново', 'Ленинградская область', 'advanced', '{enduro}',
    'Живу рядом с лесом, вожу группы по Карельскому перешейку.', 'Под самого медленного', 'GASGAS', 'EC 300', 293),
  (4, '79990000004', 'Саша Ветров', '21', 'Гатчина', 'Ленинградская область', 'beginner', '{mx}',
    'Первый сезон на кроссовом. Ищу, с кем учиться.', null, 'Kawasaki', 'KX250', 249),
  (5, '79990000005', 'Дмитрий Осипов', '0070', 'Санкт-Петербург', 'Санкт-Петербург', 'intermediate', '{enduro,mx}',
    'Днём инженер, вечером механик. Помогу с подвеской.', 'Средне', 'Yamaha', 'WR250F', 250),
  (6, '79990000006', 'Ольга Смирнова', '5', 'Выборг', 'Ленинградская область', 'intermediate', '{enduro}',
    'Камни, корни, подъёмы. По асфальту только до леса.', 'Бодро', 'Beta', 'RR 2T 300', 293),
  (7, '79990000007', 'Тимур Агаев', '99', 'Пушкин', 'Санкт-Петербург', 'advanced', '{mx}',
    'Тренировки по вторникам и четвергам.', 'Быстро', 'Honda', 'CRF250R', 249),
  (8, '79990000008', 'Николай Белов', null, 'Приозерск', 'Ленинградская область', 'beginner', '{enduro}',
    'Пересел с велосипеда. Пока выбираю маршруты попроще.', 'Спокойно', 'Suzuki', 'DR-Z400S', 398)
) _ (number, phone, name, start_number, city, region, experience, disciplines, bio, pace, brand, model, cc);

insert into auth.users (id, phone, phone_confirmed_at, created_at)
  select id, phone, now(), now() - number * interval '19 days' from newcomers
  on conflict (phone) do nothing;

-- Whoever signed in with such a number before keeps what is there.
delete from newcomers n where not exists (select from auth.users u where u.id = n.id);

update public.profiles p set
    name = n.name, start_number = n.start_number, city = n.city, bio = n.bio, preferred_pace = n.pace,
    interests = array(select case d when 'mx' then 'MX' else 'Эндуро' end from unnest(n.disciplines) d),
    onboarding_completed = true, created_at = now() - n.number * interval '19 days'
  from newcomers n where p.id = n.id;

insert into public.social_preferences (profile_id, city, region, profile_region, experience, disciplines)
  select id, city, region, region, experience, disciplines from newcomers;

insert into public.motorcycles (profile_id, brand, model, engine_cc, is_primary)
  select id, brand, model, cc, true from newcomers;
