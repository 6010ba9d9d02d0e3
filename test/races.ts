/*
 * Builds race records and the dataset around them for tests. Both functions start from a full set
 * of defaults and spread the caller's fields last, so a test names just the values it cares about.
 * Events go into the dataset as given, without a check.
 */
import type { Race, RaceDataset } from '@/lib/races/race';

/**
 * Fills the source address, the source list, the key and the hash entry, so the defaults agree; a
 * test that changes one of them has to change the others itself.
 */
const SOURCE = 'https://example.org/race';

/** An announced motocross near Ирбит that keeps all rules of the calendar. */
export function raceRecord(fields: Partial<Race> | Record<string, unknown> = {}): Race {
  // The cast lets a test pass values that break the type, so the compiler vouches for none of the
  // overridden fields.
  return {
    id: '5eed0007-0000-4000-8000-000000000001',
    title: 'Кубок Урала',
    discipline: 'motocross',
    country_code: 'RU',
    start_date: '2026-09-12',
    end_date: '2026-09-13',
    date_precision: 'date',
    starts_at: null,
    ends_at: null,
    timezone: null,
    city: 'Ирбит',
    region: 'Свердловская область',
    place: null,
    coordinates: null,
    organizer: null,
    source_url: SOURCE,
    source_name: 'Организатор',
    source_kind: 'organizer_announcement',
    source_urls: [SOURCE],
    fetched_at: '2026-09-01T09:00:00.000000+00:00',
    source_hashes: { [SOURCE]: 'a'.repeat(64) },
    summary: 'Два заезда в каждом классе.',
    status: 'announced',
    schedule_local: [],
    uncertainty: [],
    registration_url: null,
    registration_kind: null,
    source_key: SOURCE,
    date_note: null,
    poster: null,
    contacts: [],
    entry_fee: null,
    classes: [],
    amenities: [],
    regulations_url: null,
    ...fields,
  } as Race;
}

export function raceDataset(events: Race[], fields: Partial<RaceDataset> = {}): RaceDataset {
  // The spread is shallow: a `scope` in `fields` replaces the whole default scope.
  return {
    schema_version: 1,
    dataset_id: 'test',
    scope: {
      country: 'Россия',
      from: '2026-01-01',
      to: '2027-12-31',
      disciplines: ['motocross', 'supercross', 'enduro', 'hard_enduro'],
    },
    generated_at: '2026-09-01T09:00:00Z',
    publication_note: 'Для проверки',
    events,
    exclusions: [],
    ...fields,
  };
}
