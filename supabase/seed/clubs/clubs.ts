/*
 * Lists the clubs to plant, as plain data without any logic. Each entry joins the texts and rules
 * that a club's form would take with a picture, a place on the map and a wished number of members.
 * Places that several clubs share are constants above the list, so that they stay equal down to
 * the last digit.
 */
import type { ClubInput } from '@/lib/clubs/clubInput';

/**
 * Takes four fields from the input type of the app, so a discipline or a kind of admission that
 * the app no longer knows fails the type check here instead of when the seed runs. The fields
 * below are added for the seed, with a shape of their own.
 */
interface SeedClub extends Pick<ClubInput, 'name' | 'description' | 'discipline' | 'admission'> {
  /** A file beside this one, drawn by `scripts/drawClubPictures.mjs`. */
  picture: string;
  /**
   * All four parts are required, and nothing derives one from another: a club that moves needs its
   * coordinates, city and region changed together. The coordinates are rounded to about a
   * kilometre, so they stand for a town and not for a meeting point.
   */
  location: { latitude: number; longitude: number; city: string; region: string };
  /** As far as there are so many riders. */
  members: number;
}

/**
 * Three clubs hold this same object, not copies of it. Code that changed the location of one in
 * place would move the other two as well. The region repeats the city's name because the city is a
 * region of its own, apart from the one around it.
 */
const PETERSBURG = {
  latitude: 59.94,
  longitude: 30.31,
  city: 'Санкт-Петербург',
  region: 'Санкт-Петербург',
};
/**
 * Kept in one constant so that the clubs around the city can't differ in spelling. The club in
 * Сестрорецк doesn't use it: that town belongs to the city, so its region is Санкт-Петербург.
 */
const LENINGRAD_REGION = 'Ленинградская область';

/**
 * The entries cover the cases that the app tells apart: `enduro`, `mx` and `both`, and admission
 * by request or, for two clubs, by invitation only. Sizes run from 5 to 34, and the larger figures
 * are reached only with enough riders. Give a new club a `picture` of its own, with a file to
 * match. `readonly` keeps typed code from adding or removing entries, but doesn't freeze the list
 * when it runs.
 */
export const SEED_CLUBS: readonly SeedClub[] = [
  {
    picture: 'dva-takta',
    name: 'Два такта',
    description:
      'Любим запах смеси и честный звук. Ездим по субботам: утром карьер, после обеда лес. Новичкам поможем настроить карбюратор и подвеску.',
    discipline: 'both',
    admission: 'request',
    location: PETERSBURG,
    members: 34,
  },
  {
    picture: 'lesnaya-bratiya',
    name: 'Лесная братия',
    description:
      'Эндуро вокруг Всеволожска, Токсово и Матокса. Темп по самому медленному, никого не бросаем. С собой трос, насос и чай.',
    discipline: 'enduro',
    admission: 'request',
    location: { latitude: 60.02, longitude: 30.65, city: 'Всеволожск', region: LENINGRAD_REGION },
    members: 27,
  },
  {
    picture: 'odin-bak',
    name: 'Клуб одного бака',
    description:
      'Короткие выезды на один бак: три-четыре часа, 60–80 километров и домой к ужину. Для тех, у кого семья, работа и чистый мотоцикл по понедельникам.',
    discipline: 'enduro',
    admission: 'request',
    location: PETERSBURG,
    members: 11,
  },
  {
    picture: 'korni-i-kamni',
    name: 'Корни и камни',
    description:
      'Технический эндуро под Выборгом: гранит, корни, мокрые подъёмы. Берём тех, кто уже умеет падать и вставать. Защита обязательна.',
    discipline: 'enduro',
    admission: 'invite',
    location: { latitude: 60.71, longitude: 28.75, city: 'Выборг', region: LENINGRAD_REGION },
    members: 14,
  },
  {
    picture: 'peschany-karier',
    name: 'Песчаный карьер',
    description:
      'Тренировки в песке по вторникам и четвергам, в выходные — заезды на время. Трассу ровняем сами, лопата приветствуется.',
    discipline: 'mx',
    admission: 'request',
    location: { latitude: 60.14, longitude: 30.21, city: 'Сертолово', region: LENINGRAD_REGION },
    members: 22,
  },
  {
    picture: 'gatchina-mx',
    name: 'Гатчина MX',
    description:
      'Мотокросс для детей и взрослых. Есть тренер, прокат экипировки и место в прицепе. Зимой катаем на шипах.',
    discipline: 'mx',
    admission: 'request',
    location: { latitude: 59.57, longitude: 30.13, city: 'Гатчина', region: LENINGRAD_REGION },
    members: 19,
  },
  {
    picture: 'pervy-grunt',
    name: 'Первый грунт',
    description:
      'Для тех, кто только купил мотоцикл или ещё выбирает. Учимся вместе, без спешки и насмешек. Раз в месяц — день с инструктором.',
    discipline: 'both',
    admission: 'request',
    location: PETERSBURG,
    members: 9,
  },
  {
    picture: 'ladozhsky-bereg',
    name: 'Ладожский берег',
    description:
      'Маршруты вдоль Ладоги с ночёвкой в палатках. Выезжаем в пятницу вечером, возвращаемся в воскресенье. Берём лёгкие мотоциклы.',
    discipline: 'enduro',
    admission: 'request',
    location: { latitude: 61.03, longitude: 30.12, city: 'Приозерск', region: LENINGRAD_REGION },
    members: 12,
  },
  {
    picture: 'bolotohod',
    name: 'Болотоход',
    description:
      'Тосненские болота, гати и старые лежнёвки. Лебёдка — общая, сапоги — свои. Вступают те, кто хотя бы раз съездил с нами.',
    discipline: 'enduro',
    admission: 'invite',
    location: { latitude: 59.54, longitude: 30.88, city: 'Тосно', region: LENINGRAD_REGION },
    members: 7,
  },
  {
    picture: 'luzhskie-peski',
    name: 'Лужские пески',
    description:
      'Сосны, песок и длинные просеки южнее Луги. Летом купаемся, осенью собираем грибы прямо в рюкзак.',
    discipline: 'enduro',
    admission: 'request',
    location: { latitude: 58.74, longitude: 29.84, city: 'Луга', region: LENINGRAD_REGION },
    members: 8,
  },
  {
    picture: 'severny-grunt',
    name: 'Северный грунт',
    description:
      'Навигационные выезды: точки, карта и никакой разметки. Раз в сезон проводим свой небольшой рогейн на мотоциклах.',
    discipline: 'enduro',
    admission: 'request',
    location: { latitude: 60.09, longitude: 29.96, city: 'Сестрорецк', region: 'Санкт-Петербург' },
    members: 16,
  },
  {
    picture: 'karelsky-kamen',
    name: 'Карельский камень',
    description:
      'Сортавала и окрестности: скалы, старые финские дороги, мраморные карьеры. Встречаем гостей и показываем свои тропы.',
    discipline: 'enduro',
    admission: 'request',
    location: {
      latitude: 61.7,
      longitude: 30.69,
      city: 'Сортавала',
      region: 'Республика Карелия',
    },
    members: 6,
  },
  {
    picture: 'pskovsky-proselok',
    name: 'Псковский просёлок',
    description: 'Неспешные поездки по деревням, крепостям и полям. Подойдёт любой мотоцикл.',
    discipline: 'enduro',
    admission: 'request',
    location: { latitude: 57.82, longitude: 28.33, city: 'Псков', region: 'Псковская область' },
    members: 5,
  },
  {
    picture: 'dmitrovskie-gorki',
    name: 'Дмитровские горки',
    description:
      'Подмосковье, север. Овраги, глина и подъёмы, на которых видно, кто тренировался зимой.',
    discipline: 'both',
    admission: 'request',
    location: { latitude: 56.34, longitude: 37.52, city: 'Дмитров', region: 'Московская область' },
    members: 10,
  },
];
