/*
 * Searches for a name in two places at once: on the server, after a pause in typing, and in the
 * catalog on the device, at every render. The server's answer is kept with the text it was given
 * for, so results never show under another query.
 */
import { useEffect, useState } from 'react';

import { validLocation, type LocationPayload } from '@/lib/messaging/messagePayload';
import { messengerRPC } from '@/lib/messaging/messengerApi';
import { usePlaces } from '@/lib/places/placeCatalog';
import { searchPlaces } from '@/lib/places/placeSearch';
import { after } from '@/lib/platform/clock';

const PAUSE_MS = 300;
const LEAST_LETTERS = 2;
const MOST_PLACES = 8;

function parseLocations(data: unknown): LocationPayload[] {
  return Array.isArray(data) ? data.filter(validLocation) : [];
}

/** Tracks and places by name: the server's, and those that this device has without a network. */
export function useLocationSearch(query: string) {
  const text = query.trim();
  const catalog = usePlaces();
  const [answer, setAnswer] = useState<{ text: string; found: LocationPayload[] }>();

  useEffect(() => {
    // One letter is too little for the server, though the device's own places are already searched
    // with it.
    if (text.length < LEAST_LETTERS) return;
    let isWanted = true;
    const cancel = after(PAUSE_MS, () => {
      messengerRPC('messenger_location_search', { p_query: text }, parseLocations).then(
        (found) => {
          if (isWanted) setAnswer({ text, found });
        },
        // The places of this device remain.
        () => {},
      );
    });
    return () => {
      // Cancelling stops a request that hasn't begun, and the flag ignores the answer of one that
      // has.
      isWanted = false;
      cancel();
    };
  }, [text]);

  const isAnswered = answer?.text === text;
  const found = isAnswered ? answer.found : [];
  // A place found by both is listed once, as the server's result.
  const known = new Set(found.map(({ sourceRef }) => sourceRef?.id));
  const places = text
    ? searchPlaces({ query: text }, catalog.places ?? []).slice(0, MOST_PLACES)
    : [];
  return {
    /** Off while there may still be something to come. */
    isNothing:
      isAnswered && (!!catalog.places || catalog.failed) && found.length + places.length === 0,
    found,
    places: places.map(({ place }) => place).filter(({ id }) => !known.has(id)),
  };
}
