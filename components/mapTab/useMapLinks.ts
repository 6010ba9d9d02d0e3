import { router, useLocalSearchParams } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { defaultIntentFilters, useMapIntent } from '@/lib/map/mapIntent';
import type { MapItem } from '@/lib/map/mapItems';
import { canonicalPlaceId } from '@/lib/places/placeCatalog';
import { usePlacesStore } from '@/lib/places/placesStore';
import { after } from '@/lib/platform/clock';

import type { MapContent } from './useMapItems';

interface MapLinks {
  content: MapContent;
  /** The map is there and in front. */
  isReady: boolean;
  onShow: (item: MapItem) => void;
}

/**
 * Shows what another screen asked for, among all others of its kind: a race or an event that the
 * route names, or a place that the places' store names. Tells whether something still waits.
 */
export function useMapLinks({ content, isReady, onShow }: MapLinks): boolean {
  const { raceId, eventId } = useLocalSearchParams<{ raceId?: string; eventId?: string }>();
  const { flyToPlaceId, clearFlyTo } = usePlacesStore();
  const { intent, setIntent } = useMapIntent();

  const show = (mode: 'events' | 'places', item: MapItem) => {
    const filters = { ...intent.filters, [mode]: defaultIntentFilters() };
    setIntent({ ...intent, mode, filters });
    onShow(item);
  };

  const eventKey = eventId ? `event:${eventId}` : raceId ? `race:${raceId}` : null;
  const event = content.eventItems.find(({ key }) => key === eventKey);
  const showEvent = useEffectEvent(() => {
    if (!event) return;
    router.setParams({ raceId: undefined, eventId: undefined });
    show('events', event);
  });
  const isEventReady = isReady && event !== undefined;
  useEffect(() => (isEventReady ? after(0, () => showEvent()) : undefined), [isEventReady]);

  const showPlace = useEffectEvent(() => {
    const key = flyToPlaceId && `place:${canonicalPlaceId(flyToPlaceId, content.places)}`;
    const place = content.documents.find((document) => document.key === key)?.item;
    clearFlyTo();
    if (place) show('places', place);
  });
  const isPlaceReady = isReady && flyToPlaceId !== null && content.places !== undefined;
  useEffect(() => (isPlaceReady ? after(0, () => showPlace()) : undefined), [isPlaceReady]);

  return eventKey !== null || flyToPlaceId !== null;
}
