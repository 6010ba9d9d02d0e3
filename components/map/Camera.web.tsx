/*
 * Moves a MapLibre map by the same props and ref methods as the phone's camera, and renders
 * nothing itself. The opening, the props' stop, the ref's calls and the followed location all end
 * in moveCamera. The layout effects rely on their order: zoom limits first, then the opening, then
 * the stop. While the location is followed the stop is left unapplied, and a move by the user's
 * own hand ends the watch.
 */
import type { Map as MapLibreMap } from 'maplibre-gl';
import { useEffect, useEffectEvent, useImperativeHandle, useLayoutEffect } from 'react';

import { fitArea, NO_PADDING } from '@/lib/map/fitArea';
import type { MapPadding } from '@/lib/map/mapLayout';
import { watchMapLocation } from '@/lib/platform/mapSdk';

import { useBrowserMap } from './browserMap';
import type { CameraProps, CameraStop } from './mapProps';

/** Long enough to glide from one fix to the next. */
const FOLLOW_MS = 700;

function paddingFor(padding: MapPadding) {
  return {
    top: padding.paddingTop,
    right: padding.paddingRight,
    bottom: padding.paddingBottom,
    left: padding.paddingLeft,
  };
}

function moveCamera(map: MapLibreMap, stop: CameraStop): void {
  const { clientWidth: width, clientHeight: height } = map.getContainer();
  // A stop without a heading keeps the map's present bearing, and the area is fitted for that
  // turn.
  const bearing = stop.heading ?? map.getBearing();
  const area =
    stop.bounds &&
    fitArea(stop.bounds, { width, height }, stop.padding ?? NO_PADDING, bearing, map.getMaxZoom());
  // A centre or zoom given outright wins over the one fitted to the bounds.
  const center = stop.centerCoordinate ?? area?.center;
  const zoom = stop.zoomLevel ?? area?.zoom;
  // Only what the stop names goes in, so the rest of the view stays. Zoom and pitch are compared
  // with undefined because 0 is a real value for both.
  const target = {
    ...(center && { center }),
    ...(zoom !== undefined && { zoom }),
    ...(stop.pitch !== undefined && { pitch: stop.pitch }),
    ...(stop.padding && { padding: paddingFor(stop.padding) }),
    bearing,
  };
  const duration = stop.animationDuration ?? 0;
  if (!duration) map.jumpTo(target);
  else if (stop.animationMode === 'flyTo') map.flyTo({ ...target, duration });
  else if (stop.animationMode === 'linearTo') {
    // Returning the progress as it is gives an even speed; the plain easeTo below uses the map's
    // own easing.
    map.easeTo({ ...target, duration, easing: (progress) => progress });
  } else map.easeTo({ ...target, duration });
}

export function Camera({
  ref,
  defaultSettings,
  // As far as the phone's map zooms out.
  minZoomLevel = 0,
  maxZoomLevel,
  followUserLocation = false,
  followUserMode = 'normal',
  followZoomLevel,
  followPitch,
  followPadding,
  onUserTrackingModeChange,
  animationDuration,
  animationMode,
  ...stop
}: CameraProps) {
  const { map } = useBrowserMap();

  // This has to come before the moves below, since fitting an area reads the map's highest zoom.
  // Null takes the upper limit back to the library's default.
  useLayoutEffect(() => {
    map.setMinZoom(minZoomLevel);
    map.setMaxZoom(maxZoomLevel ?? null);
  }, [map, minZoomLevel, maxZoomLevel]);

  const open = useEffectEvent(() => {
    if (defaultSettings) moveCamera(map, { ...defaultSettings, animationDuration: 0 });
  });
  // Runs once for each map, so later default settings have no effect.
  useLayoutEffect(() => open(), [map]);

  // The stop is compared by value, so that a new object with the same place moves nothing.
  const wanted = JSON.stringify(stop);
  const apply = useEffectEvent(() => {
    // Properties that are undefined vanish from the text, so a camera with no stop at all gives
    // '{}' and leaves the opening in place.
    if (wanted !== '{}') moveCamera(map, { ...stop, animationDuration, animationMode });
  });
  // True for a stop of padding alone. With a zoom beside it the joined keys read
  // 'padding,zoomLevel', and the stop is applied at once.
  const movesNothing = Object.keys(JSON.parse(wanted) as CameraStop).join() === 'padding';
  useLayoutEffect(() => {
    // When following is switched off the effect runs again and applies the stop that was held
    // back.
    if (followUserLocation) return undefined;
    if (!movesNothing || !map.isMoving()) {
      apply();
      return undefined;
    }
    // A new padding must not stop a flight, nor take the map out of the rider's fingers.
    const settle = () => apply();
    void map.once('moveend', settle);
    // A newer stop or an unmount drops the waiting one, so an outdated padding isn't applied at
    // the end of the move.
    return () => void map.off('moveend', settle);
  }, [map, wanted, movesNothing, followUserLocation]);

  useImperativeHandle(
    ref,
    () => ({
      setCamera: (next) => moveCamera(map, next),
      fitBounds(ne, sw, padding = 0, duration = 0) {
        // Filled up like the CSS shorthand: 10 means all four sides, and [10, 20] gives 10 at top
        // and bottom, 20 at right and left.
        const [top = 0, right = top, bottom = top, left = right] =
          typeof padding === 'number' ? [padding] : padding;
        moveCamera(map, {
          bounds: { ne, sw },
          padding: {
            paddingTop: top,
            paddingRight: right,
            paddingBottom: bottom,
            paddingLeft: left,
          },
          animationDuration: duration,
        });
      },
    }),
    [map],
  );

  const follow = useEffectEvent(
    (position: { longitude: number; latitude: number }, course?: number) => {
      // Outside course mode, or with no course known, the heading is undefined and the map keeps
      // its bearing.
      moveCamera(map, {
        centerCoordinate: [position.longitude, position.latitude],
        zoomLevel: followZoomLevel,
        pitch: followPitch,
        padding: followPadding,
        heading: followUserMode === 'course' ? course : undefined,
        animationDuration: FOLLOW_MS,
      });
    },
  );
  const endFollowing = useEffectEvent(() =>
    onUserTrackingModeChange?.({ followUserLocation: false }),
  );
  useEffect(() => {
    if (!followUserLocation) return undefined;
    const stopWatching = watchMapLocation(({ coords }) => follow(coords, coords.course));
    const onMove = (event: { originalEvent?: unknown }) => {
      // MapLibre sets originalEvent only on moves that come from the user's input. Without this
      // check the first glide to a new fix would end the following.
      if (!event.originalEvent) return;
      // The watch ends here, whatever the parent does with the news. It starts again only when the
      // effect does, so followUserLocation must go to false and back to true.
      stopWatching();
      map.off('movestart', onMove);
      endFollowing();
    };
    map.on('movestart', onMove);
    return () => {
      stopWatching();
      map.off('movestart', onMove);
    };
  }, [map, followUserLocation]);

  return null;
}
