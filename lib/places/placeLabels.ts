/** What the sources disagree on. */
export const PLACE_FIELD_LABELS: Readonly<Record<string, string>> = {
  name: 'Название',
  description: 'Описание',
  address: 'Адрес',
  region: 'Регион',
  city: 'Населённый пункт',
  street: 'Улица',
  housenumber: 'Дом',
  phone: 'Телефон',
  website: 'Сайт',
  email: 'Электронная почта',
  opening_hours: 'Часы работы',
  surface: 'Покрытие',
  fee: 'Оплата',
  charge: 'Стоимость',
  access: 'Доступ',
  operator: 'Организатор',
  contact_person: 'Контактное лицо',
  vk: 'ВКонтакте',
  telegram: 'Telegram',
  track_length_m: 'Длина трассы',
  lengthM: 'Длина трассы',
  coordinates: 'Координаты',
  latitude: 'Широта',
  longitude: 'Долгота',
  disciplines: 'Дисциплины',
  categories: 'Тип места',
};

/** What a rider should check before going. */
export const PLACE_REVIEW_LABELS: Readonly<Record<string, string>> = {
  entrance_unknown: 'Точный въезд не подтверждён',
  restricted_access: 'Указан ограниченный доступ',
  discipline_tag_name_conflict: 'Название и теги расходятся по дисциплине',
  motorcycle_vs_bicycle_conflict: 'Нужно уточнить: мотоциклы или велосипеды',
  discipline_unknown: 'Тип трассы не определён',
  discipline_needs_review: 'Дисциплина требует уточнения',
  physical_track_not_confirmed: 'Наличие полноценной трассы не подтверждено',
  detail_unavailable: 'Подробная карточка источника недоступна',
  nearby_place: 'Поблизости есть другие записи — возможен дубль',
  region_missing: 'Регион не определён',
  region_conflict: 'Источники расходятся по региону',
  osm_fixme: 'В OpenStreetMap есть замечание об исправлении',
};

const SURFACES: Readonly<Record<string, string>> = {
  dirt: 'Грунт',
  ground: 'Грунт',
  unpaved: 'Без твёрдого покрытия',
  sand: 'Песок',
  gravel: 'Гравий',
  grass: 'Трава',
  clay: 'Глина',
  asphalt: 'Асфальт',
  mud: 'Грязь',
  mixed: 'Смешанное',
};

const ACCESS: Readonly<Record<string, string>> = {
  private: 'Частная территория',
  no: 'Посещение ограничено',
  permissive: 'По разрешению владельца',
  customers: 'Для клиентов',
  yes: 'Разрешён',
};

const WEEKDAYS: Readonly<Record<string, string>> = {
  mo: 'Пн',
  tu: 'Вт',
  we: 'Ср',
  th: 'Чт',
  fr: 'Пт',
  sa: 'Сб',
  su: 'Вс',
};

/** Catalog texts are keys from outside: "constructor" has no label. */
export function labelOf(labels: Readonly<Record<string, string>>, key: string): string | undefined {
  return Object.hasOwn(labels, key) ? labels[key] : undefined;
}

export const surfaceLabel = (value: string) => labelOf(SURFACES, value) ?? value;
export const accessLabel = (value: string) => labelOf(ACCESS, value) ?? value;

export function schoolLabel(subtype: string | null): string {
  if (subtype === 'offroad') return 'Внедорожное обучение';
  if (subtype === 'road_licence') return 'Подготовка к категории A / A1 / A2';
  return 'Программа обучения не указана';
}

/** Opening hours with Russian weekdays; remarks in quotes stay as they are. */
export function formatOpeningHours(text: string | null): string | null {
  if (text === null) return null;
  return text.replace(
    /"(?:\\[\s\S]|[^"\\])*"|\b(?:Mo|Tu|We|Th|Fr|Sa|Su)\b/gi,
    (run) => WEEKDAYS[run.toLowerCase()] ?? run,
  );
}
