import { storableJson } from '@/lib/backend/storableJson';
import type { LocalSession } from '@/lib/db/localSession';
import { randomUuid } from '@/lib/platform/crypto';
import { instantOf } from '@/lib/time/calendar';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

import type { GarageEvent, GarageEventInput } from './garageEvents';
import { freezeTemplateTasks } from './projection';
import { isGarageEvent } from './validateGarageEvent';

/** The general plans are for combustion engines. */
export function isForCombustion({ kind, payload }: GarageEventInput): boolean {
  if (kind === 'template') return true;
  if (kind === 'settings') return payload.engineType !== null || payload.fuelSystem !== null;
  return kind === 'task' && payload.source === 'template' && payload.enabled;
}

function storableInput(typed: GarageEventInput): GarageEventInput {
  const json = JSON.stringify(typed);
  const storable = storableJson(json);
  return storable === json ? typed : (JSON.parse(storable) as GarageEventInput);
}

/**
 * Makes events of what a form hands over. They come after everything known of the motorcycle, even
 * when another phone's clock runs ahead of this one's. A template brings its tasks along.
 */
export function stampEvents(
  { id: motorcycleId, profile_id: ownerId }: Pick<Motorcycle, 'id' | 'profile_id'>,
  inputs: readonly GarageEventInput[],
  earlier: readonly GarageEvent[],
  nowMs: number,
): GarageEvent[] {
  const baseMs = earlier.reduce(
    (latest, { createdAt }) => Math.max(latest, instantOf(createdAt)! + 1),
    nowMs,
  );
  const batch: GarageEvent[] = [];
  const add = (typed: GarageEventInput) => {
    const input = storableInput(typed);
    const createdAt = new Date(baseMs + batch.length).toISOString();
    const event = { ...input, id: randomUuid(), ownerId, motorcycleId, createdAt };
    batch.push(event);
    return event;
  };
  for (const input of inputs) {
    const before = [...earlier, ...batch];
    const event = add(input);
    for (const payload of freezeTemplateTasks(before, event)) add({ kind: 'task', payload });
  }
  return batch;
}

/** The engine time of finished rides that the log doesn't hold yet; each keeps the ride's id. */
export function rideUsages(
  accountId: string,
  rides: readonly LocalSession[],
  motorcycles: readonly Motorcycle[],
  events: readonly GarageEvent[],
): GarageEvent[] {
  const known = new Set(events.map(({ id }) => id));
  const garage = new Set(motorcycles.map(({ id }) => id));
  return rides.flatMap(({ id, ownerId, motorcycleId, finishedAt, durationSec }) => {
    const isNew = ownerId === accountId && !known.has(id);
    if (!isNew || !motorcycleId || !garage.has(motorcycleId)) return [];
    if (finishedAt === null || durationSec === null) return [];
    const usage: GarageEvent = {
      id,
      ownerId,
      motorcycleId,
      createdAt: finishedAt,
      kind: 'usage',
      payload: { hours: durationSec / 3600, endedAt: finishedAt, source: 'ride', sessionId: id },
    };
    return isGarageEvent(usage) ? [usage] : [];
  });
}
