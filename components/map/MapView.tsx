import Mapbox from '@rnmapbox/maps';
import { useImperativeHandle, useRef } from 'react';

import type { MapState, MapViewProps } from './mapProps';

/** The phone's map: the vendor's styles with Russian names, without compass and scale. */
export function MapView({ ref, onCameraChanged, onMapIdle, ...props }: MapViewProps) {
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
      {...props}
      // The positions are pairs; the SDK only types them more loosely.
      onCameraChanged={onCameraChanged && ((state) => onCameraChanged(state as MapState))}
      onMapIdle={onMapIdle && ((state) => onMapIdle(state as MapState))}
    />
  );
}

const RUSSIAN = { locale: 'ru' };
