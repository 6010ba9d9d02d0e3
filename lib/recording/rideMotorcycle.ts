import { mutateRideData, readRideData } from '@/lib/db/rideData';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

/* The motorcycle of the next ride. */

/** The chosen one, else the primary one, else the only one. Null leaves the choice to the rider. */
export function effectiveMotorcycle(
  own: readonly Motorcycle[],
  chosenId: string | null,
): Motorcycle | null {
  return (
    own.find(({ id }) => id === chosenId) ??
    own.find(({ is_primary }) => is_primary) ??
    (own.length === 1 ? own[0]! : null)
  );
}

const PREFERENCE = ['preferences', 'motorcycle'] as const;

/** The motorcycle that the rider last chose on this device. */
export async function readPreferredMotorcycle(accountId: string): Promise<string | null> {
  const id = await readRideData<unknown>(accountId, ...PREFERENCE);
  return typeof id === 'string' ? id : null;
}

export async function storePreferredMotorcycle(accountId: string, id: string): Promise<void> {
  await mutateRideData<string>(accountId, ...PREFERENCE, () => id);
}
