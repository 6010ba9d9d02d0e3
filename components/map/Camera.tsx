import Mapbox, { UserTrackingMode } from '@rnmapbox/maps';
import { useImperativeHandle, useRef } from 'react';

import type { CameraProps, CameraStop } from './mapProps';

/** The SDK takes 2 s for every move that names no time; here a move without one is a jump. */
function timed(stop: CameraStop): CameraStop & { animationDuration: number } {
  return { ...stop, animationDuration: stop.animationDuration ?? 0 };
}

export function Camera({
  ref,
  defaultSettings,
  followUserMode = 'normal',
  onUserTrackingModeChange,
  ...props
}: CameraProps) {
  const camera = useRef<Mapbox.Camera>(null);
  useImperativeHandle(
    ref,
    () => ({
      setCamera: (stop) => camera.current?.setCamera(timed(stop)),
      fitBounds: (ne, sw, padding, animationDuration) =>
        camera.current?.fitBounds(ne, sw, padding, animationDuration),
    }),
    [],
  );
  return (
    <Mapbox.Camera
      ref={camera}
      {...timed(props)}
      defaultSettings={defaultSettings && timed(defaultSettings)}
      followUserMode={
        followUserMode === 'course' ? UserTrackingMode.FollowWithCourse : UserTrackingMode.Follow
      }
      onUserTrackingModeChange={
        onUserTrackingModeChange &&
        ((event) =>
          onUserTrackingModeChange({
            followUserLocation: event.nativeEvent.payload.followUserLocation,
          }))
      }
    />
  );
}
