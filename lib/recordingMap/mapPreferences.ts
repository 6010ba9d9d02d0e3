import type { Coordinate } from '@/lib/geo/coordinate';
import type { MapStyleKey } from '@/lib/map/mapStyles';

/*
 * How each account left its recording maps, for as long as the app runs: the ride opens as the ride
 * tab was left, and again as the rider left it.
 */

export interface RideCamera {
  centerCoordinate?: Coordinate;
  zoomLevel: number;
  heading?: number;
  pitch: number;
}

export interface RideView {
  /** Whether the camera goes with the rider. */
  follow: boolean;
  camera: RideCamera;
}

interface AccountMaps {
  style?: MapStyleKey;
  /** By ride; null is the map without one. */
  views: Map<string | null, RideView>;
  lastCamera?: RideCamera;
}

const mapPreferences = new Map<string, AccountMaps>();

export const FOLLOW_ZOOM = 17.5;
const DEFAULT_STYLE: MapStyleKey = '3d';

export function pitchOf(style: MapStyleKey): number {
  return style === '3d' ? 45 : 0;
}

function mapsOf(account: string | null): AccountMaps {
  const key = account ?? 'anonymous';
  const known = mapPreferences.get(key);
  if (known) return known;
  const maps: AccountMaps = { views: new Map() };
  mapPreferences.set(key, maps);
  return maps;
}

/** What a recording map shows when it opens. `start` is where the ride has got to. */
export function openRideView(
  account: string | null,
  ride: string | null,
  start?: Coordinate,
): RideView & { style: MapStyleKey } {
  const { style = DEFAULT_STYLE, views, lastCamera } = mapsOf(account);
  const view = views.get(ride);
  const saved = view?.camera ?? lastCamera;
  return {
    style,
    follow: view?.follow ?? true,
    camera: {
      zoomLevel: FOLLOW_ZOOM,
      pitch: pitchOf(style),
      ...saved,
      centerCoordinate: saved?.centerCoordinate ?? start,
    },
  };
}

/** The rider chose a style, or whether the camera follows; the camera stays as last seen. */
export function saveRideChoice(
  account: string | null,
  ride: string | null,
  { style, follow, camera }: RideView & { style: MapStyleKey },
): void {
  const maps = mapsOf(account);
  maps.style = style;
  maps.views.set(ride, { follow, camera: maps.views.get(ride)?.camera ?? camera });
}

/** Every move of the camera, so that the next map begins there. */
export function saveRideCamera(account: string | null, ride: string | null, view: RideView): void {
  const maps = mapsOf(account);
  maps.views.set(ride, view);
  maps.lastCamera = view.camera;
}
