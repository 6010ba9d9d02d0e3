/*
 * Shows the passport's map and aims its camera at the chosen place, at all explored land or at the
 * country. The target is worked out on each render, but the camera is sent there only when the map
 * has loaded, the place changes or focusRevision does. A new loading attempt mounts the map anew,
 * and a failure lays a message with a retry over it.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { Camera } from '@/components/map/Camera';
import { MapAppearance } from '@/components/map/MapAppearance';
import { MapFailure } from '@/components/map/MapFailure';
import type { CameraRef, CameraStop } from '@/components/map/mapProps';
import { MapView } from '@/components/map/MapView';
import { useMapLoading } from '@/components/map/useMapLoading';
import { SPACE } from '@/components/ui/tokens';
import { explorationBounds } from '@/lib/exploration/bounds';
import type { ExplorationCoverage, ExplorationPlace } from '@/lib/exploration/records';
import { STYLE_URLS } from '@/lib/map/mapStyles';

import { ExplorationLayer } from './ExplorationLayer';

const MARGIN = 28;
const PADDING = {
  paddingTop: MARGIN,
  paddingRight: MARGIN,
  paddingBottom: MARGIN,
  paddingLeft: MARGIN,
};
const MOVE_MS = 450;
/** The country as a whole, for a rider who has explored nothing yet. */
const COUNTRY: CameraStop = { centerCoordinate: [70, 58], zoomLevel: 3 };

function cameraFor(
  coverage: ExplorationCoverage | null,
  place: ExplorationPlace | undefined,
): CameraStop {
  // With a place, only its boundary is asked for, not the explored land. A place that gives no
  // bounds is shown by its centre at zoom 10; without a place and without bounds it is the
  // country.
  const bounds = explorationBounds(place ? place.boundary : coverage);
  const target = bounds
    ? { bounds, padding: PADDING }
    : place
      ? { centerCoordinate: place.center, zoomLevel: 10 }
      : COUNTRY;
  // Each aim also turns the map north up and lays it flat, whatever the rider did to it.
  return { ...target, heading: 0, pitch: 0 };
}

interface ExplorationMapProps {
  coverage: ExplorationCoverage | null;
  /** The camera shows it in place of all the explored land. */
  place: ExplorationPlace | undefined;
  /** Grows whenever the camera is to aim again. */
  focusRevision: number;
  onPlacePress: (placeId: string) => void;
}

/** The passport's own map: the explored land under its fog. */
export function ExplorationMap(props: ExplorationMapProps) {
  const { coverage, place, focusRevision, onPlacePress } = props;
  const camera = useRef<CameraRef>(null);
  const { attempt, hasFailed, retry, events } = useMapLoading(STYLE_URLS.exploration);
  // Holds the number of the attempt and not a flag, so isLoaded turns false by itself when a new
  // attempt begins.
  const [loadedAttempt, setLoadedAttempt] = useState(-1);
  const isLoaded = loadedAttempt === attempt;
  const target = cameraFor(coverage, place);

  const hasMoved = useRef(false);
  const aim = useEffectEvent(() => {
    // The first aim jumps there, later ones glide for 450 ms. A new attempt doesn't reset this, so
    // its map is aimed with the glide.
    const animationDuration = hasMoved.current ? MOVE_MS : 0;
    hasMoved.current = true;
    camera.current?.setCamera({ ...target, animationMode: 'easeTo', animationDuration });
  });
  // Land that is added while the rider looks around doesn't move the map.
  useEffect(() => {
    // A place chosen before the map has loaded isn't lost: the run after loading aims at the
    // latest target.
    if (isLoaded) aim();
  }, [isLoaded, place?.id, focusRevision]);

  return (
    <View style={StyleSheet.absoluteFill}>
      <MapView
        key={attempt}
        {...events}
        onDidFinishLoadingMap={() => {
          // This handler replaces the one spread from events, so that one has to be called here
          // for useMapLoading to learn of the load.
          events.onDidFinishLoadingMap?.();
          setLoadedAttempt(attempt);
        }}
        accessibilityLabel="Карта исследованной территории"
        styleURL={STYLE_URLS.exploration}
        projection="mercator"
        scrollsPage
        logoPosition={{ bottom: SPACE.s, left: SPACE.s }}
        attributionPosition={{ bottom: SPACE.s, right: SPACE.s }}
        style={StyleSheet.absoluteFill}
      >
        <MapAppearance mapStyle="exploration" />
        <Camera ref={camera} defaultSettings={target} />
        <ExplorationLayer
          id="passport-exploration"
          selectedPlaceId={place?.id}
          onPlacePress={onPlacePress}
        />
      </MapView>
      {hasFailed ? (
        <View accessibilityRole="alert" style={sheet.failure}>
          <MapFailure
            text="Не удалось загрузить карту. Места и прогресс доступны ниже."
            onRetry={retry}
          />
        </View>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  failure: { position: 'absolute', left: SPACE.m, right: SPACE.m, bottom: SPACE.m },
});
