/*
 * Lets the rider pick one point on a full-screen map by tapping, dragging the pin or taking the
 * device's position, and hands it over only on confirmation. The point is kept apart from the
 * camera target: a found position sets both, while a touch sets the point and drops the target.
 * The map runs through loading, ready and failed, and a reload mounts a new map under a higher
 * generation. Confirming needs a point, a ready map and no location search under way.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Camera } from '@/components/map/Camera';
import { MapAppearance } from '@/components/map/MapAppearance';
import { MapButton } from '@/components/map/MapButton';
import type { CameraRef } from '@/components/map/mapProps';
import { MapView } from '@/components/map/MapView';
import { PlacePin } from '@/components/map/PlacePin';
import { PointAnnotation } from '@/components/map/PointAnnotation';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { IconButton } from '@/components/ui/IconButton';
import { PageModal } from '@/components/ui/PageModal';
import { RADIUS, SCREEN_EDGE, SPACE, TYPE } from '@/components/ui/tokens';
import { useCloseOnBack } from '@/components/ui/useCloseOnBack';
import { COLORS } from '@/lib/config/palette';
import type { Coordinate, GeoPoint } from '@/lib/geo/coordinate';
import { STYLE_URLS } from '@/lib/map/mapStyles';
import { useMapLocation } from '@/lib/map/useMapLocation';
import { after } from '@/lib/platform/clock';
import { openAppSettings } from '@/lib/platform/links';
import { useRetryOnline } from '@/lib/platform/networkReturn';

const PLACE_ZOOM = 13;
const FLIGHT_MS = 400;
/**
 * Covers a map that reports neither success nor an error, which would otherwise stay in loading
 * forever.
 */
const MAP_TIMEOUT_MS = 20_000;
/**
 * The opening view when no initial point is given. Coordinates are longitude first, then latitude.
 */
const ALL_OF_RUSSIA = { centerCoordinate: [37.6, 55.75] as Coordinate, zoomLevel: 3 };

interface RideSearchPlacePickerProps {
  initial: GeoPoint | null;
  onConfirm: (point: GeoPoint) => void;
  onClose: () => void;
}

/**
 * Converts to the array order of the map; swapping the two would put the pin elsewhere on Earth.
 * The next function is its inverse.
 */
const at = ({ longitude, latitude }: GeoPoint): Coordinate => [longitude, latitude];

/**
 * Map events deliver plain number arrays, so a missing entry becomes NaN instead of undefined.
 * [37.6, 55.75] gives longitude 37.6 and latitude 55.75, and a third number is ignored.
 */
function pointOf([longitude = NaN, latitude = NaN]: readonly number[]): GeoPoint {
  return { longitude, latitude };
}

/** A map on which the rider says where to ride. Mount it to open it. */
export function RideSearchPlacePicker(props: RideSearchPlacePickerProps) {
  const { initial, onConfirm } = props;
  const insets = useSafeAreaInsets();
  const camera = useRef<CameraRef>(null);
  // The initial point is read on mount only; a later change of the prop moves neither the pin nor
  // the target.
  const [point, setPoint] = useState(initial);
  const [map, setMap] = useState<'loading' | 'ready' | 'failed'>('loading');
  const [generation, setGeneration] = useState(0);
  /** Where the camera goes as soon as there is a map. */
  const target = useRef(initial);

  const lookAtTarget = () => {
    // The target is null when no place was given or after the rider took over; the camera then
    // stays where it is.
    if (!target.current) return;
    camera.current?.setCamera({
      centerCoordinate: at(target.current),
      zoomLevel: PLACE_ZOOM,
      animationDuration: FLIGHT_MS,
    });
  };
  // A found position replaces the chosen point as well as the target, so the rider can confirm it
  // without touching the map.
  const location = useMapLocation((position) => {
    setPoint(position);
    target.current = position;
    // Before the map is ready the target simply waits, and the load handler flies there later.
    if (map === 'ready') lookAtTarget();
  });
  /** The rider's own finger counts for more than a position that is still being found. */
  const takeOver = () => {
    // Runs on every camera event of a gesture, hence the check: cancel is called only while a
    // search is under way.
    if (location.locating) location.cancel();
    // Without this, a map that finishes loading after the rider has moved it would jump away to
    // the old target.
    target.current = null;
  };
  const choose = (coordinates: readonly number[]) => {
    // Taking over comes first, so a position still being found can't overwrite the point set next.
    // Taps and the end of a pin drag both pass here.
    takeOver();
    setPoint(pointOf(coordinates));
  };
  // The close button, the modal's own request and the back action all end here, so each of them
  // cancels a location search before the parent hears of it.
  const close = () => {
    location.cancel();
    props.onClose();
  };
  useCloseOnBack(true, close);
  const reload = () => {
    setMap('loading');
    // The number is the MapView's key, so raising it discards the failed map and mounts a new one.
    // The chosen point lives outside the map and survives.
    setGeneration(generation + 1);
  };
  // Armed only in the failed state; the same reload also serves the button in the failure panel.
  useRetryOnline(map === 'failed', reload);
  // Each attempt gets its own 20 seconds, since generation is among the dependencies. What after
  // returns becomes the cleanup, which runs as soon as the map leaves loading or the picker
  // unmounts.
  useEffect(() => {
    if (map !== 'loading') return undefined;
    return after(MAP_TIMEOUT_MS, () => setMap('failed'));
  }, [map, generation]);

  // The blue ring is drawn only when a position is known, so the legend mentions it only then.
  const chosen = location.position
    ? 'Синяя — ваша позиция · оранжевая — место катания'
    : 'Оранжевая метка — место катания';
  return (
    <PageModal
      label="Где кататься?"
      statusBarTranslucent
      navigationBarTranslucent
      animationType="slide"
      onRequestClose={close}
    >
      <View style={[sheet.page, { paddingTop: insets.top }]}>
        <View style={sheet.header}>
          <View style={sheet.fill}>
            <Text accessibilityRole="header" style={TYPE.section}>
              Где кататься?
            </Text>
            <Text style={TYPE.caption}>Нажмите на карту или используйте свою позицию</Text>
          </View>
          <IconButton icon="close" label="Закрыть выбор места" onPress={close} />
        </View>
        <View style={sheet.fill}>
          <MapView
            key={generation}
            styleURL={STYLE_URLS.offroad}
            style={StyleSheet.absoluteFill}
            accessibilityLabel="Карта. Нажмите на нужную точку"
            onPress={({ geometry }) => choose(geometry.coordinates)}
            onCameraChanged={({ gestures }) => {
              // Camera flights started by code raise this event too; without the gesture check
              // they would clear the target and cancel the search themselves.
              if (gestures.isGestureActive) takeOver();
            }}
            onDidFinishLoadingMap={() => {
              // Also lifts a failed state: a map that loads after the time limit becomes usable
              // without a reload.
              setMap('ready');
              lookAtTarget();
            }}
            onMapLoadingError={() => setMap('failed')}
          >
            <MapAppearance mapStyle="offroad" />
            <Camera
              ref={camera}
              defaultSettings={
                initial ? { centerCoordinate: at(initial), zoomLevel: PLACE_ZOOM } : ALL_OF_RUSSIA
              }
            />
            {location.position ? (
              <PointAnnotation id="ride-search-my-position" coordinate={at(location.position)}>
                <View style={sheet.position} />
              </PointAnnotation>
            ) : null}
            {point ? (
              <PlacePin
                id="ride-search-place"
                coordinate={at(point)}
                draggable
                onDragEnd={({ geometry }) => choose(geometry.coordinates)}
              />
            ) : null}
          </MapView>
          {map === 'failed' ? (
            <View style={sheet.failure}>
              <ErrorText text="Карта не загрузилась. Проверьте подключение." />
              <Action title="Повторить загрузку" onPress={reload} />
            </View>
          ) : null}
          <MapButton
            icon="locate"
            label="Использовать мою позицию"
            busy={location.locating}
            onPress={() => void location.locate()}
            style={sheet.locate}
          />
        </View>
        <View style={[sheet.panel, { paddingBottom: Math.max(insets.bottom, SPACE.m) }]}>
          <Text accessibilityLiveRegion="polite" style={TYPE.caption}>
            {location.locating
              ? 'Определяем вашу позицию…'
              : point
                ? chosen
                : 'Выберите место на карте'}
          </Text>
          {location.error ? (
            <>
              <ErrorText text={location.error} />
              <Action
                title="Открыть настройки"
                onPress={() => void openAppSettings().catch(() => undefined)}
              />
            </>
          ) : null}
          <Button
            title="Кататься здесь"
            disabled={!point || location.locating || map !== 'ready'}
            onPress={() => {
              // Confirming doesn't close the picker; the parent unmounts it in onConfirm. The
              // check below repeats the button's disabled rule and narrows the type for the call.
              location.cancel();
              if (point) onConfirm(point);
            }}
          />
        </View>
      </View>
    </PageModal>
  );
}

/**
 * The fill style serves twice, for the heading beside the close button and for the map area, which
 * takes the height left between header and panel.
 */
const sheet = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.background },
  fill: { flex: 1 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: SCREEN_EDGE,
    paddingRight: SPACE.s,
    paddingVertical: SPACE.s,
  },
  // Wider than the place, which often lies in its middle.
  position: {
    width: 44,
    height: 44,
    borderRadius: 22,
    borderWidth: 4,
    borderColor: '#5AA9F5',
  },
  failure: {
    position: 'absolute',
    top: SPACE.m,
    left: SPACE.m,
    right: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  locate: { position: 'absolute', right: SPACE.m, bottom: SPACE.xxl },
  panel: { gap: SPACE.m, paddingHorizontal: SCREEN_EDGE, paddingTop: SPACE.m },
});
