import type { SupabaseClient } from '@supabase/supabase-js';

import type { ComputeClient } from '@/lib/exploration/compute/client';
import { foldedText } from '@/lib/exploration/fold';
import { parseActivity, parseSnapshot } from '@/lib/exploration/parsers';
import type {
  ExplorationActivity,
  ExplorationCatalog,
  ExplorationSnapshot,
} from '@/lib/exploration/records';

import { callService } from '../phone/accounts';

export interface DueAccount {
  readonly id: string;
  readonly revision: number;
  readonly healthConsent: boolean;
  readonly snapshot: ExplorationSnapshot | null;
}

interface MissingRide {
  readonly id: string;
  readonly startedAt: string;
  readonly endedAt: string;
}

type PointRow = [
  timestamp: number,
  lat: number,
  lng: number,
  speed: number | null,
  accuracy: number | null,
  segmentStart: 0 | 1,
];

/** Of 400,000 km. More would fill the memory that all accounts share. */
const MOST_CHARACTERS = 200_000_000;
const HOUR_MS = 3_600_000;

/** What the phone's own parser refuses isn't worth keeping here. */
function validActivity(value: unknown): ExplorationActivity | null {
  try {
    return parseActivity(value);
  } catch {
    return null;
  }
}

async function deriveRide(
  service: SupabaseClient,
  compute: ComputeClient,
  catalog: ExplorationCatalog,
  ride: MissingRide,
  guard: () => void,
): Promise<ExplorationActivity | null> {
  const rows = (await callService(service, 'exploration_ride_track', {
    p_ride: ride.id,
  })) as PointRow[];
  const points = rows.map(([timestamp, lat, lng, speed, accuracy, segmentStart]) => ({
    timestamp,
    lat,
    lng,
    speed: speed ?? 0,
    accuracy: accuracy ?? 0,
    segmentStart: segmentStart === 1,
  }));
  const track = { ...ride, id: `velq:${ride.id}`, source: 'velq', points } as const;
  return validActivity(await compute.deriveActivityInBackground(track, catalog, guard));
}

async function readActivities(
  service: SupabaseClient,
  { id, healthConsent }: DueAccount,
): Promise<ExplorationActivity[]> {
  const activities: ExplorationActivity[] = [];
  let characters = 0;
  let after = '';
  for (;;) {
    const page = (await callService(service, 'exploration_account_activities', {
      p_account: id,
      p_after: after,
    })) as ExplorationActivity[];
    if (page.length === 0) return activities;
    after = page.at(-1)!.id;
    for (const sent of page) {
      const activity = validActivity(sent);
      if (!activity || (activity.source !== 'velq' && !healthConsent)) continue;
      characters += foldedText(activity)!.length;
      if (characters > MOST_CHARACTERS) throw new Error('The history is too long');
      activities.push(activity);
    }
  }
}

/**
 * Brings one rider's explored land up to date. What is derived stays when the rest fails. `guard`
 * throws when the job has to end.
 */
export async function exploreAccount(
  service: SupabaseClient,
  compute: ComputeClient,
  catalog: ExplorationCatalog,
  account: DueAccount,
  guard: () => void,
): Promise<void> {
  const rides = (await callService(service, 'exploration_missing_rides', {
    p_account: account.id,
  })) as MissingRide[];
  let hasLeftOut = false;
  for (const ride of rides) {
    const activity = await deriveRide(service, compute, catalog, ride, guard);
    if (activity) {
      const kept = { p_account: account.id, p_activity: activity };
      await callService(service, 'exploration_keep_activity', kept);
    }
    hasLeftOut ||= activity === null;
  }
  const activities = await readActivities(service, account);
  const snapshot = await compute.buildSnapshotInBackground(
    activities,
    catalog,
    guard,
    account.snapshot,
  );
  await callService(service, 'exploration_confirm', {
    p_account: account.id,
    p_revision: account.revision,
    p_snapshot: parseSnapshot(snapshot),
    p_again_at: hasLeftOut ? new Date(Date.now() + HOUR_MS).toISOString() : null,
  });
}
