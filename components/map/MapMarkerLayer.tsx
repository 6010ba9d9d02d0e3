/*
 * Turns the items into GeoJSON points and draws them from two sources. The first one clusters:
 * filters on the cluster count split its features between circles with numbers and single pins
 * with labels. The second holds just the selected item and doesn't cluster, so its pin shows at
 * any zoom. Presses and the ref belong to the first source alone.
 */
import type { FeatureCollection, Point } from 'geojson';
import { useMemo, type Ref } from 'react';

import { COLORS } from '@/lib/config/palette';
import { MAP_CLUSTER_RADIUS, MAP_MAX_ZOOM } from '@/lib/map/mapClusters';
import { mapMarkerIcon, type MapItem } from '@/lib/map/mapItems';

import { CircleLayer } from './CircleLayer';
import type { ShapePressEvent, ShapeSourceRef } from './mapProps';
import type { Expression, SymbolLayerStyle } from './mapStyle';
import { ShapeSource } from './ShapeSource';
import { SymbolLayer } from './SymbolLayer';

/**
 * Clustering puts this property on the clusters it makes; markersOf never sets it, so its presence
 * tells the two kinds apart.
 */
const IS_CLUSTER: Expression = ['has', 'point_count'];
const IS_ITEM: Expression = ['!', IS_CLUSTER];
/** Races and events say what they are in the list; their names would cover the map. */
const IS_NAMED: Expression = [
  'all',
  IS_ITEM,
  ['!', ['in', ['get', 'category'], ['literal', ['event', 'race']]]],
];

/**
 * The layers can read only what is in the properties, so the key is repeated there for the
 * selection and the icon name is worked out in advance.
 */
function markersOf(items: readonly MapItem[]): FeatureCollection<Point> {
  return {
    type: 'FeatureCollection',
    features: items.map((item) => ({
      type: 'Feature',
      id: item.key,
      geometry: { type: 'Point', coordinates: item.coordinate },
      properties: {
        key: item.key,
        title: item.title,
        category: item.category,
        icon: mapMarkerIcon(item),
      },
    })),
  };
}

interface MapMarkerLayerProps {
  ref?: Ref<ShapeSourceRef>;
  /**
   * Compared by identity: a new array with the same items builds new features and makes the map
   * cluster again.
   */
  items: readonly MapItem[];
  selectedKey: string | null;
  /** Of `useMapIcons`. */
  iconPrefix: string;
  onPress: (event: ShapePressEvent) => void;
}

/** All markers of the map tab, gathered in clusters where they lie close. */
export function MapMarkerLayer({
  ref,
  items,
  selectedKey,
  iconPrefix,
  onPress,
}: MapMarkerLayerProps) {
  // The map gathers its clusters anew for every new object.
  const markers = useMemo(() => markersOf(items), [items]);
  // Empty when nothing is selected or the selected item has left the list; the second source then
  // draws nothing.
  const selected = useMemo(
    () => markersOf(items.filter(({ key }) => key === selectedKey)),
    [items, selectedKey],
  );
  // Builds the choice as a map expression, so a new selection changes only the style and leaves
  // the clustered data alone. For the size, the selected pin gets 0.75 and the others 0.625.
  const ifSelected = (yes: number, no: number): Expression => [
    'case',
    ['==', ['get', 'key'], selectedKey ?? ''],
    yes,
    no,
  ];
  // Shared by both pin layers, so that the selected pin looks the same in either source.
  const pin = {
    iconImage: ['concat', iconPrefix, ['get', 'icon']],
    iconAllowOverlap: true,
    iconPadding: 4,
    iconEmissiveStrength: 1,
  } satisfies SymbolLayerStyle;
  // Clusters end one zoom level before the source does, which leaves a last level with single
  // points. Circle radius goes by steps: 9 points give 19, 12 give 23, and 30 or more give 28.
  return (
    <>
      <ShapeSource
        ref={ref}
        id="map-discovery"
        shape={markers}
        cluster
        clusterRadius={MAP_CLUSTER_RADIUS}
        clusterMaxZoomLevel={MAP_MAX_ZOOM}
        maxZoomLevel={MAP_MAX_ZOOM + 1}
        hitbox={HITBOX}
        onPress={onPress}
      >
        <CircleLayer
          id="discovery-clusters"
          filter={IS_CLUSTER}
          style={{
            circleRadius: ['step', ['get', 'point_count'], 19, 10, 23, 30, 28],
            circleColor: COLORS.surface,
            circleStrokeColor: COLORS.accent,
            circleStrokeWidth: 3,
            circleEmissiveStrength: 1,
          }}
        />
        <SymbolLayer
          id="discovery-cluster-count"
          filter={IS_CLUSTER}
          style={{
            textField: ['get', 'point_count_abbreviated'],
            textSize: 14,
            textColor: COLORS.text,
            textAllowOverlap: true,
            textEmissiveStrength: 1,
          }}
        />
        <SymbolLayer
          id="discovery-pins"
          filter={IS_ITEM}
          style={{
            ...pin,
            iconSize: ifSelected(SELECTED_SIZE, 0.625),
            symbolSortKey: ifSelected(1, 0),
          }}
        />
        <SymbolLayer
          id="discovery-labels"
          filter={IS_NAMED}
          minZoomLevel={8}
          style={{
            textField: ['get', 'title'],
            textSize: 12,
            textAnchor: 'top',
            textOffset: [0, 2.3],
            textMaxWidth: 11,
            textColor: COLORS.text,
            textHaloColor: COLORS.background,
            textHaloWidth: 1.5,
            textEmissiveStrength: 1,
          }}
        />
      </ShapeSource>
      {/* The chosen one may be hidden in a cluster: here it has a pin all the same. */}
      <ShapeSource id="map-selection" shape={selected}>
        <SymbolLayer id="selection-pin" style={{ ...pin, iconSize: SELECTED_SIZE }} />
      </ShapeSource>
    </>
  );
}

const HITBOX = { width: 44, height: 44 };
/**
 * Used in both sources: where the selected item isn't clustered, its two pins lie exactly on each
 * other.
 */
const SELECTED_SIZE = 0.75;
