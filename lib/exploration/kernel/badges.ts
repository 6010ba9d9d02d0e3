import type {
  ExplorationBadge,
  ExplorationPlace,
  ExplorationUnit,
  ExploredPlace,
} from '../records';

/** What badges count. */
export interface Totals {
  areaKm2: number;
  /** The most that one activity opened. */
  largestKm2: number;
  /** New routes of ten kilometres or more. */
  routes: number;
  cities: number;
  /** Cities, villages and regions. */
  places: number;
  regions: number;
  activities: number;
}

interface Family {
  id: string;
  counts: keyof Totals;
  unit: ExplorationUnit;
  /** The target and the name of each badge, the easiest first. */
  badges: [number, string][];
}

/** The beginnings "single:" and "route:" tell the screens how to word what a badge asks for. */
const FAMILIES: Family[] = [
  {
    id: 'area',
    counts: 'areaKm2',
    unit: 'km²',
    badges: [
      [1, 'Первый след'],
      [25, 'Своя округа'],
      [100, 'Сто квадратов'],
      [250, 'Широкий круг'],
      [500, 'Полтысячи'],
      [1000, 'Тысячник'],
      [5000, 'Белых пятен меньше'],
    ],
  },
  {
    id: 'single',
    counts: 'largestKm2',
    unit: 'km²',
    badges: [
      [5, 'Хороший крюк'],
      [15, 'Дальний выезд'],
      [30, 'Большой день'],
    ],
  },
  {
    id: 'route',
    counts: 'routes',
    unit: 'активностей',
    badges: [
      [1, 'Новой дорогой'],
      [10, 'Не по своим следам'],
      [50, 'Первопроходец'],
    ],
  },
  {
    id: 'cities',
    counts: 'cities',
    unit: 'городов',
    badges: [
      [1, 'Первый город'],
      [5, 'Пять городов'],
      [20, 'Городской атлас'],
    ],
  },
  {
    id: 'places',
    counts: 'places',
    unit: 'мест',
    badges: [
      [3, 'Три точки на карте'],
      [15, 'Знакомые места'],
      [50, 'Живая карта'],
    ],
  },
  {
    id: 'regions',
    counts: 'regions',
    unit: 'регионов',
    badges: [
      [2, 'Соседний регион'],
      [5, 'Пять регионов'],
      [15, 'Пятнадцать регионов'],
    ],
  },
  {
    id: 'activities',
    counts: 'activities',
    unit: 'активностей',
    badges: [
      [1, 'Начало положено'],
      [25, 'Вошло в привычку'],
      [100, 'Сотня выездов'],
      [365, 'Год в седле'],
    ],
  },
];

/** How much of a place must be explored, in percent. Regions are far larger than towns. */
const PLACE_TARGETS: Record<ExplorationPlace['kind'], [number, string][]> = {
  region: [
    [1, 'Гость региона'],
    [5, 'Знаток региона'],
    [20, 'Хозяин региона'],
  ],
  city: [
    [5, 'Гость города'],
    [25, 'Знаток города'],
    [60, 'Хозяин города'],
  ],
  village: [
    [25, 'Гость селения'],
    [60, 'Знаток селения'],
    [95, 'Хозяин селения'],
  ],
};

const rounded = (value: number) => Math.round(value * 1000) / 1000;

export function generalBadges(totals: Totals): ExplorationBadge[] {
  return FAMILIES.flatMap(({ id, counts, unit, badges }) =>
    badges.map(([target, name]) => {
      const value = rounded(totals[counts]);
      return { id: `${id}:${target}`, name, value, target, unit, earned: value >= target };
    }),
  );
}

export function placeBadges(
  { id, kind, name }: ExplorationPlace,
  { percent }: Pick<ExploredPlace, 'percent'>,
): ExplorationBadge[] {
  return PLACE_TARGETS[kind].map(([target, title]) => ({
    id: `place:${id}:${target}`,
    name: `${title} · ${name}`,
    value: rounded(percent),
    target,
    unit: '%',
    earned: percent >= target,
    placeId: id,
  }));
}
