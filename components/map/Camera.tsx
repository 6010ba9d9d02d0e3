/*
 * Wraps the Mapbox camera so that moves without a duration jump, and an opening area becomes a
 * centre and zoom before the SDK sees it. Moves made through the ref note in a shared ref when
 * they will land, by the steady clock. The padding hook reads that time and holds a new padding
 * back until then.
 */
import Mapbox, { UserTrackingMode } from '@rnmapbox/maps';
import { use, useEffect, useImperativeHandle, useRef, useState, type RefObject } from 'react';

import { fitArea, NO_PADDING } from '@/lib/map/fitArea';
import { after, steadyTime } from '@/lib/platform/clock';

import type { CameraProps, CameraStop } from './mapProps';
import { MapSizeContext } from './mapSizeContext';

/** The SDK takes 2 s for every move that names no time; here a move without one is a jump. */
function timed(stop: CameraStop): CameraStop & { animationDuration: number } {
  // Only a missing duration is replaced.
  return { ...stop, animationDuration: stop.animationDuration ?? 0 };
}

/** Where the map opens. The SDK can't fit an area into a map that it hasn't drawn yet. */
function useOpening(stop: CameraStop | undefined, maxZoom: number | undefined) {
  const measure = use(MapSizeContext);
  // Worked out once, on the first render; later changes of the default settings don't move the
  // map.
  const [opening] = useState(() => {
    const size = stop?.bounds && measure();
    // Without bounds there is nothing to fit, and without a size nothing to fit into: the stop
    // goes on as it came.
    if (!stop?.bounds || !size) return stop;
    // The bounds are taken out, so that the SDK gets only the centre and zoom fitted to them.
    const { bounds, ...rest } = stop;
    const area = fitArea(bounds, size, rest.padding ?? NO_PADDING, rest.heading, maxZoom);
    return { ...rest, centerCoordinate: area.center, zoomLevel: area.zoom };
  });
  return opening;
}

/** The SDK applies a new padding with a jump, which would end a flight half-way. */
function useLandedPadding(padding: CameraStop['padding'], landsAt: RefObject<number>) {
  const [landed, setLanded] = useState(padding);
  useEffect(() => {
    let stop = () => {};
    const wait = () => {
      // The landing time is read again after each wait, because another move may have begun. With
      // a landing at 1500 and the clock at 1000 it waits 500; if a new move now lands at 2000, it
      // waits once more.
      const rest = landsAt.current - steadyTime();
      stop = after(Math.max(0, rest), () => (rest > 0 ? wait() : setLanded(padding)));
    };
    wait();
    // Each wait replaces `stop`, so the cleanup must look it up when it runs and not hand over the
    // first one.
    return () => stop();
  }, [padding, landsAt]);
  return landed;
}

export function Camera({
  ref,
  defaultSettings,
  padding,
  followUserMode = 'normal',
  onUserTrackingModeChange,
  ...props
}: CameraProps) {
  const camera = useRef<Mapbox.Camera>(null);
  const landsAt = useRef(0);
  const landedPadding = useLandedPadding(padding, landsAt);
  const opening = useOpening(defaultSettings, props.maxZoomLevel);
  useImperativeHandle(
    ref,
    () => ({
      setCamera(stop) {
        const move = timed(stop);
        landsAt.current = steadyTime() + move.animationDuration;
        camera.current?.setCamera(move);
      },
      fitBounds(ne, sw, around, animationDuration = 0) {
        landsAt.current = steadyTime() + animationDuration;
        camera.current?.fitBounds(ne, sw, around, animationDuration);
      },
    }),
    [],
  );
  // Any follow mode but 'course' becomes plain following. The caller's tracking callback gets only
  // the flag out of the native event.
  return (
    <Mapbox.Camera
      ref={camera}
      {...timed(props)}
      padding={landedPadding}
      defaultSettings={opening && timed(opening)}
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
