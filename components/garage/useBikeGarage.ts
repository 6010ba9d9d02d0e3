import { useGarageStore } from '@/lib/garage/garageStore';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import { projectGarage } from '@/lib/garage/projection';

/** The log of one motorcycle and what it adds up to. */
export function useBikeGarage(bike: Motorcycle) {
  const all = useGarageStore((state) => state.events);
  const events = all.filter(
    ({ ownerId, motorcycleId }) => ownerId === bike.profile_id && motorcycleId === bike.id,
  );
  return { events, garage: projectGarage(events, bike) };
}
