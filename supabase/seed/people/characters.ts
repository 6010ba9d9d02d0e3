/*
 * Keeps a cast of riders and the social net around the demo rider as plain data. The profiles
 * carry no number of their own, while the constants after them name riders by number alone, so an
 * entry's position in the list is what joins the two. Friendships, requests, blocks and privacy
 * settings all rest on that link. Numbers up to 8 point outside the list, and the demo rider's own
 * number, 1, appears nowhere, because the demo constants already imply that side.
 */
import type { SeedRider } from './rider';

/* Riders whom the demo rider meets first. Those of `01_riders.sql` have the numbers up to 8. */

const SPB = 'Санкт-Петербург';
/**
 * Used as the second half of `place`, which is city first, then region. Shared constants keep the
 * spelling identical in each entry. `SPB` can fill both halves, since that city is a region too,
 * and towns such as Пушкин or Колпино belong to it rather than to `LO`.
 */
const LO = 'Ленинградская область';

/**
 * Order matters: counting from 101, the first entry is 101 and the fourteenth and last is 114, the
 * highest number used below. Inserting, removing or moving an entry shifts the numbers after it,
 * so friendships and blocks would pass to other riders without any type error; add new ones at the
 * end. `startNumber` is unrelated to that count: '0451' keeps its leading zero only as a string,
 * and null means the rider has none. The last value of `motorcycle` is the engine's size, which
 * may differ from the model's name, as 293 does for '300 SE'.
 */
export const CHARACTERS: readonly SeedRider[] = [
  {
    name: 'Анна Крылова',
    startNumber: '33',
    place: ['Сестрорецк', SPB],
    experience: 'intermediate',
    disciplines: ['enduro'],
    motorcycle: ['Beta', 'RR 200', 190],
    pace: 'Ровно, без рывков',
    bio: 'По будням лечу собак, по выходным меняю халат на черепаху. Люблю узкие тропы, сосны и кофе из термоса на заливе.',
  },
  {
    name: 'Павел Дроздов',
    startNumber: '808',
    place: ['Токсово', LO],
    experience: 'advanced',
    disciplines: ['enduro', 'mx'],
    motorcycle: ['KTM', '350 EXC-F', 350],
    pace: 'Бодро',
    bio: 'Есть прицеп на четыре мотоцикла, и одно место обычно свободно. Выезжаю от Токсово рано: в семь уже заводимся.',
  },
  {
    name: 'Глеб Назаров',
    startNumber: '64',
    place: [SPB, SPB],
    experience: 'advanced',
    disciplines: ['enduro'],
    motorcycle: ['Sherco', '300 SE', 293],
    pace: 'Быстро, но жду на развилках',
    bio: 'Фотографирую чужие падения, свои удаляю. Знаю, где на перешейке живая вода для радиатора, а где бобры перекрыли дорогу.',
  },
  {
    name: 'Маргарита Соловьёва',
    startNumber: '17',
    place: ['Зеленогорск', SPB],
    experience: 'beginner',
    disciplines: ['enduro'],
    motorcycle: ['Yamaha', 'WR250F', 250],
    pace: 'Спокойно',
    bio: 'Второй сезон. Уже не роняю мотоцикл на парковке, теперь роняю в лесу. Буду рада компании, которая не торопит.',
  },
  {
    name: 'Артём Кузьмичёв',
    startNumber: '0451',
    place: ['Кировск', LO],
    experience: 'intermediate',
    disciplines: ['enduro'],
    motorcycle: ['Honda', 'CRF300L', 286],
    pace: 'Средне, с чаем',
    bio: 'Езжу по старым узкоколейкам и торфянике вокруг Мги. В рюкзаке всегда лебёдка, горелка и гречка.',
  },
  {
    name: 'Светлана Юрьева',
    startNumber: '9',
    place: ['Гатчина', LO],
    experience: 'advanced',
    disciplines: ['mx'],
    motorcycle: ['Kawasaki', 'KX250', 249],
    pace: 'Быстро',
    bio: 'Тренирую детей на 65 кубах, сама катаюсь после них, пока не стемнеет. По вопросам секции пишите, отвечу вечером.',
  },
  {
    name: 'Роман Шестаков',
    startNumber: null,
    place: ['Сосново', LO],
    experience: 'intermediate',
    disciplines: ['enduro'],
    motorcycle: ['GASGAS', 'EC 250F', 250],
    pace: 'Как пойдёт',
    bio: 'Местный. Покажу тропы, которых нет на карте, и магазин, который работает до одиннадцати.',
  },
  {
    name: 'Илья Громов',
    startNumber: '271',
    place: ['Москва', 'Москва'],
    experience: 'advanced',
    disciplines: ['enduro', 'mx'],
    motorcycle: ['Husqvarna', 'TE 300', 293],
    pace: 'Бодро',
    bio: 'Дважды в год приезжаю на Карельский перешеек с мотоциклом в багажнике. Взамен покажу карьеры под Дмитровом.',
  },
  {
    name: 'Кастусь Ермакович',
    startNumber: '375',
    place: ['Логойск', 'Минская область'],
    experience: 'intermediate',
    disciplines: ['enduro'],
    motorcycle: ['KTM', '250 EXC', 250],
    pace: 'Ровно',
    bio: 'Холмы под Логойском, песок и вереск. Если едете через Минск, заезжайте: есть гараж, баня и трек на выходные.',
  },
  {
    name: 'Егор Мальцев',
    startNumber: '55',
    place: ['Мурино', LO],
    experience: 'beginner',
    disciplines: ['enduro'],
    motorcycle: ['Kayo', 'T2 250', 223],
    pace: 'Осторожно',
    bio: 'Взял первый мотоцикл в апреле. Ищу тех, кто катается рядом с городом и не против новичка в хвосте.',
  },
  {
    name: 'Вера Лисицына',
    startNumber: '120',
    place: ['Всеволожск', LO],
    experience: 'intermediate',
    disciplines: ['enduro', 'mx'],
    motorcycle: ['Yamaha', 'YZ125X', 125],
    pace: 'Весело',
    bio: 'Двухтактный звук люблю больше, чем музыку. По средам карьер, по субботам лес, по воскресеньям стирка.',
  },
  {
    name: 'Константин Рябов',
    startNumber: null,
    place: ['Пушкин', SPB],
    experience: 'intermediate',
    disciplines: ['enduro'],
    motorcycle: ['Suzuki', 'DR-Z400S', 398],
    pace: 'Спокойно',
    bio: 'Дальние круги по грейдерам Ленинградской области. Двести километров за день, вечером дома.',
  },
  {
    name: 'Виталий Зубков',
    startNumber: '666',
    place: ['Колпино', SPB],
    experience: 'advanced',
    disciplines: ['mx'],
    motorcycle: ['Suzuki', 'RM-Z450', 449],
    pace: 'Кто отстал, тот отстал',
    bio: 'Катаю один. Продам всё, кроме шлема.',
  },
  {
    name: 'Лариса Воронцова',
    startNumber: '48',
    place: ['Приозерск', LO],
    experience: 'advanced',
    disciplines: ['enduro'],
    motorcycle: ['Husqvarna', 'FE 250', 250],
    pace: 'Бодро',
    bio: 'Скалы Ладоги круглый год. Зимой шипы, летом комары, осенью никого.',
  },
];

/** How the demo rider stands to others, by their numbers; the characters begin at 101. */
export const DEMO_FRIENDS = [2, 3, 5, 101, 102, 103, 106, 108, 109, 107, 6];
/**
 * Directions are seen from the demo rider: 104, 110 and 4 have asked, 8 and 111 were asked. None
 * of the five is in `DEMO_FRIENDS`, and it must stay so, as a request is still open while a
 * friendship is settled. 104 and 111 each have a friend in common with the demo rider, through 101
 * and 102 in `OTHER_FRIENDS`.
 */
export const DEMO_REQUESTS = { incoming: [104, 110, 4], outgoing: [8, 111] };
/**
 * One rider for each direction, the last two entries of `CHARACTERS`. Neither number occurs in the
 * friendships, requests or privacy rows, so a block never contradicts another relation here.
 */
export const DEMO_BLOCKS = { blocks: 113, isBlockedBy: 114 };

/** Friendships among the others, so that another account isn't lonely either. */
export const OTHER_FRIENDS: readonly (readonly [number, number])[] = [
  [2, 3],
  [2, 102],
  [3, 107],
  [4, 7],
  [5, 103],
  [6, 101],
  [7, 106],
  [101, 104],
  [102, 111],
  [103, 105],
];

/** Who shows less than everything: the totals, the latest rides, the plans. */
export const PRIVACY: readonly (readonly [number, string, string, string])[] = [
  [3, 'everyone', 'only', 'friends'],
  [6, 'friends', 'friends', 'friends'],
  [7, 'everyone', 'friends', 'only'],
  [105, 'friends', 'friends', 'friends'],
  [112, 'only', 'only', 'only'],
];
