import { MAPBOX_ACCESS_TOKEN } from '@/lib/config/settings';
import { setMapAccessToken } from '@/lib/platform/mapSdk';

let configured = false;

/** Hands the map its token, once, before any map is shown. */
export function configureMapbox(): void {
  if (configured) return;
  configured = true;
  setMapAccessToken(MAPBOX_ACCESS_TOKEN);
}
