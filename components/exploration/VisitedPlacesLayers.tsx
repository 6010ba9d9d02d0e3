import type { Ref } from 'react';

import { CircleLayer } from '@/components/map/CircleLayer';
import { FillLayer } from '@/components/map/FillLayer';
import type { ShapePressEvent, ShapeSourceRef } from '@/components/map/mapProps';
import type { Expression } from '@/components/map/mapStyle';
import { ShapeSource } from '@/components/map/ShapeSource';
import { SymbolLayer } from '@/components/map/SymbolLayer';
import type { ExplorationRenderData } from '@/lib/exploration/renderData';

import { OPEN_LAND } from './explorationColors';

/** Closer in, only the explored land itself counts. */
const HIDDEN_FROM_ZOOM = 12;
const GROUPED_UP_TO_ZOOM = 8;

const IS_GROUP: Expression = ['has', 'point_count'];
const IS_CITY: Expression = ['!', IS_GROUP];

const AREA = {
  fillColor: '#FFFFFF',
  fillOpacity: 0.025,
  fillOutlineColor: '#252525',
  fillEmissiveStrength: 1,
} as const;
const DOT = {
  circleColor: OPEN_LAND,
  circleStrokeColor: '#FFFFFF',
  circleStrokeWidth: 2,
  circleEmissiveStrength: 1,
} as const;
const HALO = {
  circleRadius: 13,
  circleColor: '#74E5BC',
  circleOpacity: 0.18,
  circleEmissiveStrength: 1,
} as const;
const CITY = { ...DOT, circleRadius: 7 } as const;
const GROUP = { ...DOT, circleRadius: 18 } as const;
const COUNT = {
  textField: ['to-string', ['get', 'point_count']] as Expression,
  textSize: 13,
  textColor: '#102B23',
  textEmissiveStrength: 1,
  textAllowOverlap: true,
} as const;
const NAME = {
  textField: ['get', 'name'] as Expression,
  textSize: 12,
  textOffset: [0, 1.3],
  textColor: '#D5F9E9',
  textHaloColor: '#10231B',
  textHaloWidth: 1.8,
  textEmissiveStrength: 1,
};

interface VisitedPlacesLayersProps {
  id: string;
  data: ExplorationRenderData;
  cities: Ref<ShapeSourceRef>;
  onPress: (event: ShapePressEvent) => void;
}

/** Outlines close by, dots and numbered groups from afar. */
export function VisitedPlacesLayers({ id, data, cities, onPress }: VisitedPlacesLayersProps) {
  const upToTowns = { maxZoomLevel: HIDDEN_FROM_ZOOM };
  return (
    <>
      <ShapeSource id={`${id}-areas`} shape={data.boundaries} onPress={onPress}>
        <FillLayer id={`${id}-areas-fill`} minZoomLevel={8} {...upToTowns} style={AREA} />
      </ShapeSource>
      <ShapeSource
        ref={cities}
        id={`${id}-cities`}
        shape={data.cities}
        cluster
        clusterRadius={42}
        clusterMaxZoomLevel={GROUPED_UP_TO_ZOOM}
        onPress={onPress}
      >
        <CircleLayer id={`${id}-city-halo`} filter={IS_CITY} {...upToTowns} style={HALO} />
        <CircleLayer id={`${id}-city-dot`} filter={IS_CITY} {...upToTowns} style={CITY} />
        <CircleLayer id={`${id}-city-group`} filter={IS_GROUP} {...upToTowns} style={GROUP} />
        <SymbolLayer id={`${id}-city-count`} filter={IS_GROUP} {...upToTowns} style={COUNT} />
        <SymbolLayer
          id={`${id}-city-name`}
          filter={IS_CITY}
          minZoomLevel={6}
          {...upToTowns}
          style={NAME}
        />
      </ShapeSource>
    </>
  );
}
