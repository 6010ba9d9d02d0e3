/*
 * Carries out what a rider can do with a place: get directions, call, open its site or mail, and
 * find their own position to sort by distance. Contact actions turn the raw text of a place into
 * links through `placeLinks`, then open them by way of `openLink` or explain in an alert why they
 * can't. `requestPlaceLocation` works differently: it shows nothing itself and throws errors whose
 * messages are meant for the rider. It asks for permission first and looks for a position only
 * once that is granted.
 */
import { ownWords } from '@/lib/backend/failureText';
import { showAlert } from '@/lib/platform/alerts';
import { openUrl } from '@/lib/platform/links';
import {
  getCurrentPosition,
  getLastKnownPosition,
  requestForegroundPermission,
} from '@/lib/platform/location';
import { withinTime } from '@/lib/platform/timeLimit';

import type { Place } from './place';
import { directionsUrl, emailUrl, phoneNumbers, safeWebsiteUrl } from './placeLinks';

export interface PlaceOrigin {
  latitude: number;
  longitude: number;
}

/**
 * A failed opening ends in an alert instead of a rejection, which is why the button handlers can
 * drop the promise with `void`.
 */
async function openLink(url: string): Promise<void> {
  try {
    await openUrl(url);
  } catch {
    showAlert('Не удалось открыть', 'Проверьте подключение и наличие подходящего приложения.');
  }
}

/** Settles once the rider has been asked which map to use. */
export async function openDirections(place: Place): Promise<void> {
  // The link is built when the button is pressed, for the chosen map alone.
  const button = (text: string, provider: 'yandex' | 'google') => ({
    text,
    onPress: () => void openLink(directionsUrl(place, provider)),
  });
  showAlert(
    'Добраться до места',
    'Маршрут ведёт к отмеченной точке. Последний подъезд и въезд уточните у организаторов.',
    [
      button('Яндекс Карты', 'yandex'),
      button('Google Карты', 'google'),
      { text: 'Отмена', style: 'cancel' },
    ],
  );
}

export async function callPlacePhone({ phone }: Place): Promise<void> {
  const numbers = phoneNumbers(phone);
  // Undefined when the text yields no number. Otherwise it is the first one, dialled at once if
  // there is no second.
  const [only] = numbers;
  if (only === undefined) {
    showAlert('Телефон не указан', 'Контакты можно проверить по ссылкам на источники в карточке.');
  } else if (numbers.length === 1) {
    await openLink(`tel:${only}`);
  } else {
    // An alert of the phone has room for three buttons.
    showAlert('Выберите телефон', phone ?? '', [
      ...numbers.slice(0, 2).map((number) => ({
        text: number,
        onPress: () => void openLink(`tel:${number}`),
      })),
      { text: 'Отмена', style: 'cancel' },
    ]);
  }
}

export async function openPlaceWebsite(text: string | null): Promise<void> {
  const url = safeWebsiteUrl(text);
  if (url) await openLink(url);
  else showAlert('Ссылка недоступна', 'В источнике нет корректного адреса сайта.');
}

export async function openPlaceEmail(text: string | null): Promise<void> {
  const url = emailUrl(text);
  if (url) await openLink(url);
  else showAlert('Адрес недоступен', 'Проверьте электронную почту в источнике.');
}

/**
 * A position up to a minute old and accurate to 1000 m will do for sorting by distance and spares
 * the wait. Without one, a new position is requested.
 */
async function findPosition() {
  return (
    (await getLastKnownPosition({ maxAgeMs: 60_000, requiredAccuracyM: 1000 })) ??
    (await getCurrentPosition('balanced'))
  );
}

/** Where the rider is, or an error whose message says why that can't be told. */
export async function requestPlaceLocation(): Promise<PlaceOrigin> {
  // A request that fails is told apart from a refusal, which comes back as an answer and is
  // handled below.
  const permission = await requestForegroundPermission().catch(() => {
    throw new Error(
      'Не удалось запросить геопозицию. Проверьте разрешения приложения в настройках телефона.',
    );
  });
  // The advice depends on whether the system would show its question again: if not, just the
  // settings can help.
  if (!permission.granted) {
    throw new Error(
      permission.canAskAgain
        ? 'Разрешите геопозицию, чтобы отсортировать места по расстоянию. Поиск по названию доступен и без неё.'
        : 'Геопозиция выключена для приложения. Разрешите её в настройках телефона или найдите нужный город через поиск.',
    );
  }
  // Not awaited here, so that the time limit below covers both lookups. Errors get their text for
  // the rider at this point, and the timeout brings its own.
  const position = findPosition().catch((error: unknown) => {
    throw new Error(
      ownWords(
        error,
        'Не удалось определить позицию. Проверьте, включена ли геопозиция на телефоне.',
      ),
    );
  });
  // The 15 seconds start after the permission is settled, so a rider who thinks it over doesn't
  // use them up.
  const { latitude, longitude } = await withinTime(15_000, position, () => {
    throw new Error(
      'Не удалось определить позицию. Попробуйте на открытом месте или найдите город через поиск.',
    );
  });
  return { latitude, longitude };
}
