import { useRef, type Ref } from 'react';
import { StyleSheet } from 'react-native';

import { Camera } from '@/components/map/Camera';
import { LineLayer } from '@/components/map/LineLayer';
import { MapAppearance } from '@/components/map/MapAppearance';
import type { MapViewRef } from '@/components/map/mapProps';
import { MapView } from '@/components/map/MapView';
import { ShapeSource } from '@/components/map/ShapeSource';
import { STYLE_URLS } from '@/lib/map/mapStyles';
import type { ShareRoute } from '@/lib/share/shareRoute';

const STROKE = { lineCap: 'round', lineJoin: 'round', lineEmissiveStrength: 1 } as const;
const OUTLINE = { ...STROKE, lineColor: '#FFFFFF', lineWidth: 7 };
const LINE = { ...STROKE, lineColor: '#EC4913', lineWidth: 4 };

/** The card shows the map larger: a line simplified for the screen would have corners there. */
const TOLERANCE = 0.1;

const SIDE_PADDING = 20;

interface ShareMapProps {
  ref: Ref<MapViewRef>;
  route: ShareRoute;
  /** On the screen. */
  height: number;
  /** A picture is being taken: the map must not move under it. */
  isLocked: boolean;
  /** Whether the map rests and shows all there is, so that a picture of it is what the rider sees. */
  onReadyChange: (isReady: boolean) => void;
  onError: () => void;
}

/** The map that the rider frames for the card. It opens on the whole ride. */
export function ShareMap({ ref, route, height, isLocked, onReadyChange, onError }: ShareMapProps) {
  const shown = useRef({ isRendered: false, isIdle: false, isReady: false });
  const note = (change: { isRendered?: boolean; isIdle?: boolean }) => {
    const { isRendered, isIdle, isReady: wasReady } = Object.assign(shown.current, change);
    shown.current.isReady = isRendered && isIdle;
    // The camera reports many times a second.
    if (shown.current.isReady !== wasReady) onReadyChange(!wasReady);
  };
  const vertical = Math.min(25, Math.max(6, height * 0.1));
  const padding = {
    paddingTop: vertical,
    paddingBottom: vertical,
    paddingLeft: SIDE_PADDING,
    paddingRight: SIDE_PADDING,
  };
  return (
    <MapView
      ref={ref}
      styleURL={STYLE_URLS.offroad}
      style={StyleSheet.absoluteFill}
      accessibilityLabel="Карта для карточки"
      // The credit stands below the card, and on the picture itself.
      attributionEnabled={false}
      logoEnabled={false}
      rotateEnabled={false}
      pitchEnabled={false}
      scrollEnabled={!isLocked}
      zoomEnabled={!isLocked}
      requestDisallowInterceptTouchEvent
      onCameraChanged={() => note({ isRendered: false, isIdle: false })}
      onMapIdle={() => note({ isIdle: true })}
      onDidFinishRenderingFrameFully={() => note({ isRendered: true })}
      onMapLoadingError={() => {
        note({ isRendered: false });
        onError();
      }}
    >
      <MapAppearance mapStyle="offroad" />
      {route.bounds ? <Camera defaultSettings={{ bounds: route.bounds, padding }} /> : null}
      <ShapeSource id="share-route" shape={route.shape} tolerance={TOLERANCE}>
        <LineLayer id="share-route-outline" style={OUTLINE} />
        <LineLayer id="share-route-line" style={LINE} />
      </ShapeSource>
    </MapView>
  );
}
