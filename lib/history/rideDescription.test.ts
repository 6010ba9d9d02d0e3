import type { EventLink } from '@/lib/db/eventLinks';
import type { RecordingContext, SharedRecordingContext } from '@/lib/db/recordingContext';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

import { beginsMonth, describeRide, monthTitle } from './rideDescription';
import type { HistoryEntry } from './sessionHistory';

const RIDE: HistoryEntry = {
  id: 'ride',
  ownerId: 'anna',
  recordingContext: { kind: 'personal' },
  motorcycleId: 'bike',
  type: 'free',
  startedAt: new Date(2026, 4, 5, 14, 3).toISOString(),
  finishedAt: new Date(2026, 4, 5, 15).toISOString(),
  durationSec: 3420,
  distanceM: 12_400,
  maxSpeedKmh: 61.4,
  avgSpeedKmh: 99,
  elevationGainM: 120,
  synced: true,
  startPoint: { latitude: 55.75222, longitude: 37.61556 },
};
const BIKE = { id: 'bike', profile_id: 'anna', brand: 'KTM', model: '300 EXC' } as Motorcycle;

const shared = (kind: SharedRecordingContext['kind'], title: string): SharedRecordingContext => ({
  kind,
  id: '5eed0001-0000-4000-8000-000000000001',
  title,
  date: null,
});

it('says of a ride what a rider wants to know', () => {
  expect(describeRide(RIDE, { motorcycles: [BIKE], placeName: 'Коломна' })).toEqual({
    date: '5 мая · вт, 14:03',
    context: 'Личная поездка',
    place: 'Старт · Коломна',
    distance: '12,4 км',
    duration: '57 мин 0 с',
    averageSpeed: '13 км/ч',
    maximumSpeed: '61 км/ч',
    motorcycle: 'KTM 300 EXC',
    isWaiting: false,
  });
  const unknown = { ...RIDE, distanceM: null, startPoint: null, synced: false };
  expect(describeRide(unknown, { motorcycles: [{ ...BIKE, profile_id: 'boris' }] })).toMatchObject({
    place: 'Место старта недоступно',
    distance: '—',
    averageSpeed: '99 км/ч',
    motorcycle: null,
    isWaiting: true,
  });
});

const RACE = { ...shared('race', 'Сто дорог'), kind: 'race' as const };
const GROUP = shared('quick_group', 'Своя компания');
const link = (changes: Partial<EventLink>): EventLink => ({
  target: null,
  revision: 1,
  localRevision: 0,
  initialized: true,
  dirty: false,
  ...changes,
});

const CONTEXTS: [string, RecordingContext, EventLink | null, string][] = [
  ['recorded for an event', shared('event', 'Весна'), null, 'Выезд · Весна'],
  ['not linked yet', GROUP, link({ initialized: false }), 'Группа · Своя компания'],
  ['linked later', { kind: 'personal' }, link({ target: RACE }), 'Гонка · Сто дорог'],
  ['unlinked', shared('event', 'Весна'), link({}), 'Личная поездка'],
  ['unlinked, yet ridden in a group', GROUP, link({}), 'Группа · Своя компания'],
  ['its event is gone', RACE, link({ unavailable: true }), 'Событие недоступно'],
];

it.each(CONTEXTS)('context: %s', (_name, recordingContext, eventLink, context) => {
  const ride = { ...RIDE, recordingContext };
  expect(describeRide(ride, { motorcycles: [], link: eventLink }).context).toBe(context);
});

it('heads each month once', () => {
  const at = (...start: [number, number, number]) => ({
    ...RIDE,
    startedAt: new Date(...start).toISOString(),
  });
  expect(beginsMonth(at(2026, 4, 5), undefined)).toBe(true);
  expect(beginsMonth(at(2026, 4, 1), at(2026, 4, 31))).toBe(false);
  expect(beginsMonth(at(2026, 3, 30), at(2026, 4, 1))).toBe(true);
  expect(beginsMonth(at(2025, 4, 5), at(2026, 4, 5))).toBe(true);
  expect(monthTitle(RIDE.startedAt).replace(/\s/g, ' ')).toBe('Май 2026 Г.');
});
