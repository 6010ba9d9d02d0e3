import { RideSearchMarker } from '@/components/social/RideSearchMarker';
import type { MapItem } from '@/lib/map/mapItems';
import { useMapStore } from '@/lib/map/mapStore';

const LEAST_ZOOM = 12;
const MOST = 50;

interface RideSearchMarkersProps {
  /** In the visible area. */
  items: readonly MapItem[];
  onSelect: (item: MapItem) => void;
}

/** From near, riders who look for company show their faces. */
export function RideSearchMarkers({ items, onSelect }: RideSearchMarkersProps) {
  const isNear = useMapStore(({ currentZoom }) => currentZoom >= LEAST_ZOOM);
  if (!isNear) return null;
  return items
    .filter(({ category }) => category === 'search')
    .slice(0, MOST)
    .map((item) => <RideSearchMarker key={item.key} item={item} onPress={() => onSelect(item)} />);
}
