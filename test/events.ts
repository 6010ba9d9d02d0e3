/*
 * Builds a complete event record for tests. The caller's fields are spread last, so they win over
 * the fixed defaults.
 */
import type { SocialEvent } from '@/lib/events/event';

/** An outing near Ирбит, as the server answers it. */
export function eventRecord(fields: Partial<SocialEvent> = {}): SocialEvent {
  // Each call makes a new object with its own list of experiences, so a test may change one record
  // without touching another. A field passed explicitly as undefined still replaces its default.
  return {
    id: '5eed0012-0000-4000-8000-000000000001',
    author_id: '5eed0000-0000-4000-8000-000000000001',
    revision: 1,
    kind: 'ride',
    management_kind: null,
    status: 'published',
    audience: 'everyone',
    title: 'Утро в холмах',
    description: '',
    organizer: null,
    official_url: null,
    gpx_url: null,
    region: 'Свердловская область',
    city: 'Ирбит',
    meeting_area: 'Карьер',
    public_lat: 57.67,
    public_lng: 63.05,
    location_precision: 'area',
    starts_at: '2026-09-12T05:00:00+00:00',
    duration_minutes: 240,
    timezone: 'Asia/Yekaterinburg',
    discipline: 'enduro',
    experiences: ['beginner'],
    pace: 'Спокойный',
    terrain: '',
    created_at: '2026-09-01T09:00:00+00:00',
    ...fields,
  };
}
