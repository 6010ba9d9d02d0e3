import { useEffect, useState, type Ref } from 'react';
import { StyleSheet, View } from 'react-native';

import { ExplorationLayer } from '@/components/exploration/ExplorationLayer';
import { Camera } from '@/components/map/Camera';
import { LineLayer } from '@/components/map/LineLayer';
import { MapAppearance } from '@/components/map/MapAppearance';
import { MapFailure } from '@/components/map/MapFailure';
import type { CameraRef } from '@/components/map/mapProps';
import { MapView } from '@/components/map/MapView';
import { ShapeSource } from '@/components/map/ShapeSource';
import { useMapLoading } from '@/components/map/useMapLoading';
import { SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { STYLE_URLS, type MapStyleKey } from '@/lib/map/mapStyles';
import { after } from '@/lib/platform/clock';
import type { RideTrack } from '@/lib/session/rideTrack';

import { FinishMarker, RiderMarker, StartMarker } from './TrackMarkers';
import { TrackSketch } from './TrackSketch';

const PADDING = 40;
/** From its style to the track on it, the map needs less. */
const TRACK_MS = 1500;

const CAMERA_PADDING = {
  paddingTop: PADDING,
  paddingRight: PADDING,
  paddingBottom: PADDING,
  paddingLeft: PADDING,
};

const STROKE = { lineCap: 'round', lineJoin: 'round', lineEmissiveStrength: 1 } as const;
const OUTLINE = { ...STROKE, lineColor: '#FFFFFF', lineWidth: 7, lineOpacity: 0.85 };
const LINE = { ...STROKE, lineColor: ['get', 'color'] as [string, string], lineWidth: 4 };

interface TrackMapProps {
  track: RideTrack;
  mapStyle: MapStyleKey;
  /** Whether the map lies in a page that scrolls. */
  isInPage: boolean;
  /** The moment of the playback, since the first point. */
  timeMs: number;
  camera: Ref<CameraRef>;
}

export function TrackMap({ track, mapStyle, isInPage, timeMs, camera }: TrackMapProps) {
  const { points, bounds, route } = track;
  const [size, setSize] = useState<{ width: number; height: number }>();
  /** Until the map shows the track itself. */
  const [isSketched, setSketched] = useState(true);
  const styleURL = STYLE_URLS[mapStyle];
  const { attempt, hasStyle, hasFailed, retry, events } = useMapLoading(styleURL);
  // Without a network the map may wait for its tiles for ever, and shows the track all the same.
  useEffect(() => (hasStyle ? after(TRACK_MS, () => setSketched(false)) : undefined), [hasStyle]);
  return (
    <View
      accessibilityLabel="Карта заезда"
      aria-busy={isSketched}
      style={sheet.map}
      onLayout={({ nativeEvent: { layout } }) =>
        setSize({ width: layout.width, height: layout.height })
      }
    >
      <MapView
        key={attempt}
        {...events}
        styleURL={styleURL}
        style={StyleSheet.absoluteFill}
        scrollsPage={isInPage}
        // The sketch can't move along.
        pointerEvents={isSketched ? 'none' : 'auto'}
        onMapIdle={() => setSketched(false)}
      >
        <MapAppearance mapStyle={mapStyle} />
        <ExplorationLayer showPlaces={mapStyle === 'exploration'} />
        <Camera
          ref={isSketched ? null : camera}
          defaultSettings={{ bounds, padding: CAMERA_PADDING }}
        />
        {/* By itself the map drops lines that are short on the screen: most pieces of a long ride. */}
        <ShapeSource id="full-track-source" shape={route.shape} tolerance={0}>
          <LineLayer id="full-track-outline" style={OUTLINE} />
          <LineLayer id="full-track-line" style={LINE} />
        </ShapeSource>
        <StartMarker {...points[0]!} />
        <FinishMarker {...points.at(-1)!} />
        <RiderMarker points={points} timeMs={timeMs} />
      </MapView>
      {isSketched && size ? <TrackSketch track={track} size={size} padding={PADDING} /> : null}
      {hasFailed ? (
        <View style={sheet.failure}>
          <MapFailure
            onRetry={() => {
              setSketched(true);
              retry();
            }}
          />
        </View>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  map: { flex: 1, overflow: 'hidden', backgroundColor: COLORS.surface },
  failure: { position: 'absolute', left: SPACE.m, right: SPACE.m, bottom: SPACE.m },
});
