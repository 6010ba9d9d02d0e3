import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Camera } from '@/components/map/Camera';
import { MapAppearance } from '@/components/map/MapAppearance';
import type { CameraRef } from '@/components/map/mapProps';
import { MapView } from '@/components/map/MapView';
import { PlacePin } from '@/components/map/PlacePin';
import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Coordinate, GeoPoint } from '@/lib/geo/coordinate';
import { STYLE_URLS } from '@/lib/map/mapStyles';
import { locateMap } from '@/lib/search/placeLookup';

interface PointPickerProps {
  latitude?: number | null;
  longitude?: number | null;
  /** Twice null when the point is taken away. */
  onChange: (latitude: number | null, longitude: number | null) => void;
  /** Only the company of an event will see it. */
  privatePoint?: boolean;
  disabled?: boolean;
  label?: string;
  initiallyOpen?: boolean;
  /** Where the map opens as long as there is no point. */
  near?: GeoPoint | null;
}

const POINT_ZOOM = 12;
const TOWN_ZOOM = 10;
const FIRST_VIEW = { centerCoordinate: [37.6, 55.75] as Coordinate, zoomLevel: 3 };
const PRIVATE_COLOR = '#0A84FF';

/** One exact point, or none, on a small map within the page. The rider sets it, never the GPS. */
export function PointPicker({
  latitude,
  longitude,
  onChange,
  privatePoint = false,
  disabled = false,
  label = privatePoint ? 'Точка сбора · только участникам' : 'Место выезда · видно всем',
  initiallyOpen = false,
  near,
}: PointPickerProps) {
  const camera = useRef<CameraRef>(null);
  const [isOpen, setIsOpen] = useState(initiallyOpen);
  const [error, setError] = useState('');
  /** Whatever the rider does meanwhile makes a late position worthless. */
  const request = useRef(0);
  const hasPoint = latitude != null && longitude != null;

  useEffect(() => {
    if (!isOpen || latitude == null || longitude == null) return;
    camera.current?.setCamera({
      centerCoordinate: [longitude, latitude],
      zoomLevel: POINT_ZOOM,
      animationDuration: 300,
      animationMode: 'flyTo',
    });
  }, [isOpen, latitude, longitude]);
  useEffect(
    () => () => {
      request.current += 1;
    },
    [],
  );

  const choose = ({ geometry }: { geometry: { type: string; coordinates: number[] } }) => {
    request.current += 1;
    const [chosenLongitude, chosenLatitude] = geometry.coordinates;
    if (disabled || geometry.type !== 'Point') return;
    onChange(chosenLatitude!, chosenLongitude!);
  };
  const locate = async () => {
    request.current += 1;
    const current = request.current;
    setError('');
    try {
      const position = await locateMap();
      if (current !== request.current) return;
      camera.current?.setCamera({
        centerCoordinate: [position.longitude, position.latitude],
        zoomLevel: POINT_ZOOM,
        animationDuration: 500,
      });
    } catch {
      if (current === request.current) {
        setError('GPS недоступен. Выберите точку на карте вручную.');
      }
    }
  };
  const openTitle = hasPoint ? 'Изменить точку на карте' : 'Выбрать точку на карте';
  return (
    <View style={sheet.picker}>
      <Text style={TYPE.strong}>{label}</Text>
      <Text style={[TYPE.caption, TABULAR]}>
        {hasPoint
          ? `${latitude.toFixed(5)}, ${longitude.toFixed(5)}`
          : 'Точка не выбрана. Её можно добавить по желанию.'}
      </Text>
      <Action
        title={isOpen ? 'Скрыть карту' : openTitle}
        disabled={disabled}
        onPress={() => {
          request.current += 1;
          setIsOpen(!isOpen);
        }}
      />
      {isOpen ? (
        <>
          <Text style={TYPE.caption}>
            Нажмите место или перетащите точку на карте. GPS только перемещает камеру; точку
            выбираете вы.
          </Text>
          <View style={sheet.map}>
            <MapView
              styleURL={STYLE_URLS.offroad}
              style={StyleSheet.absoluteFill}
              requestDisallowInterceptTouchEvent
              accessibilityLabel="Карта. Нажмите на нужную точку"
              onPress={choose}
            >
              <MapAppearance mapStyle="offroad" />
              <Camera
                ref={camera}
                defaultSettings={
                  hasPoint
                    ? { centerCoordinate: [longitude, latitude], zoomLevel: POINT_ZOOM }
                    : near
                      ? { centerCoordinate: [near.longitude, near.latitude], zoomLevel: TOWN_ZOOM }
                      : FIRST_VIEW
                }
              />
              {hasPoint ? (
                <PlacePin
                  id="picked-point"
                  coordinate={[longitude, latitude]}
                  color={privatePoint ? PRIVATE_COLOR : undefined}
                  draggable={!disabled}
                  onDragEnd={choose}
                />
              ) : null}
            </MapView>
          </View>
          <Action
            title="Переместиться к моей позиции"
            disabled={disabled}
            onPress={() => void locate()}
          />
        </>
      ) : null}
      {hasPoint ? (
        <Action title="Убрать точку" disabled={disabled} onPress={() => onChange(null, null)} />
      ) : null}
      <ErrorText small text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  picker: { gap: SPACE.xs },
  map: {
    height: 260,
    marginTop: SPACE.xs,
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    backgroundColor: COLORS.surfaceLight,
  },
});
