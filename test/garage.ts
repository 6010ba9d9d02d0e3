/*
 * Makes garage events for tests. One function merges a default payload for the wanted kind with
 * what the test gives, and the other spaces finished events in time.
 */
import {
  DEFAULT_GARAGE_SETTINGS,
  type GarageEvent,
  type GarageEventKind,
  type GaragePayloads,
} from '@/lib/garage/garageEvents';
import { randomUuid } from '@/lib/platform/crypto';

/**
 * The defaults refer to each other: the service covers the task "own", and the voiding names the
 * recordId of that service. Events made without a payload of their own therefore already form a
 * connected story.
 */
const PAYLOADS: GaragePayloads = {
  settings: DEFAULT_GARAGE_SETTINGS,
  template: { engineType: '2T', baselineHours: null, baselineDate: null },
  task: {
    id: 'own',
    title: 'Цепь',
    interval: 10,
    unit: 'hours',
    enabled: true,
    source: 'custom',
    customInterval: false,
    baselineHours: null,
    baselineDate: null,
    dueHoursOverride: null,
    dueDateOverride: null,
  },
  service: {
    recordId: '00000000-0000-4000-8000-000000000001',
    taskIds: ['own'],
    date: '2026-03-01',
    hours: 10,
    note: '',
  },
  service_void: { recordId: '00000000-0000-4000-8000-000000000001' },
  reading: { hours: 100, observedAt: '2026-03-01T12:00:00Z', coveredUsageIds: [], note: '' },
  usage: { hours: 1, endedAt: '2026-03-01T12:00:00Z', source: 'manual', sessionId: null },
};

/** An event of a rider's garage; what the test doesn't name is ordinary. */
export function garageEvent<Kind extends GarageEventKind>(
  kind: Kind,
  payload: Partial<GaragePayloads[Kind]> = {},
  envelope: Partial<Omit<GarageEvent, 'kind' | 'payload'>> = {},
): GarageEvent {
  // The kind and payload come after the envelope, so the envelope can't replace them. The payload
  // is merged one level deep: a given taskIds list replaces the default list. The cast is needed
  // because TypeScript can't tie the generic kind to its payload.
  return {
    id: randomUuid(),
    ownerId: '00000000-0000-4000-8000-00000000000a',
    motorcycleId: '00000000-0000-4000-8000-00000000000b',
    createdAt: '2026-03-01T10:00:00.000Z',
    ...envelope,
    kind,
    payload: { ...PAYLOADS[kind], ...payload },
  } as GarageEvent;
}

/** The events one minute apart, in the order in which they are given. */
export function garageLog(...events: GarageEvent[]): GarageEvent[] {
  // Month 2 is March, as Date.UTC counts from zero. The first event gets 10:00, the fourth 10:03,
  // and the sixty-first rolls over to 11:00. Any createdAt set before is overwritten, on copies.
  return events.map((event, minute) => ({
    ...event,
    createdAt: new Date(Date.UTC(2026, 2, 1, 10, minute)).toISOString(),
  }));
}
