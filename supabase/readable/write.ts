import type { SocialEvent } from '@/lib/events/event';
import { eventDateRange, formatEventPeriod } from '@/lib/events/eventPeriod';
import type { TestRider } from '@/test/backend';

type Answer = PromiseLike<{ error: unknown }>;

/** A way to store something that other riders read. */
export interface Write {
  /** As phones send it. */
  sent(): object;
  /** Fields that phones may leave empty. */
  optional?: string[];
  send(record: object): Answer;
  /** Анна, unless it is for somebody else. */
  reader?(): TestRider;
  /** What the reader's app makes of it; fails when the record isn't there. */
  read(): Promise<unknown>;
  /** SQL that makes room for the next record. */
  clean: string;
}

export type Writes = Readonly<Record<string, Write>>;

export const ID = '0dd00000-0000-4000-8000-000000000000';
/** What is there before anybody writes anything odd. */
export const world = { program: '', trip: '', group: '' };

export const call = (rider: TestRider, name: string, args: object): Answer =>
  rider.client.rpc(name, { ...args, p_expected_owner: rider.id });

export function only<Row extends { id: string }>(rows: readonly Row[], id = ID): Row {
  const row = rows.find((one) => one.id === id);
  if (!row) throw new Error('The list leaves it out');
  return row;
}

/** How pages write the times of an event. */
export const timesOf = (event: SocialEvent) => [
  eventDateRange(event.starts_at, event.duration_minutes, event.timezone),
  formatEventPeriod(event.starts_at, event.duration_minutes, event.timezone),
];
