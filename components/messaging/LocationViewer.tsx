/*
 * Shows a received map point as a heading, its coordinates, a map with a pin and a row of actions.
 * All of it comes from the one payload, so nothing is loaded here except the map itself. The
 * coordinates can be copied or handed to an external map page, which keeps the point usable when
 * the map does not draw.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Camera } from '@/components/map/Camera';
import { MapAppearance } from '@/components/map/MapAppearance';
import { MapView } from '@/components/map/MapView';
import { PlacePin } from '@/components/map/PlacePin';
import { Button } from '@/components/ui/Button';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { PAGE, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Coordinate } from '@/lib/geo/coordinate';
import { STYLE_URLS } from '@/lib/map/mapStyles';
import type { LocationPayload } from '@/lib/messaging/messagePayload';
import { showAlert } from '@/lib/platform/alerts';
import { copyText } from '@/lib/platform/clipboard';
import { openUrl } from '@/lib/platform/links';

interface LocationViewerProps {
  point: LocationPayload;
  onClose: () => void;
}

/** A point that somebody sent, over the whole screen. */
export function LocationViewer({ point, onClose }: LocationViewerProps) {
  // The overlay covers the whole screen, so the notch and the home bar are kept clear by adding
  // these insets to the normal padding.
  const insets = useSafeAreaInsets();
  // The visible text is rounded to six decimals, while the copy button uses the raw numbers: 55.75
  // is shown as 55.750000 and copied as 55.75.
  const { latitude, longitude, label } = point;
  // With `||` an empty label gets the fallback as well as a missing one. The same title names the
  // modal for screen readers.
  const title = label || 'Метка на карте';
  // Map components take longitude first, whereas the text, the copied string and the search query
  // put latitude first. Swapping the two here would move both the camera and the pin.
  const place: Coordinate = [longitude, latitude];
  const navigate = () => {
    // The comma has to be escaped inside a query value: 55.75,37.61 becomes 55.75%2C37.61.
    const query = encodeURIComponent(`${latitude},${longitude}`);
    // A rejected promise ends in an alert, so the tap does not fail silently or leave an unhandled
    // rejection.
    openUrl(`https://www.google.com/maps/search/?api=1&query=${query}`).catch(() =>
      showAlert('Не удалось открыть карты'),
    );
  };
  return (
    <OverlayModal label={title} onRequestClose={onClose} backdropColor={COLORS.background}>
      <View
        accessibilityViewIsModal
        style={[
          sheet.screen,
          { paddingTop: insets.top + SPACE.m, paddingBottom: insets.bottom + SPACE.m },
        ]}
      >
        <View style={sheet.head}>
          <Text accessibilityRole="header" style={TYPE.section}>
            {title}
          </Text>
          <Text selectable style={[TYPE.body, TABULAR]}>
            {latitude.toFixed(6)}, {longitude.toFixed(6)}
          </Text>
        </View>
        <View style={sheet.map}>
          <MapView
            styleURL={STYLE_URLS.offroad}
            style={StyleSheet.absoluteFill}
            accessibilityLabel="Карта с меткой"
          >
            <MapAppearance mapStyle="offroad" />
            <Camera defaultSettings={{ centerCoordinate: place, zoomLevel: 14 }} />
            <PlacePin id="message-point" coordinate={place} />
          </MapView>
        </View>
        <View style={sheet.foot}>
          <Text style={TYPE.caption}>Если карта не загрузилась, координаты можно скопировать.</Text>
          <Button
            title="Скопировать координаты"
            icon="copy"
            kind="secondary"
            onPress={() => void copyText(`${latitude}, ${longitude}`)}
          />
          <Button title="Открыть навигацию" icon="external" kind="secondary" onPress={navigate} />
          <Button title="Вернуться в чат" onPress={onClose} />
        </View>
      </View>
    </OverlayModal>
  );
}

/**
 * The map view is absolutely positioned and has no height of its own. It fills the `map` box,
 * which takes what the head and the foot leave over.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, gap: SPACE.m, backgroundColor: COLORS.background },
  head: { ...PAGE, gap: SPACE.xs },
  map: { flex: 1, backgroundColor: COLORS.surface },
  foot: { ...PAGE, gap: SPACE.s },
});
