import { useEffect, useRef, useState } from 'react';

import type { CameraProps, CameraRef, CameraStop, MapState } from '@/components/map/mapProps';
import type { Coordinate } from '@/lib/geo/coordinate';
import type { MapPadding } from '@/lib/map/mapLayout';
import type { MapStyleKey } from '@/lib/map/mapStyles';
import {
  FOLLOW_ZOOM,
  openRideView,
  pitchOf,
  saveRideCamera,
  saveRideChoice,
} from '@/lib/recordingMap/mapPreferences';
import type { TrackPoint } from '@/lib/track/trackPoint';

const FOCUS_ZOOM = 16;
const FOLLOW_MS = 300;
const MOVE_MS = 400;

/** Shown until the first position of a phone that has never shown one: where the riders are. */
const COUNTRY: CameraStop = { centerCoordinate: [47, 57], zoomLevel: 2.8, pitch: 0 };

interface RideCameraOptions {
  accountId: string | null;
  rideId: string | null;
  /** Where the ride has got to; without it the camera follows the device. */
  position: TrackPoint | undefined;
  course: number | undefined;
  padding: MapPadding;
  /** Whether the app may know where the device is. */
  isDeviceKnown: boolean;
  /** The rider looks elsewhere now, and gets time for it. */
  onLookAway: () => void;
}

/** The camera of a recording map: it goes with the rider until the rider looks around. */
export function useRideCamera({
  accountId,
  rideId,
  position,
  course,
  padding,
  isDeviceKnown,
  onLookAway,
}: RideCameraOptions) {
  const [opened] = useState(() =>
    openRideView(accountId, rideId, position && [position.lng, position.lat]),
  );
  const [mapStyle, setMapStyle] = useState(opened.style);
  const [follow, setFollow] = useState(opened.follow);
  const [followZoom, setFollowZoom] = useState(opened.camera.zoomLevel);
  const hasPlace = opened.camera.centerCoordinate !== undefined;
  const [isReady, setReady] = useState(!hasPlace);
  const [move, setMove] = useState<CameraStop | null>(null);
  const camera = useRef<CameraRef>(null);
  const pitch = pitchOf(mapStyle);
  const isFollowing = follow && isReady;

  useEffect(() => {
    saveRideChoice(accountId, rideId, { style: mapStyle, follow, camera: opened.camera });
  }, [accountId, rideId, mapStyle, follow, opened]);

  useEffect(() => {
    if (!isFollowing || !position) return;
    camera.current?.setCamera({
      centerCoordinate: [position.lng, position.lat],
      heading: course,
      zoomLevel: followZoom,
      pitch,
      padding,
      animationDuration: FOLLOW_MS,
    });
  }, [isFollowing, position, course, followZoom, pitch, padding]);

  // After the render that ended the following: before it, the map would take the camera back.
  useEffect(() => {
    if (move) camera.current?.setCamera(move);
  }, [move]);

  const suspend = () => {
    onLookAway();
    setFollow(false);
  };
  const moveAway = (stop: CameraStop) => {
    suspend();
    setMove({ ...stop, animationDuration: MOVE_MS });
  };

  const cameraProps: CameraProps = {
    ref: camera,
    defaultSettings: hasPlace ? opened.camera : COUNTRY,
    followUserLocation: isFollowing && !position && isDeviceKnown,
    followUserMode: 'course',
    followZoomLevel: followZoom,
    followPitch: pitch,
    followPadding: padding,
    onUserTrackingModeChange: ({ followUserLocation }) => {
      if (!followUserLocation && !position) suspend();
    },
  };

  return {
    cameraProps,
    mapStyle,
    follow,
    suspend,
    resume() {
      setFollowZoom(FOLLOW_ZOOM);
      setFollow(true);
    },
    focusOn: (centerCoordinate: Coordinate) =>
      moveAway({ centerCoordinate, zoomLevel: FOCUS_ZOOM }),
    showArea: (bounds: NonNullable<CameraStop['bounds']>, around: MapPadding) =>
      moveAway({ bounds, padding: around }),
    changeStyle(style: MapStyleKey) {
      setMapStyle(style);
      // A camera that follows takes the new pitch along by itself.
      if (!isFollowing) setMove({ pitch: pitchOf(style), animationDuration: MOVE_MS });
    },
    onMapIdle: () => setReady(true),
    remember({ properties, gestures }: MapState) {
      const { center, zoom, heading, pitch: tilt } = properties;
      if (!hasPlace && !gestures.isGestureActive && zoom === COUNTRY.zoomLevel) return;
      saveRideCamera(accountId, rideId, {
        follow: follow && !gestures.isGestureActive,
        camera: { centerCoordinate: center, zoomLevel: zoom, heading, pitch: tilt },
      });
    },
  };
}
