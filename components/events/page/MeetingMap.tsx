/*
 * Shows a still map with a flag on the point, wrapped in MeetingDirections, so a press on the
 * picture asks for a navigator. The map takes no touches and is hidden from screen readers, as the
 * wrapper reacts and speaks for it. useMapLoading follows the loading through the events spread
 * onto the map; after a failure a retry button and the coordinates appear below.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Camera } from '@/components/map/Camera';
import { MapAppearance } from '@/components/map/MapAppearance';
import { MapView } from '@/components/map/MapView';
import { MarkerView } from '@/components/map/MarkerView';
import { useMapLoading } from '@/components/map/useMapLoading';
import { MeetingFlag } from '@/components/events/MeetingFlag';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { isOnEarth, type Coordinate, type GeoPoint } from '@/lib/geo/coordinate';
import { STYLE_URLS } from '@/lib/map/mapStyles';

import { coordinateText, MeetingDirections } from './MeetingDirections';

interface MeetingMapProps extends GeoPoint {
  /** Stands under the flag. */
  label?: string;
  /** Only the company knows this point. */
  privatePoint?: boolean;
  /** The point stands for an area. */
  approximate?: boolean;
}

const ZOOM = 15;

/** Where riders meet, as a picture; a touch shows the way there. */
export function MeetingMap({
  latitude,
  longitude,
  label = 'Сбор',
  privatePoint = true,
  approximate = false,
}: MeetingMapProps) {
  // Called before the early return, as hooks must be. The attempt is the key of MapView: when it
  // changes, React discards the old map and mounts a new one, which starts loading afresh.
  const { attempt, hasFailed, retry, events } = useMapLoading(STYLE_URLS.offroad);
  const point = { latitude, longitude };
  // MeetingDirections makes the same check, but only for its own content; this one also keeps the
  // error block and the coordinates from showing.
  if (!isOnEarth(point)) return null;

  // The map wants longitude first, unlike coordinateText, which prints latitude first. Swapping
  // them would move the flag elsewhere.
  const centre: Coordinate = [longitude, latitude];
  // Being approximate outranks being private: a private but approximate point is an 'area', a
  // private exact one a 'meeting' and a public exact one a 'place'.
  const destination = approximate ? 'area' : privatePoint ? 'meeting' : 'place';
  return (
    <View style={sheet.block}>
      <MeetingDirections {...point} destination={destination}>
        <View
          pointerEvents="none"
          aria-hidden
          importantForAccessibility="no-hide-descendants"
          style={sheet.frame}
        >
          <MapView
            key={attempt}
            styleURL={STYLE_URLS.offroad}
            scrollEnabled={false}
            zoomEnabled={false}
            rotateEnabled={false}
            pitchEnabled={false}
            {...events}
            style={sheet.map}
          >
            <MapAppearance mapStyle="offroad" />
            <Camera defaultSettings={{ centerCoordinate: centre, zoomLevel: ZOOM }} />
            <MarkerView coordinate={centre} anchor={{ x: 0.5, y: 1 }} allowOverlap>
              <MeetingFlag label={label} />
            </MarkerView>
          </MapView>
        </View>
      </MeetingDirections>
      {hasFailed ? (
        <>
          <ErrorText small text="Карта не загрузилась. Проверьте подключение." />
          <Button
            title="Повторить загрузку карты"
            icon="refresh"
            kind="secondary"
            onPress={retry}
          />
          <Text selectable style={TYPE.body}>{`Координаты: ${coordinateText(point)}`}</Text>
        </>
      ) : null}
    </View>
  );
}

/**
 * The map fills its parent through flex, so the fixed height of the frame is what gives it a size.
 * The hidden overflow cuts it to the rounded corners.
 */
const sheet = StyleSheet.create({
  block: { gap: SPACE.s },
  frame: {
    height: 200,
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    backgroundColor: COLORS.surface,
  },
  map: { flex: 1 },
});
