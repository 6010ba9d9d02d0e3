/*
 * Draws the device's position on the browser map out of ordinary layers. Each watched location
 * becomes a GeoJSON point that carries its course as a property, and one source feeds it to the
 * layers. With a bearing image that is a single symbol, otherwise a dot with a glow around it.
 */
import type { Feature, Point } from 'geojson';
import { useEffect, useState } from 'react';
import { PixelRatio } from 'react-native';

import { watchMapLocation } from '@/lib/platform/mapSdk';

import { CircleLayer } from './CircleLayer';
import type { LocationPuckProps } from './mapProps';
import { ShapeSource } from './ShapeSource';
import { SymbolLayer } from './SymbolLayer';

const BLUE = '#3B8CFF';

/**
 * The scale is divided by the pixel ratio further down, so the default gives an icon size of 1; a
 * scale of 3 on a screen with ratio 2 gives 1.5.
 */
export function LocationPuck({
  puckBearingEnabled = false,
  bearingImage,
  scale = PixelRatio.get(),
}: LocationPuckProps) {
  const [position, setPosition] = useState<Feature<Point> | null>(null);
  // The watch's return value serves as the cleanup, so watching ends with the component. A
  // location without a course gets a bearing of 0.
  useEffect(
    () =>
      watchMapLocation(({ coords }) =>
        setPosition({
          type: 'Feature',
          properties: { bearing: coords.course ?? 0 },
          geometry: { type: 'Point', coordinates: [coords.longitude, coords.latitude] },
        }),
      ),
    [],
  );
  // Nothing is drawn before the first location arrives.
  if (!position) return null;
  return (
    <ShapeSource id="device-position" shape={position}>
      {bearingImage ? (
        <SymbolLayer
          id="device-position-picture"
          style={{
            iconImage: bearingImage,
            iconSize: scale / PixelRatio.get(),
            iconRotate: puckBearingEnabled ? ['get', 'bearing'] : 0,
            iconRotationAlignment: 'map',
            iconPitchAlignment: 'viewport',
            iconAllowOverlap: true,
            iconIgnorePlacement: true,
          }}
        />
      ) : (
        <>
          <CircleLayer
            id="device-position-glow"
            style={{ circleRadius: 20, circleColor: BLUE, circleOpacity: 0.18 }}
          />
          <CircleLayer
            id="device-position-dot"
            style={{
              circleRadius: 7,
              circleColor: BLUE,
              circleStrokeColor: '#FFFFFF',
              circleStrokeWidth: 2.5,
            }}
          />
        </>
      )}
    </ShapeSource>
  );
}
