/*
 * Offers a route by car to a point: a press opens an alert with two map services, and the choice
 * opens the link of that service. If the link can't be opened, an error appears with the
 * coordinates as selectable text. The pressed element is either the children or a standard button.
 * A point that isOnEarth rejects renders nothing.
 */
import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';
import { showAlert } from '@/lib/platform/alerts';
import { openUrl } from '@/lib/platform/links';
import { directionsUrl } from '@/lib/places/placeLinks';

/**
 * The keys are the destinations a caller may pass, so a new one needs only its title here to be
 * accepted.
 */
const QUESTIONS = {
  meeting: 'Доехать до встречи',
  place: 'Доехать до места выезда',
  area: 'Доехать до района катания',
} as const;

interface MeetingDirectionsProps extends GeoPoint {
  /** What is pressed; a button without it. */
  children?: ReactNode;
  destination?: keyof typeof QUESTIONS;
}

/** To copy into another navigator. */
export function coordinateText({ latitude, longitude }: GeoPoint): string {
  // Latitude comes first, the reverse of the map's order. Five decimals are about a metre:
  // 55.7558261 becomes 55.75583.
  return `${latitude.toFixed(5)}, ${longitude.toFixed(5)}`;
}

/** Asks for a map service and opens the way by car there. */
export function MeetingDirections({
  latitude,
  longitude,
  children,
  destination = 'meeting',
}: MeetingDirectionsProps) {
  const [failed, setFailed] = useState(false);
  const point = { latitude, longitude };
  // Stands after useState, so the hook runs even for a point that is turned down.
  if (!isOnEarth(point)) return null;

  const open = (service: 'yandex' | 'google') => {
    // Clears the failure of an earlier try, so the message doesn't stay while another service is
    // opening.
    setFailed(false);
    openUrl(directionsUrl(point, service)).catch(() => setFailed(true));
  };
  // For an area the alert warns that the route leads to a point of the area and not to the exact
  // meeting place.
  const ask = () =>
    showAlert(
      QUESTIONS[destination],
      destination === 'area'
        ? 'Маршрут к точке района. Точное место сбора уточните у организатора.'
        : 'Открыть автомобильный маршрут',
      [
        { text: 'Яндекс Карты', onPress: () => open('yandex') },
        { text: 'Google Карты', onPress: () => open('google') },
        { text: 'Отмена', style: 'cancel' },
      ],
    );
  return (
    <View style={sheet.block}>
      {children ? (
        <Tap
          accessibilityLabel="Выбрать навигатор"
          accessibilityHint="Открыть маршрут к отмеченной точке"
          onPress={ask}
        >
          {children}
        </Tap>
      ) : (
        <Button title="Доехать" icon="route" kind="secondary" onPress={ask} />
      )}
      {failed ? (
        <>
          <ErrorText
            small
            text="Не удалось открыть карты. Выберите другой сервис или скопируйте координаты в навигатор."
          />
          <Text selectable style={TYPE.body}>
            {coordinateText(point)}
          </Text>
        </>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({ block: { gap: SPACE.s } });
