/*
 * Turns the name of a town into the kind of place that picking it in the search would give. The
 * table is the single source: both the `Town` type and the lookup in `placeOf` come from it.
 */
import type { PickedPlace } from '@/lib/search/pickedPlace';

/** Towns with the ids that the search gives them: [town, id, region, its id, longitude, latitude]. */
const TOWNS = [
  ['Сосново', '490213', 'Ленинградская область', 'RU-LEN', 30.214, 60.551],
  ['Выборг', '470546', 'Ленинградская область', 'RU-LEN', 28.753, 60.708],
  ['Приозерск', '505230', 'Ленинградская область', 'RU-LEN', 30.139, 61.04],
  ['Санкт-Петербург', '498817', 'Санкт-Петербург', 'RU-SPE', 30.314, 59.939],
  ['Сортавала', '490466', 'Республика Карелия', 'RU-KR', 30.709, 61.712],
  ['Петрозаводск', '509820', 'Республика Карелия', 'RU-KR', 34.347, 61.785],
  ['Кировск', '548391', 'Мурманская область', 'RU-MUR', 33.673, 67.615],
  ['Дмитров', '565955', 'Московская область', 'RU-MOS', 37.52, 56.345],
  ['Сочи', '491422', 'Краснодарский край', 'RU-KDA', 39.725, 43.597],
  ['Майкоп', '528293', 'Республика Адыгея', 'RU-AD', 40.102, 44.608],
  ['Кисловодск', '548114', 'Ставропольский край', 'RU-STA', 42.721, 43.913],
  ['Горно-Алтайск', '1506271', 'Республика Алтай', 'RU-AL', 85.919, 51.961],
  ['Иркутск', '2023469', 'Иркутская область', 'RU-IRK', 104.291, 52.296],
  ['Миасс', '1498894', 'Челябинская область', 'RU-CHE', 60.108, 55.045],
  ['Псков', '504341', 'Псковская область', 'RU-PSK', 28.332, 57.819],
  ['Калининград', '554234', 'Калининградская область', 'RU-KGD', 20.511, 54.706],
] as const;

/**
 * Made from the first column, so a new row extends the type by itself and a misspelt town fails
 * the type check.
 */
export type Town = (typeof TOWNS)[number][0];

/**
 * Throws for an unknown name, which typed callers can't pass but a cast could.
 */
export function placeOf(name: Town): PickedPlace {
  const town = TOWNS.find(([known]) => known === name);
  if (!town) throw new Error(`No such town: ${name}`);
  // Longitude comes before latitude in the table. Both are numbers, so the type check may not
  // notice a swap.
  const [city, cityId, region, regionId, longitude, latitude] = town;
  const country = 'Россия';
  const area = { countryCode: 'RU', country, regionId, region, regionAliases: [], cityId, city };
  return { city, region, country, label: city, latitude, longitude, searchArea: area };
}
