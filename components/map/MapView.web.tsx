/*
 * Draws the map with MapLibre behind the same props as the phone's map. The library is loaded
 * first, then a layout effect creates the map in the frame's div, and a second one gives it a
 * style. Each loaded style raises a number that reaches the children through the context, which
 * tells sources to add themselves again. Map events go back to the caller in the phone's format,
 * and a click is offered to the sources before the map itself.
 */
import 'maplibre-gl/dist/maplibre-gl.css';

import type { Feature, Point } from 'geojson';
import type { Map as MapLibreMap, MapMouseEvent } from 'maplibre-gl';
import {
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { boundsAround } from '@/lib/geo/coordinate';
import { takeTap } from '@/lib/platform/taps';

import { basemapStyle, GROUND_PATTERN } from './basemapStyle';
import { LAYER_MARKS } from './BrowserLayer';
import { BrowserMapContext, pressSources, type PressTarget } from './browserMap';
import { groundPattern } from './groundPattern';
import { MAP_CREDIT } from './mapCredit';
import { loadedMapLibrary, loadMapLibrary, type MapLibrary } from './mapLibrary';
import type { MapState, MapViewProps } from './mapProps';

/** What phones have: a picture from a desktop's screen is to be as sharp. */
const SNAP_PIXEL_RATIO = 3;

/**
 * The last three are the hints MapLibre shows when cooperative gestures hold back a gesture.
 */
const LOCALE = {
  'Map.Title': 'Карта',
  'CooperativeGesturesHandler.MobileHelpText': 'Двигайте карту двумя пальцами',
  'CooperativeGesturesHandler.WindowsHelpText': 'Масштаб — Ctrl и колесо мыши',
  'CooperativeGesturesHandler.MacHelpText': 'Масштаб — ⌘ и прокрутка',
};

/** Null in a browser that can't draw maps. */
function createMap(library: MapLibrary, container: HTMLElement): MapLibreMap | null {
  try {
    // The constructor throws where WebGL isn't available; the caller turns the null into a loading
    // error.
    return new library.Map({
      container,
      attributionControl: false,
      locale: LOCALE,
      // As far as the phone's map lets the rider tilt it.
      maxPitch: 60,
    });
  } catch (error) {
    console.error('Map:', error);
    return null;
  }
}

/**
 * Wrapping brings longitudes back into -180 to 180 after the map has been dragged around the
 * world. The corners are wrapped one by one, so near the date line the east one can come out
 * smaller than the west one; boundsAround gets the center along with them. MapLibre's bearing may
 * be negative: -90 becomes a heading of 270, and 0 stays 0.
 */
function stateOf(map: MapLibreMap, isGestureActive: boolean): MapState {
  const center = map.getCenter().wrap().toArray();
  const bounds = map.getBounds();
  const ne = bounds.getNorthEast().wrap().toArray();
  const sw = bounds.getSouthWest().wrap().toArray();
  return {
    properties: {
      center,
      bounds: boundsAround(center, { ne, sw }),
      zoom: map.getZoom(),
      heading: (map.getBearing() + 360) % 360,
      pitch: map.getPitch(),
    },
    gestures: { isGestureActive },
  };
}

function pointOf({ lngLat, point }: MapMouseEvent): Feature<Point> {
  return {
    type: 'Feature',
    geometry: { type: 'Point', coordinates: [lngLat.lng, lngLat.lat] },
    properties: { screenPointX: point.x, screenPointY: point.y },
  };
}

function setGestures(
  map: MapLibreMap,
  allowed: Record<'scroll' | 'zoom' | 'rotate' | 'pitch', boolean>,
) {
  const set = (handler: { enable(): void; disable(): void }, enabled: boolean) =>
    enabled ? handler.enable() : handler.disable();
  set(map.dragPan, allowed.scroll);
  set(map.scrollZoom, allowed.zoom);
  set(map.doubleClickZoom, allowed.zoom);
  set(map.touchZoomRotate, allowed.zoom);
  // The keys both move and zoom the map, so they need both permissions.
  set(map.keyboard, allowed.scroll && allowed.zoom);
  set(map.dragRotate, allowed.rotate);
  set(map.touchPitch, allowed.pitch);
  // Pinching and turning share one handler; this takes away the turning and keeps the pinch.
  if (allowed.zoom && !allowed.rotate) map.touchZoomRotate.disableRotation();
}

/** The browser's map: the app's own offline base map, whatever the style's address. */
export function MapView({
  ref,
  styleURL,
  projection = 'mercator',
  scrollEnabled = true,
  zoomEnabled = true,
  rotateEnabled = true,
  pitchEnabled = true,
  scrollsPage = false,
  attributionEnabled = true,
  attributionPosition = { bottom: 4, right: 6 },
  style,
  testID,
  accessibilityLabel,
  pointerEvents,
  children,
  ...events
}: MapViewProps) {
  const frame = useRef<HTMLDivElement>(null);
  // React calls this function on the first render. If the library is there by then, the map is
  // created without waiting for the promise.
  const [library, setLibrary] = useState(loadedMapLibrary);
  const [map, setMap] = useState<MapLibreMap | null>(null);
  // Zero until the first style has loaded. Sources wait for that, and add themselves anew whenever
  // it grows, since a new style starts without them.
  const [styleNumber, setStyleNumber] = useState(0);
  // One set for the component's whole life, changed in place: sources put themselves in and take
  // themselves out, and a click reads whatever is there at that moment.
  const [pressTargets] = useState(() => new Set<PressTarget>());
  const [pictures] = useState(() => new Map<string, Promise<void>>());

  // The listeners are attached once per map; effect events let them call the handlers of the
  // latest render without creating the map again.
  const cameraChanged = useEffectEvent((current: MapLibreMap, byRider: boolean) =>
    events.onCameraChanged?.(stateOf(current, byRider)),
  );
  const idle = useEffectEvent((current: MapLibreMap) => {
    events.onMapIdle?.(stateOf(current, false));
    events.onDidFinishRenderingFrameFully?.();
  });
  const styleLoaded = useEffectEvent(() => {
    setStyleNumber((number) => number + 1);
    events.onDidFinishLoadingStyle?.();
  });
  const mapLoaded = useEffectEvent(() => events.onDidFinishLoadingMap?.());
  const failed = useEffectEvent(() => events.onMapLoadingError?.());
  const pressed = useEffectEvent((event: MapMouseEvent) => {
    // A tap that takeTap refuses reaches neither the sources nor the map.
    if (!takeTap({ nativeEvent: event.originalEvent })) return;
    // The map's own handler gets the press only if no source took it.
    if (!pressSources(event.target, pressTargets, event.point)) events.onPress?.(pointOf(event));
  });
  const heldDown = useEffectEvent((event: MapMouseEvent) => events.onLongPress?.(pointOf(event)));

  useEffect(() => {
    // The library may arrive after the component has gone; neither its result nor its failure is
    // passed on then.
    let mounted = true;
    loadMapLibrary().then(
      (loaded) => mounted && setLibrary(loaded),
      () => mounted && failed(),
    );
    return () => {
      mounted = false;
    };
  }, []);

  // Creates the map once per library, as the set and the pictures keep their identity. The map is
  // stored in state at the end, with its listeners already attached, and that render brings in the
  // children and the style.
  useLayoutEffect(() => {
    if (!frame.current || !library) return undefined;
    const created = createMap(library, frame.current);
    if (!created) {
      failed();
      return undefined;
    }
    created.setMissingStyleImageResolver((name) => pictures.get(name));
    // MapLibre passes the browser's event along only when the rider's input moves the map, so a
    // camera moved by code doesn't count as a gesture.
    created.on('move', (event) => cameraChanged(created, !!event.originalEvent));
    created.on('idle', () => idle(created));
    created.on('style.load', () => {
      // Rounded up, so a ratio of 1.5 draws the pattern at 2; addImage gets the same number, which
      // keeps the pattern's size on the map.
      const pixelRatio = Math.ceil(created.getPixelRatio());
      // A browser may take a map's drawing away in the background, and gives it back with its pictures.
      if (!created.hasImage(GROUND_PATTERN)) {
        created.addImage(GROUND_PATTERN, groundPattern(pixelRatio), { pixelRatio });
      }
      styleLoaded();
      // Not "idle": a map that follows the rider may not rest for long.
      const check = () => {
        // Looks after each drawn frame until style and tiles are there, then takes itself off, so
        // one check reports once.
        if (!created.loaded()) return;
        created.off('render', check);
        mapLoaded();
      };
      created.on('render', check);
    });
    // Covers errors long after the start as well. MapLibre prints errors itself only while nobody
    // listens, hence the log here.
    created.on('error', ({ error }) => {
      console.error('Map:', error.message);
      failed();
    });
    created.on('click', (event) => pressed(event));
    // A right click arrives as this event and stands in for the phone's long press.
    created.on('contextmenu', (event) => heldDown(event));
    setMap(created);
    return () => created.remove();
  }, [library, pressTargets, pictures]);

  useLayoutEffect(() => {
    // Without a diff the style is always loaded in full. A patched style would not fire
    // "style.load", and the style number would stay behind.
    map?.setStyle(basemapStyle(styleURL, projection), { diff: false });
  }, [map, styleURL, projection]);

  useEffect(() => {
    if (!map) return;
    setGestures(map, {
      scroll: scrollEnabled,
      zoom: zoomEnabled,
      rotate: rotateEnabled,
      pitch: pitchEnabled,
    });
  }, [map, scrollEnabled, zoomEnabled, rotateEnabled, pitchEnabled]);

  useEffect(() => {
    if (scrollsPage) map?.cooperativeGestures.enable();
    else map?.cooperativeGestures.disable();
  }, [map, scrollsPage]);

  useImperativeHandle(
    ref,
    () => ({
      takeSnap: () =>
        new Promise((resolve, reject) => {
          // Before the map exists, or where it couldn't be created, the promise is rejected.
          if (!map) return reject(new Error('The map is gone'));
          // The canvas is enlarged for the picture and set back afterwards: a ratio of 1 goes up
          // to 3, while 4 stays 4. The listener is attached before the change, so it can't miss
          // the frame that the change causes.
          const pixelRatio = map.getPixelRatio();
          // The picture can only be read while its frame is being drawn.
          void map.once('idle', () => {
            resolve(map.getCanvas().toDataURL('image/png'));
            map.setPixelRatio(pixelRatio);
          });
          map.setPixelRatio(Math.max(pixelRatio, SNAP_PIXEL_RATIO));
          map.triggerRepaint();
        }),
    }),
    [map],
  );

  // The frame is there from the first render, because the map needs it to be created. The children
  // wait for the map and sit in a hidden element, so what shows on the map is drawn by MapLibre
  // and not by their place in the page.
  return (
    <View
      style={[styles.map, style]}
      testID={testID}
      accessibilityLabel={accessibilityLabel}
      pointerEvents={pointerEvents}
    >
      <div
        ref={frame}
        style={FILL}
        onPointerDown={events.onTouchStart}
        onPointerUp={events.onTouchEnd}
        onPointerCancel={events.onTouchCancel}
      />
      {library && map && (
        <BrowserMapContext value={{ library, map, styleNumber, pressTargets, pictures }}>
          <div hidden {...{ [LAYER_MARKS]: '' }}>
            {children}
          </div>
        </BrowserMapContext>
      )}
      {attributionEnabled && <Text style={[styles.credit, attributionPosition]}>{MAP_CREDIT}</Text>}
    </View>
  );
}

const FILL = { position: 'absolute', inset: 0 } as const;

const styles = StyleSheet.create({
  map: { flex: 1, overflow: 'hidden', backgroundColor: '#0C1116' },
  credit: {
    position: 'absolute',
    maxWidth: '95%',
    pointerEvents: 'none',
    paddingHorizontal: 4,
    borderRadius: 4,
    // Towns may lie below it.
    backgroundColor: '#0C1116A0',
    fontSize: 10,
    color: '#FFFFFFA0',
  },
});
