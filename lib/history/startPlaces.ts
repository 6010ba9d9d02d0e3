import { captureAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import type { GeoPoint } from '@/lib/geo/coordinate';
import { keyValue } from '@/lib/platform/keyValue';
import { getForegroundPermission, hasGeocoder, reverseGeocode } from '@/lib/platform/location';
import { getNetworkState } from '@/lib/platform/network';
import { takeTurns } from '@/lib/platform/turns';
import { openCityDatabase } from '@/lib/search/cityDatabase';
import { nearestTown } from '@/lib/search/offlineGeocoder';
import { cleanText, placeLabel } from '@/lib/search/pickedPlace';

import { validStartPoint } from './startPoint';

/*
 * Names for the places where rides began. Each place is looked up once for an account and then
 * known for good, unless its name was only a guess.
 */

interface PlaceAddress {
  city?: string | null;
  district?: string | null;
  subregion?: string | null;
  region?: string | null;
}

/** "Коломна, Московская область"; null for an address that names nothing. */
export function historyPlaceName(address: PlaceAddress): string | null {
  const { city, district, subregion, region } = address;
  const place = [city, district, subregion].find((name) => cleanText(name));
  return placeLabel(place, region) || null;
}

/** Geocoders refuse many questions at once, so the whole app asks one after another. */
const lookupInTurn = takeTurns();

/**
 * The name of the place, or null while there is none. It gives up, without asking or storing
 * anything more, once `isWanted` says no or the account has changed.
 */
export async function resolveHistoryPlace(
  ownerId: string,
  point: GeoPoint | null | undefined,
  isWanted: () => boolean,
): Promise<string | null> {
  if (!validStartPoint(point) || getSocialAuthIdentity() !== ownerId) return null;
  const account = captureAccount(ownerId);
  const isCurrent = () => isWanted() && account.isCurrent();
  if (!isCurrent()) return null;

  const key = `ride-start-place-v1:${ownerId}:${point.latitude}:${point.longitude}`;
  const readKnown = () => keyValue.getItem(key).catch(() => null);
  const known = await readKnown();
  if (!isCurrent()) return null;
  if (known) return known;

  return lookupInTurn(async () => {
    if (!isCurrent()) return null;
    // The lookup before this one may have been for the same place.
    const found = await readKnown();
    if (!isCurrent()) return null;
    if (found) return found;
    const answer = await askGeocoder(point, isCurrent).catch(() => null);
    if (!answer || !isCurrent()) return null;
    const name = historyPlaceName(answer.address);
    if (name && !answer.isGuess) await keyValue.setItem(key, name).catch(() => undefined);
    return isCurrent() ? name : null;
  });
}

/**
 * The device's geocoder needs a permission, for which nobody is asked here, and a network. Without
 * either a geocoder or a network the app's own towns answer. The nearest one may be 50 km away, so
 * a device that has a geocoder asks it another time.
 */
async function askGeocoder(
  point: GeoPoint,
  isCurrent: () => boolean,
): Promise<{ address: PlaceAddress; isGuess: boolean } | null> {
  const isGuess = hasGeocoder();
  if (isGuess) {
    if (!(await getForegroundPermission()).granted) return null;
    if ((await getNetworkState()).isConnected !== false) {
      if (!isCurrent()) return null;
      const [address] = await reverseGeocode(point);
      return address ? { address, isGuess: false } : null;
    }
  }
  const towns = await openCityDatabase();
  if (!isCurrent()) return null;
  const address = await nearestTown(towns, point);
  return address && { address, isGuess };
}
