import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';

/** How old a position may be and still say where the rider is. */
const FRESH_MS = 30_000;

/** A measured position that is fresh, somewhere on earth, and knows how accurate it is. */
export function isUsableFix(
  fix: GeoPoint & { timestamp?: number; accuracy?: number | null },
  now: number,
  worstAccuracyM = Infinity,
): boolean {
  const age = now - (fix.timestamp ?? NaN);
  const accuracy = fix.accuracy ?? NaN;
  return (
    age >= 0 &&
    age <= FRESH_MS &&
    Number.isFinite(accuracy) &&
    accuracy >= 0 &&
    accuracy <= worstAccuracyM &&
    isOnEarth(fix)
  );
}
