/*
 * Draws one style layer on a MapLibre map and keeps it in step with its props. One effect adds the
 * layer and removes it on cleanup; a second, declared after it, sends later changes of look. Both
 * share a record of what the map was last told, so right after an add the second effect finds
 * nothing left to send. The place in the stack is read from hidden marks in the DOM, whose order
 * follows the order of the components.
 */
import type { AddLayerObject, FilterSpecification, Map as MapLibreMap } from 'maplibre-gl';
import { use, useEffect, useEffectEvent, useRef } from 'react';

import { MAP_FONT } from './basemapStyle';
import { useBrowserMap } from './browserMap';
import type {
  CircleLayerProps,
  FillLayerProps,
  LineLayerProps,
  SymbolLayerProps,
} from './mapProps';
import { SourceContext } from './sourceContext';
import { stylePropertiesOf, type StyleProperty } from './styleProperties';

type PaintName = Parameters<MapLibreMap['setPaintProperty']>[1];
type LayoutName = Parameters<MapLibreMap['setLayoutProperty']>[1];

type BrowserLayerProps = { type: 'line' | 'fill' | 'circle' | 'symbol' } & (
  LineLayerProps | FillLayerProps | CircleLayerProps | SymbolLayerProps
);

/** The element that holds the marks of a map's layers. */
export const LAYER_MARKS = 'data-map-layers';
const LAYER_MARK = 'data-map-layer';

/** The first layer on the map whose mark stands behind the given one. */
function nextLayer(mark: HTMLElement | null, order: string[]): string | undefined {
  // Marks come in document order. Without a container around the mark the list is empty, and the
  // layer goes on top.
  const marks = mark?.closest(`[${LAYER_MARKS}]`)?.querySelectorAll(`[${LAYER_MARK}]`) ?? [];
  let behind = false;
  for (const other of marks) {
    const id = other.getAttribute(LAYER_MARK) ?? '';
    // With marks a, b, c and only c on the map yet, a lands below c: b is passed over because the
    // map doesn't know it.
    if (behind && order.includes(id)) return id;
    // Set after the check, so that a layer can't be told to lie below itself.
    behind ||= other === mark;
  }
  return undefined;
}

/**
 * One layer of a source. It leaves an unseen mark among the map's children: by the order of these
 * marks a layer that comes later still finds its place between the others.
 */
export function BrowserLayer({
  type,
  id,
  existing,
  aboveLayerID,
  style = {},
  ...props
}: BrowserLayerProps) {
  const { map, styleNumber } = useBrowserMap();
  const source = use(SourceContext);
  const mark = useRef<HTMLSpanElement>(null);
  const told = useRef(new Map<string, string | undefined>());

  const layerAbove = useEffectEvent((): string | undefined => {
    const order = map.getLayersOrder();
    // A layer is added below the one named, so the one after aboveLayerID is wanted. If that is
    // the topmost, the index runs past the end and undefined puts the new layer on top.
    return aboveLayerID && order.includes(aboveLayerID)
      ? order[order.indexOf(aboveLayerID) + 1]
      : nextLayer(mark.current, order);
  });

  const { filter, minZoomLevel: minzoom = 0, maxZoomLevel: maxzoom = 24 } = props;
  const properties = stylePropertiesOf(style);

  /** Remembers what the map was told, so that only changes reach it; true for a change. */
  const isNews = (name: string, value: unknown): boolean => {
    // Compared as text, so an equal expression in a new array is no change. A value of undefined
    // that was never told counts as told.
    const text = JSON.stringify(value);
    if (told.current.get(name) === text) return false;
    told.current.set(name, text);
    return true;
  };

  const add = useEffectEvent(() => {
    // What was told belonged to the former layer or style. For an existing layer the emptied
    // record makes the update send its properties again.
    told.current.clear();
    if (existing || !source || !map.getSource(source)) return;
    const part = (kind: StyleProperty['kind']) =>
      Object.fromEntries(
        properties
          .filter((property) => property.kind === kind && property.value !== undefined)
          .map(({ name, value }) => [name, value]),
      );
    const layer = {
      id,
      type,
      source,
      minzoom,
      maxzoom,
      layout: { ...(type === 'symbol' && { 'text-font': MAP_FONT }), ...part('layout') },
      paint: part('paint'),
    };
    map.addLayer({ ...layer, ...(filter && { filter }) } as AddLayerObject, layerAbove());
    // These values went in with the layer itself; noting them keeps the update from sending them
    // twice.
    for (const { name, value } of properties) isNews(name, value);
    isNews('filter', filter);
    isNews('zooms', [minzoom, maxzoom]);
  });
  useEffect(() => {
    if (!styleNumber) return undefined;
    add();
    return () => {
      // A map that has been removed has no style left, and getLayer would throw on it. Existing
      // layers belong to the style and stay.
      if (!existing && map.style && map.getLayer(id)) map.removeLayer(id);
    };
  }, [map, styleNumber, source, id, existing, aboveLayerID]);

  const update = useEffectEvent(() => {
    if (!map.getLayer(id)) return;
    for (const { name, kind, value } of properties) {
      if (!isNews(name, value)) continue;
      if (kind === 'paint') map.setPaintProperty(id, name as PaintName, value as never);
      else map.setLayoutProperty(id, name as LayoutName, value as never);
    }
    // An existing layer keeps the filter and zoom range of its style; the defaults of 0 and 24
    // would overwrite them.
    if (existing) return;
    if (isNews('filter', filter)) map.setFilter(id, filter as FilterSpecification | undefined);
    if (isNews('zooms', [minzoom, maxzoom])) map.setLayerZoomRange(id, minzoom, maxzoom);
  });
  // A string as dependency lets the effect run on a changed value, not on each new style object.
  const look = JSON.stringify([properties, filter, minzoom, maxzoom]);
  useEffect(() => {
    if (styleNumber) update();
  }, [styleNumber, look]);

  // Layers with an empty mark aren't placed by the order of the marks, so their neighbours must
  // not take their bearings from them either.
  return <span ref={mark} {...{ [LAYER_MARK]: existing || aboveLayerID ? '' : id }} />;
}
