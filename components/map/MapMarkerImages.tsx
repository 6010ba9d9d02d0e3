import { useEffect } from 'react';
import type { ImageSourcePropType } from 'react-native';

import enduroTrack from '@/assets/map-markers/enduro_track.png';
import event from '@/assets/map-markers/event.png';
import motocrossTrack from '@/assets/map-markers/motocross_track.png';
import motorcycleSchool from '@/assets/map-markers/motorcycle_school.png';
import motorcycleService from '@/assets/map-markers/motorcycle_service.png';
import motorcycleShop from '@/assets/map-markers/motorcycle_shop.png';
import race from '@/assets/map-markers/race.png';
import rider from '@/assets/map-markers/rider.png';
import search from '@/assets/map-markers/search.png';
import trackUnspecified from '@/assets/map-markers/track_unspecified.png';
import { startIconUpdates, useMapIcons } from '@/lib/map/mapIcons';
import type { MarkerIcon } from '@/lib/map/mapItems';

import { Images } from './Images';

/** The marker pictures that come with the app. */
export const MAP_MARKER_IMAGES: Readonly<Record<MarkerIcon, ImageSourcePropType>> = {
  race,
  event,
  rider,
  search,
  motocross_track: motocrossTrack,
  enduro_track: enduroTrack,
  motorcycle_school: motorcycleSchool,
  motorcycle_service: motorcycleService,
  motorcycle_shop: motorcycleShop,
  track_unspecified: trackUnspecified,
};

/**
 * Registers the app's own pictures and, under their prefix, the downloaded ones. An own picture
 * stands in for a kind that the downloaded set doesn't know yet.
 */
export function MapMarkerImages() {
  const { prefix, files } = useMapIcons();
  useEffect(startIconUpdates, []);
  const images: Record<string, ImageSourcePropType> = { ...MAP_MARKER_IMAGES };
  for (const [key, picture] of Object.entries({ ...MAP_MARKER_IMAGES, ...files })) {
    images[prefix + key] = picture;
  }
  return <Images images={images} />;
}
