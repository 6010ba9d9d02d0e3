import { RACES, replaceRaceCatalog } from '@/lib/races/raceCatalog';
import { setWallTime } from '@/test/platform/clock';
import { raceDataset, raceRecord } from '@/test/races';

import { resolveUpcomingRaceLocations } from './upcomingRaceLocations';

test('coming races get a point each, whatever happens to the others', async () => {
  // Months count from zero, so this is noon on 12 September. The past race ended on the 11th and
  // is left out.
  setWallTime(new Date(2026, 8, 12, 12).getTime());
  const race = (city: string, fields = {}) => {
    const source = `https://example.org/${encodeURIComponent(city)}`;
    // The length of the town's name makes the id: 3, 4, 6 and 7 letters here. A further town needs
    // another length, or two races share an id.
    const id = `5eed0007-0000-4000-8000-${city.length.toString().padStart(12, '0')}`;
    return raceRecord({
      id,
      city,
      source_key: source,
      source_url: source,
      source_urls: [source],
      source_hashes: { [source]: 'a'.repeat(64) },
      ...fields,
    });
  };
  const past = { start_date: '2026-09-01', end_date: '2026-09-11' };
  replaceRaceCatalog(
    raceDataset([race('Бор'), race('Заря'), race('Лесное'), race('Прошлое', past)]),
  );

  const asked: string[] = [];
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const name = new URL(String(url)).searchParams.get('name')!;
    asked.push(name);
    if (name === 'Бор') throw new TypeError('Network request failed');
    const town = { name, country_code: 'RU', admin1: 'Свердловская область', feature_code: 'PPL' };
    return Response.json({ results: [{ ...town, latitude: 57, longitude: 60 }] });
  });
  const onFound = jest.fn();
  // The first call starts a run; the other two ask for one more look and get the same promise.
  // Three calls thus make two looks.
  await Promise.all([1, 2, 3].map(() => resolveUpcomingRaceLocations(onFound)));

  expect(RACES.map(({ coordinates }) => coordinates?.latitude)).toEqual([
    undefined,
    57,
    57,
    undefined,
  ]);
  expect(onFound).toHaveBeenCalledTimes(2);
  // The second look asks again for the one that failed, and for no other.
  expect(asked.sort()).toEqual(['Бор', 'Бор', 'Заря', 'Лесное']);
});
