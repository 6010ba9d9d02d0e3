import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { activeIntentFilters, mapContext, type MapIntent } from '@/lib/map/mapIntent';
import type { MapItem } from '@/lib/map/mapItems';
import type { MapStyleKey } from '@/lib/map/mapStyles';

import { GeoVisibility } from './GeoVisibility';
import { MapItemList } from './MapItemList';
import type { ListState } from './MapListButton';
import { MapSheet } from './MapSheet';
import { MapStyleOptions } from './MapStyleOptions';

export type MapPanel = 'list' | 'style' | 'privacy';

interface MapPanelsProps {
  panel: MapPanel | null;
  intent: MapIntent;
  /** In the visible area. */
  items: readonly MapItem[];
  /** Takes the place of any panel. */
  group: readonly MapItem[] | null;
  state: ListState;
  mapStyle: MapStyleKey;
  onMapStyleChange: (mapStyle: MapStyleKey) => void;
  onSelect: (item: MapItem) => void;
  onOpenPlaces: () => void;
  onRetry: () => void;
  onFilters: () => void;
  /** By the rider, who wants back to the map: the group is done with, too. */
  onClose: () => void;
  /** On the way to something else. */
  onLeave: () => void;
}

/** The sheets over the map: the markers as a list, those of one group, the map's styles, who sees the rider. */
export function MapPanels({ panel, intent, items, group, state, ...props }: MapPanelsProps) {
  const { mapStyle, onClose, onLeave } = props;
  const context = mapContext(intent);
  const leaveFor = (next: () => void) => () => {
    onLeave();
    next();
  };
  const isOfPlaces = context === 'places' || context === 'savedPlaces';
  const list = {
    state,
    placeType: isOfPlaces ? activeIntentFilters(intent).placeType : ('all' as const),
    onRetry: props.onRetry,
    onFilters: leaveFor(props.onFilters),
    onSelect(item: MapItem) {
      onClose();
      props.onSelect(item);
    },
  };
  const { count, allMatchingCount } = state;
  const total = allMatchingCount > count ? ` · всего найдено ${allMatchingCount}` : '';
  return (
    <OverlayPresence>
      {group ? (
        <MapSheet key="group" title="Объекты рядом" scroll={false} onClose={onClose}>
          <MapItemList {...list} items={group} heading={`Выберите объект · ${group.length}`} />
        </MapSheet>
      ) : panel === 'list' ? (
        <MapSheet key="list" title="В этой области" scroll={false} onClose={onClose}>
          <MapItemList
            {...list}
            items={items}
            heading={`Объектов в этой области: ${count}${total}`}
            onOpenPlaces={isOfPlaces ? leaveFor(props.onOpenPlaces) : undefined}
          />
        </MapSheet>
      ) : panel === 'style' ? (
        <MapSheet key="style" title="Вид карты" onClose={onClose}>
          <MapStyleOptions
            mapStyle={mapStyle}
            onChange={(next) => leaveFor(() => props.onMapStyleChange(next))()}
          />
        </MapSheet>
      ) : panel === 'privacy' ? (
        <MapSheet key="privacy" title="Кто видит мою позицию" onClose={onClose}>
          <GeoVisibility />
        </MapSheet>
      ) : null}
    </OverlayPresence>
  );
}
