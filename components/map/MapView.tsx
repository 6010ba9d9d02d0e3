import Mapbox from '@rnmapbox/maps';
import { useImperativeHandle, useRef } from 'react';

import { boundsAround } from '@/lib/geo/coordinate';

import type { MapState, MapViewProps } from './mapProps';

/** The positions are pairs; the SDK only types them more loosely. */
function stateOf(state: object): MapState {
  const { properties, gestures } = state as MapState;
  const { center, bounds } = properties;
  return { properties: { ...properties, bounds: boundsAround(center, bounds) }, gestures };
}

/** The phone's map: the vendor's styles with Russian names, without compass and scale. */
export function MapView({
  ref,
  scrollsPage = false,
  onCameraChanged,
  onMapIdle,
  ...props
}: MapViewProps) {
  const view = useRef<Mapbox.MapView>(null);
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
  return (
    <Mapbox.MapView
      ref={view}
      localizeLabels={RUSSIAN}
      compassEnabled={false}
      scaleBarEnabled={false}
      {...(scrollsPage && { gestureSettings: TWO_FINGERS })}
      {...props}
      onCameraChanged={onCameraChanged && ((state) => onCameraChanged(stateOf(state)))}
      onMapIdle={onMapIdle && ((state) => onMapIdle(stateOf(state)))}
    />
  );
}

const RUSSIAN = { locale: 'ru' };
const TWO_FINGERS = { panEnabled: false, pinchPanEnabled: true };
