import { create } from 'zustand';

import type { Coordinate, MapBounds } from '@/lib/geo/coordinate';

import type { MapStyleKey } from './mapStyles';

interface MapState {
  /** Where the camera last came to rest. */
  bounds: MapBounds | null;
  currentZoom: number;
  activeStyle: MapStyleKey;
  setBounds: (bounds: MapBounds) => void;
  setCurrentZoom: (currentZoom: number) => void;
  setActiveStyle: (activeStyle: MapStyleKey) => void;
}

/** What the map tab last showed, while the app runs. Only the tab writes it. */
export const useMapStore = create<MapState>()((set) => ({
  bounds: null,
  currentZoom: 4,
  activeStyle: 'offroad',
  setBounds: (bounds) => set({ bounds }),
  setCurrentZoom: (currentZoom) => set({ currentZoom }),
  setActiveStyle: (activeStyle) => set({ activeStyle }),
}));

/** The middle of an area, which may reach across the antimeridian. */
export function boundsCenter(bounds: MapBounds | null): Coordinate {
  if (!bounds) return [0, 0];
  const { ne, sw } = bounds;
  const latitude = (ne[1] + sw[1]) / 2;
  if (sw[0] <= ne[0]) return [(ne[0] + sw[0]) / 2, latitude];
  return [(((sw[0] + ne[0] + 360) / 2 + 540) % 360) - 180, latitude];
}

export function sameBounds(a: MapBounds | null, b: MapBounds): boolean {
  return a !== null && String([a.ne, a.sw]) === String([b.ne, b.sw]);
}
