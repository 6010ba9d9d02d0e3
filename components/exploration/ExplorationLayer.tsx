/*
 * Draws the explored land and the visited places on a map and answers taps on them. A tap on a
 * place goes to the caller's handler or opens a card, while a tap on a cluster opens the list of
 * its cities, whose picks take the same path as a direct tap. The card gives way to the cluster's
 * list, so the two sheets don't show together.
 */
import type { Feature } from 'geojson';
import { router } from 'expo-router';
import { useEffect, useRef, useState } from 'react';

import type { ShapePressEvent, ShapeSourceRef } from '@/components/map/mapProps';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { ensureExploration } from '@/lib/exploration/exploration';
import { EMPTY_CATALOG } from '@/lib/exploration/records';
import { explorationRenderData } from '@/lib/exploration/renderData';

import { ClusterCitiesSheet } from './ClusterCitiesSheet';
import { LandGlow } from './LandGlow';
import { PickedPlaceLayers } from './PickedPlaceLayers';
import { PlaceSheet } from './PlaceSheet';
import { useClusterCities } from './useClusterCities';
import { useOwnExploration } from './useOwnExploration';
import { VisitedPlacesLayers } from './VisitedPlacesLayers';

interface PlacesProps {
  /** Begins the names of its sources and layers. */
  id?: string;
  /** A place that the caller highlights. */
  selectedPlaceId?: string;
  /** Without it, a tap opens a card of the place. */
  onPlacePress?: (placeId: string) => void;
}

interface ExplorationLayerProps extends PlacesProps {
  /** Off, it draws nothing and asks for nothing. */
  showPlaces?: boolean;
}

/** The explored land and the visited places, as layers of a map. The fog comes with `MapAppearance`. */
export function ExplorationLayer({ showPlaces = true, ...props }: ExplorationLayerProps) {
  const identity = useSocialAuthIdentity();
  // The key mounts everything anew when the account changes, so a card opened for one account
  // doesn't stay for the next. While off, nothing is mounted and the loading effect doesn't run.
  return showPlaces ? <Places key={identity} {...props} /> : null;
}

function Places({ id = 'exploration', selectedPlaceId, onPlacePress }: PlacesProps) {
  const snapshot = useOwnExploration((state) => state.snapshot);
  const catalog = useOwnExploration((state) => state.catalog) ?? EMPTY_CATALOG;
  const cities = useRef<ShapeSourceRef>(null);
  const cluster = useClusterCities(cities);
  // Keeps the id and not the place, so the card follows a catalog that is replaced. Empty means no
  // card.
  const [cardId, setCardId] = useState('');

  useEffect(() => {
    void ensureExploration();
  }, []);

  const find = (placeId: string) => catalog.places.find((place) => place.id === placeId);
  const card = cardId ? find(cardId) : undefined;
  // The caller's place goes before the card's. If the catalog doesn't have it, nothing is
  // highlighted.
  const picked = selectedPlaceId ? find(selectedPlaceId) : card;
  const open = onPlacePress ?? setCardId;

  const press = ({ features }: ShapePressEvent) => {
    const feature: Feature | undefined = features[0];
    const placeId: unknown = feature?.properties?.id;
    // Only the first feature counts. One without a string id is taken for a cluster, and a press
    // without features does nothing.
    if (typeof placeId === 'string') open(placeId);
    else if (feature) cluster.open(feature);
  };

  return (
    <>
      {snapshot?.coverage ? <LandGlow id={`${id}-land`} coverage={snapshot.coverage} /> : null}
      <VisitedPlacesLayers
        id={id}
        data={explorationRenderData(snapshot, catalog)}
        cities={cities}
        onPress={press}
      />
      {picked ? <PickedPlaceLayers key={picked.id} id={id} place={picked} /> : null}
      <OverlayPresence>
        {cluster.isOpen ? (
          <ClusterCitiesSheet
            {...cluster}
            onPick={(placeId) => {
              // The card waits for this sheet to close, so without this call the picked place
              // would stay hidden.
              cluster.close();
              open(placeId);
            }}
          />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {card && !cluster.isOpen ? (
          <PlaceSheet
            place={card}
            progress={snapshot?.places.find((place) => place.id === card.id)}
            onClose={() => setCardId('')}
            onDetails={() => {
              // Closed first, so the card isn't still open when the rider comes back to the map.
              setCardId('');
              router.push({ pathname: '/exploration', params: { placeId: card.id } });
            }}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}
