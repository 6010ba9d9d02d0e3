import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';
import {
  geocode,
  getCurrentPosition,
  hasGeocoder,
  hasServicesEnabled,
  requestForegroundPermission,
  reverseGeocode,
} from '@/lib/platform/location';
import { getNetworkState } from '@/lib/platform/network';
import { withinTime } from '@/lib/platform/timeLimit';

import { openCityDatabase } from './cityDatabase';
import { findTown, nearestTown, type Address } from './offlineGeocoder';
import { cleanText, placeLabel, type PickedPlace } from './pickedPlace';

const LOOKUP_TIMEOUT_MS = 12_000;

/** A location service failed or took too long. The message is for the rider, as all are here. */
export class LookupError extends Error {}

async function lookup<Result>(
  call: () => Promise<Result>,
  failure = 'Сервис определения места недоступен. Проверьте подключение и повторите.',
): Promise<Result> {
  try {
    return await withinTime(LOOKUP_TIMEOUT_MS, call(), () => {
      throw new LookupError(
        'Определение места заняло слишком много времени. Проверьте интернет и повторите.',
      );
    });
  } catch (error) {
    throw error instanceof LookupError ? error : new LookupError(failure);
  }
}

/** The device's geocoder asks a server, so without a network the app's own towns answer. */
async function canAskGeocoder(): Promise<boolean> {
  return hasGeocoder() && (await lookup(getNetworkState)).isConnected !== false;
}

async function allowGeocoder(): Promise<void> {
  if ((await lookup(requestForegroundPermission)).granted) return;
  throw new Error(
    'Для определения названия места Android требует доступ к геопозиции. Разрешите его в настройках приложения.',
  );
}

async function addressOf(point: GeoPoint): Promise<Address | null> {
  if (!(await canAskGeocoder())) {
    return lookup(async () => nearestTown(await openCityDatabase(), point));
  }
  await allowGeocoder();
  return (await lookup(() => reverseGeocode(point)))[0] ?? null;
}

export function placeFromAddress(
  point: GeoPoint,
  address: Address,
  allowArea = false,
): PickedPlace {
  if (!isOnEarth(point)) throw new Error('Выберите точку на карте ещё раз.');
  const city = cleanText(address.city);
  const region = cleanText(address.region);
  if (!region || (!city && !allowArea)) {
    throw new Error(
      'В этой точке не удалось определить город. Поставьте точку внутри ближайшего населённого пункта.',
    );
  }
  const country = cleanText(address.country) || null;
  const { latitude, longitude } = point;
  return { latitude, longitude, city, region, country, label: placeLabel(city, region) };
}

/** Names a point. */
export async function resolvePlace(point: GeoPoint, allowArea = false): Promise<PickedPlace> {
  const address = await addressOf(point);
  if (!address) {
    throw new Error(
      'Не удалось определить место. Проверьте интернет или выберите точку ближе к населённому пункту.',
    );
  }
  return placeFromAddress(point, address, allowArea);
}

/** Finds a town by its name. */
export async function searchPlace(name: string): Promise<GeoPoint> {
  const text = name.trim();
  if (text.length < 2) throw new Error('Введите хотя бы две буквы названия города.');
  let found: GeoPoint | null | undefined;
  if (await canAskGeocoder()) {
    await allowGeocoder();
    [found] = await lookup(() => geocode(text));
  } else {
    found = await lookup(async () => findTown(await openCityDatabase(), text));
  }
  if (!found) {
    throw new Error('Место не найдено. Добавьте название области или выберите точку на карте.');
  }
  return { latitude: found.latitude, longitude: found.longitude };
}

/** Where the device is now. */
export async function locateMap(): Promise<GeoPoint> {
  if (!(await lookup(requestForegroundPermission)).granted) {
    throw new Error(
      'Доступ к геопозиции выключен. Найдите город или выберите точку на карте вручную.',
    );
  }
  if (!(await lookup(hasServicesEnabled))) {
    throw new Error('Геолокация устройства выключена. Можно найти город по названию.');
  }
  const { latitude, longitude } = await lookup(
    () => getCurrentPosition('balanced'),
    'Не удалось определить геопозицию. Найдите город или поставьте точку вручную.',
  );
  return { latitude, longitude };
}
