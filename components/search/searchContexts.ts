/*
 * Holds the rules by which one search screen serves several purposes, along with the tabs and the
 * names of the kinds. The screen looks up its context here for texts and tabs, the hook takes the
 * first tab and the filter for results, and the rows take the wording of a tap. Entries share
 * defaults by spreading a base object first, so a field written after it wins.
 */
import { isListingCityName } from '@/lib/classifieds/listingCity';
import type { SearchTab } from '@/lib/search/ranking';
import type { RankedDocument, SearchKind } from '@/lib/search/searchDocument';

export type SearchContext = 'map' | 'events' | 'geography' | 'listingCity' | 'profileCity';

interface ContextRules {
  scope: string;
  fieldLabel: string;
  placeholder: string;
  /** Without tabs, only towns and regions are offered. */
  firstTab: SearchTab;
  /**
   * Where this is false, firstTab is "cities" and no tab row is drawn to leave it.
   */
  hasTabs: boolean;
  /** What a tap on a town or region does. */
  cityAction: string;
  /** Which towns and regions may be chosen; all when left out. */
  accepts?: (result: RankedDocument) => boolean;
  /** Before anything is typed. */
  invitation: { title: string; text: string };
}

const ANYTHING = {
  fieldLabel: 'Поиск городов, событий и мотомест',
  invitation: {
    title: 'Куда поедем?',
    text: 'Начните вводить название или тип места. Например: «Ростов» или «мотосервис Таганрог».',
  },
};

/**
 * Needs "as const": otherwise firstTab would widen to string and not fit SearchTab.
 */
const ONE_CITY = {
  scope: 'Выбор города',
  fieldLabel: 'Поиск города',
  placeholder: 'Название города',
  firstTab: 'cities',
  hasTabs: false,
  cityAction: 'Выбрать',
  invitation: {
    title: 'Найдите свой город',
    text: 'Введите хотя бы две буквы названия.',
  },
} as const;

/**
 * An undefined name becomes an empty string and is refused. A name of 100 characters passes, one
 * of 101 doesn't.
 */
const isName = (text = '') => text !== '' && text.length <= 100;

export const CONTEXTS: Record<SearchContext, ContextRules> = {
  map: {
    ...ANYTHING,
    scope: 'По всей карте',
    placeholder: 'Город, регион, событие, место',
    firstTab: 'all',
    hasTabs: true,
    cityAction: 'Показать на карте',
  },
  events: {
    ...ANYTHING,
    scope: 'Поиск событий',
    placeholder: 'Город, регион, событие, место',
    firstTab: 'events',
    hasTabs: true,
    cityAction: 'События здесь',
  },
  geography: {
    ...ANYTHING,
    scope: 'Выбор места',
    placeholder: 'Город или регион',
    firstTab: 'cities',
    hasTabs: false,
    cityAction: 'Выбрать',
  },
  listingCity: {
    ...ONE_CITY,
    // Regions are refused by kind, and a town must also have a title that the listings know.
    accepts: ({ kind, title }) => kind === 'city' && isListingCityName(title),
  },
  profileCity: {
    ...ONE_CITY,
    // A town without a region is refused too, since both names are required.
    accepts: ({ kind, geo }) => kind === 'city' && isName(geo?.city) && isName(geo?.region),
  },
};

/**
 * The order here is the order on the screen.
 */
export const TABS: { key: SearchTab; title: string }[] = [
  { key: 'all', title: 'Все' },
  { key: 'cities', title: 'Города и регионы' },
  { key: 'events', title: 'События' },
  { key: 'places', title: 'Места' },
];

export const KIND_LABELS: Record<SearchKind, string> = {
  city: 'Город',
  region: 'Регион',
  event: 'Выезд',
  race: 'Гонка',
  place: 'Место',
};
