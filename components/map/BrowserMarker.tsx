/*
 * Renders React children through a portal into a div that a MapLibre marker holds at a coordinate.
 * The div and the marker are made once and kept for the component's life; separate effects place
 * the marker, switch dragging and report drops. Markers that may not cover others carry an
 * attribute, by which they find each other in the DOM whenever the map comes to rest.
 */
import type { Feature, Point } from 'geojson';
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react';
import { createPortal } from 'react-dom';

import type { Coordinate } from '@/lib/geo/coordinate';

import { useBrowserMap } from './browserMap';

interface BrowserMarkerProps {
  coordinate: Coordinate;
  anchor?: { x: number; y: number };
  /** False hides this marker while an earlier one of its kind covers its place. */
  mayCover: boolean;
  draggable?: boolean;
  onDragEnd?: (feature: Feature<Point>) => void;
  children: ReactNode;
}

const CENTRE = { x: 0.5, y: 0.5 };
const POLITE = 'data-polite-marker';

/**
 * Strict comparison: boxes that merely touch, such as 0 to 10 and 10 to 20, don't overlap.
 */
function overlap(a: DOMRect, b: DOMRect): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

/** React content that keeps its place on a browser map. */
export function BrowserMarker({
  coordinate,
  anchor = CENTRE,
  mayCover,
  draggable = false,
  onDragEnd,
  children,
}: BrowserMarkerProps) {
  const { library, map } = useBrowserMap();
  const [element] = useState(() => document.createElement('div'));
  // The corner of the div sits on the coordinate and the inner transform does the rest: an anchor
  // of 0.5, 0.5 shifts the content by -50% both ways.
  const [marker] = useState(() => new library.Marker({ element, anchor: 'top-left' }));
  // Two numbers as dependencies keep a new array with the same place from taking the marker off
  // and on again.
  const [longitude, latitude] = coordinate;

  // The anchor is a share of the content's size, which only a transform inside can know.
  const shift = `translate(${-anchor.x * 100}%, ${-anchor.y * 100}%)`;

  useEffect(() => {
    marker.setLngLat([longitude, latitude]);
    marker.addTo(map);
    return () => {
      marker.remove();
    };
  }, [map, marker, longitude, latitude]);

  useEffect(() => {
    marker.setDraggable(draggable);
  }, [marker, draggable]);

  const dropped = useEffectEvent(() => {
    const { lng, lat } = marker.getLngLat();
    onDragEnd?.({
      type: 'Feature',
      properties: {},
      geometry: { type: 'Point', coordinates: [lng, lat] },
    });
  });
  useEffect(() => {
    const onDrop = () => dropped();
    marker.on('dragend', onDrop);
    return () => {
      marker.off('dragend', onDrop);
    };
  }, [marker]);

  useEffect(() => {
    if (mayCover) return undefined;
    element.setAttribute(POLITE, '');
    const makeRoom = () => {
      // The content is measured, since it is positioned absolutely and gives the outer div no
      // size.
      const place = element.firstElementChild?.getBoundingClientRect();
      let covers = false;
      for (const other of map.getContainer().querySelectorAll<HTMLElement>(`[${POLITE}]`)) {
        // Only markers earlier in the document count, so of two that overlap the first one stays.
        if (other === element) break;
        // A hidden marker takes no room: where A hides B, a later C may still show.
        const taken = other.style.visibility !== 'hidden' && other.firstElementChild;
        covers ||= !!place && !!taken && overlap(place, taken.getBoundingClientRect());
      }
      // Visibility keeps the layout, so a hidden marker can be measured again at the next idle.
      element.style.visibility = covers ? 'hidden' : 'visible';
    };
    map.on('idle', makeRoom);
    return () => {
      map.off('idle', makeRoom);
      element.removeAttribute(POLITE);
    };
  }, [map, element, mayCover]);

  return createPortal(
    <div style={{ position: 'absolute', width: 'max-content', transform: shift }}>{children}</div>,
    element,
  );
}
