/*
 * Gives the primary motorcycle of each seeded rider a history of garage events drawn from its
 * sessions, and gives the demo rider a second, electric one with its own history. All events are
 * gathered in one array and inserted together. The sessions have to be planted before, or the
 * histories are built from no rides.
 */
import type { Transaction } from '@electric-sql/pglite';

import type { GarageEvent } from '@/lib/garage/garageEvents';

import { electricHistory, garageHistory, type SeedRide } from './garage/history';

/* The riders of `01_riders.sql` have looked after their motorcycles since they joined. */

const TWO_STROKES = [1, 3, 6];
const SECOND_MOTORCYCLE = '5eed0004-0000-4000-8000-000000000001';

interface Garage {
  id: string;
  ownerId: string;
  rider: number;
  rides: SeedRide[];
}

export async function seed(tx: Transaction): Promise<void> {
  const nowMs = Date.now();
  // Dividing by 3600.0 keeps the fraction: 5400 seconds are 1.5 hours, where whole numbers would
  // give 1. The filter turns a motorcycle without sessions into an empty list instead of one ride
  // full of nulls.
  const { rows: garages } = await tx.query<Garage>(
    `select m.id, m.profile_id as "ownerId", right(m.profile_id::text, 12)::integer as rider,
       coalesce(json_agg(json_build_object(
         'id', s.id, 'hours', s.duration_sec / 3600.0,
         'finishedMs', floor(extract(epoch from s.finished_at) * 1000)
       ) order by s.finished_at) filter (where s.id is not null), '[]') as rides
     from public.motorcycles m left join public.sessions s on s.motorcycle_id = m.id
     where m.is_primary and m.profile_id::text like '5eed0000-%'
     group by m.id`,
  );
  const events: GarageEvent[] = garages.flatMap((garage) =>
    garageHistory(garage, TWO_STROKES.includes(garage.rider) ? '2T' : '4T', garage.rides, nowMs),
  );
  const demo = garages.find(({ rider }) => rider === 1);
  if (demo) {
    await tx.query(
      `insert into public.motorcycles (id, profile_id, brand, model, engine_kind, created_at)
       values ($1, $2, 'Surron', 'Light Bee X', 'electric', now() - interval '60 days')`,
      [SECOND_MOTORCYCLE, demo.ownerId],
    );
    events.push(...electricHistory({ ...demo, id: SECOND_MOTORCYCLE }, nowMs));
  }
  // The columns go in by position, so the select has to follow their order in the table. The
  // quotes keep the capitals in the names, which must match the JSON keys.
  await tx.query(
    `insert into public.garage_events
     select e.id, e."ownerId", e."motorcycleId", e.kind, e.payload, e."createdAt"
     from jsonb_to_recordset($1) as e (
       id uuid, "ownerId" uuid, "motorcycleId" uuid, kind text, payload jsonb, "createdAt" timestamptz)`,
    [JSON.stringify(events)],
  );
}
