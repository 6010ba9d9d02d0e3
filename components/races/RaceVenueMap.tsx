/*
 * Draws a still map with a pin at the race's point, and a link that opens the same place by its
 * address. The outer component decides whether there is a point at all, and the inner one follows
 * the loading of the map. That goes from loading to ready or error, and a failed map is mounted
 * again through a counter in its key once the retry hook calls back.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Camera } from '@/components/map/Camera';
import { MapAppearance } from '@/components/map/MapAppearance';
import { MapView } from '@/components/map/MapView';
import { PointAnnotation } from '@/components/map/PointAnnotation';
import { Icon } from '@/components/ui/Icon';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Coordinate } from '@/lib/geo/coordinate';
import { STYLE_URLS } from '@/lib/map/mapStyles';
import { after } from '@/lib/platform/clock';
import type { Race, RaceCoordinates } from '@/lib/races/race';
import { raceMapUrl } from '@/lib/races/raceLocations';
import { useRetryOnline } from '@/lib/platform/networkReturn';

import { RaceLink } from './RaceLink';

/**
 * How long a map may stay in loading before the notice says that it failed: 15 seconds.
 */
const PATIENCE_MS = 15_000;

interface RaceVenueMapProps {
  race: Race;
  onOpenUrl: (url: string) => void;
}

/** Where the race is held, as a picture; nothing while nobody knows. */
export function RaceVenueMap({ race, onOpenUrl }: RaceVenueMapProps) {
  const point = race.coordinates;
  // The map's hooks live in VenueMap, so leaving early here does not change the order of hooks
  // between renders.
  if (!point) return null;
  // The key holds the point, so when a race's coordinates change, the map is mounted anew with its
  // state back at loading. The camera gets the centre only as a default setting and is not told to
  // move later.
  return (
    <View>
      <VenueMap key={`${race.id} ${point.latitude} ${point.longitude}`} race={race} point={point} />
      {point.precision === 'locality' ? (
        <Text style={sheet.remark}>Примерное место. Точный въезд уточните у организатора.</Text>
      ) : null}
      <RaceLink
        title="Открыть на карте"
        label="Открыть место гонки на карте"
        onPress={() => onOpenUrl(raceMapUrl(race))}
      />
    </View>
  );
}

function VenueMap({ race, point }: { race: Race; point: RaceCoordinates }) {
  const [state, setState] = useState<'loading' | 'ready' | 'error'>('loading');
  // The timer runs only in loading. What after() returns serves as the effect's cleanup, so
  // reaching ready or error, or unmounting, ends the wait. A retry sets loading again and thereby
  // starts a new full wait.
  useEffect(
    () => (state === 'loading' ? after(PATIENCE_MS, () => setState('error')) : undefined),
    [state],
  );
  // Serves as the MapView's key: going from 0 to 1 throws the failed view away and mounts a new
  // one, which loads the style from the start.
  const [attempt, setAttempt] = useState(0);
  // Armed only in error. Both steps are needed: the state brings back the loading notice and its
  // timer, the counter replaces the view.
  useRetryOnline(state === 'error', () => {
    setState('loading');
    setAttempt(attempt + 1);
  });
  // Longitude comes first in a Coordinate, the reverse of the usual spoken order; swapped numbers
  // would put the pin elsewhere.
  const centre: Coordinate = [point.longitude, point.latitude];
  return (
    <View style={sheet.frame}>
      <MapView
        key={attempt}
        styleURL={STYLE_URLS.offroad}
        scrollEnabled={false}
        zoomEnabled={false}
        rotateEnabled={false}
        pitchEnabled={false}
        logoEnabled
        attributionEnabled
        // It may still come after the wait.
        onDidFinishLoadingMap={() => setState('ready')}
        onMapLoadingError={() => setState('error')}
        style={sheet.map}
      >
        <MapAppearance mapStyle="offroad" />
        <Camera
          defaultSettings={{
            centerCoordinate: centre,
            zoomLevel: point.precision === 'published_pin' ? 12.5 : 10,
          }}
        />
        <PointAnnotation
          id={`race-venue-${race.id}`}
          coordinate={centre}
          anchor={{ x: 0.5, y: 0.5 }}
        >
          <View style={sheet.pin}>
            <Icon name="place" size={18} />
          </View>
        </PointAnnotation>
      </MapView>
      {state === 'ready' ? null : (
        <View pointerEvents="none" style={sheet.notice}>
          <Text style={sheet.noticeText}>
            {state === 'loading' ? 'Загружаем карту…' : 'Карта не загрузилась'}
          </Text>
        </View>
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  frame: {
    height: 210,
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    backgroundColor: COLORS.surface,
  },
  map: { flex: 1 },
  pin: {
    width: 38,
    height: 38,
    borderRadius: 19,
    borderWidth: 3,
    borderColor: '#FFFFFF',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.accent,
  },
  notice: {
    position: 'absolute',
    top: SPACE.m,
    alignSelf: 'center',
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.background,
  },
  noticeText: { ...TYPE.caption, color: COLORS.text },
  remark: { ...TYPE.caption, marginTop: SPACE.s },
});
