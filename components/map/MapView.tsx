import Mapbox from '@rnmapbox/maps';
import { useImperativeHandle, useRef } from 'react';

import { boundsAround } from '@/lib/geo/coordinate';

import type { MapState, MapViewProps } from './mapProps';
import { MapSizeContext } from './mapSizeContext';
import { mapPress, noteMapTouch } from './mapTouch';
import { useMissingStyle } from './useMissingStyle';

/** The positions are pairs; the SDK only types them more loosely. */
function stateOf(state: object): MapState {
  const { properties, gestures } = state as MapState;
  const { center, bounds } = properties;
  return { properties: { ...properties, bounds: boundsAround(center, bounds) }, gestures };
}

/** The phone's map: the vendor's styles with Russian names, without compass and scale. */
export function MapView({
  ref,
  styleURL,
  scrollsPage = false,
  onPress,
  onTouchStart,
  onCameraChanged,
  onMapIdle,
  onDidFinishLoadingStyle,
  onMapLoadingError,
  children,
  ...props
}: MapViewProps) {
  const view = useRef<Mapbox.MapView>(null);
  const noteStyle = useMissingStyle(styleURL, () => onMapLoadingError?.());
  useImperativeHandle(
    ref,
    () => ({
      async takeSnap() {
        if (!view.current) throw new Error('The map is gone');
        return view.current.takeSnap(false);
      },
    }),
    [],
  );
  const measure = () => view.current && view.current.state;
  return (
    <Mapbox.MapView
      ref={view}
      localizeLabels={RUSSIAN}
      compassEnabled={false}
      scaleBarEnabled={false}
      {...(scrollsPage && TWO_FINGERS)}
      {...props}
      styleURL={styleURL}
      onPress={mapPress(onPress)}
      onTouchStart={(event) => {
        noteMapTouch(event);
        onTouchStart?.();
      }}
      onDidFinishLoadingStyle={() => {
        noteStyle();
        onDidFinishLoadingStyle?.();
      }}
      onCameraChanged={onCameraChanged && ((state) => onCameraChanged(stateOf(state)))}
      onMapIdle={onMapIdle && ((state) => onMapIdle(stateOf(state)))}
    >
      <MapSizeContext value={measure}>{children}</MapSizeContext>
    </Mapbox.MapView>
  );
}

const RUSSIAN = { locale: 'ru' };
/** Both ways to forbid one finger: the SDK applies them in any order, and allows it by itself. */
const TWO_FINGERS = {
  scrollEnabled: false,
  gestureSettings: { panEnabled: false, pinchPanEnabled: true },
};
