import { useState } from 'react';

import type { MapItem } from '@/lib/map/mapItems';

import type { MapContent } from './useMapItems';

/** Shown whatever the filters say. */
interface Guest {
  key: string;
  /** The search found it, or another screen led to it. */
  from: 'search' | 'link';
}

/** One that a link led to may be over: the search doesn't know it any more. */
function itemOf({ key, from }: Guest, { documents, eventItems }: MapContent): MapItem | undefined {
  const linked = from === 'link' ? eventItems.find((item) => item.key === key) : undefined;
  return linked ?? documents.find((document) => document.key === key)?.item;
}

/** Keeps the last list while a new one says the same: the map gathers clusters for each anew. */
function keepList(): (items: MapItem[]) => MapItem[] {
  let last: MapItem[] = [];
  return (items) => {
    if (JSON.stringify(items) !== JSON.stringify(last)) last = items;
    return last;
  };
}

/** Which marker the rider has chosen, and the markers of the map together with a guest. */
export function useMapSelection(content: MapContent) {
  const [selectedKey, setSelectedKey] = useState<string | null>(null);
  const [guest, setGuest] = useState<Guest | null>(null);
  const [keep] = useState(keepList);

  // What the search found stays until the rider turns to something else.
  const isInvited = guest !== null && (guest.from === 'search' || guest.key === selectedKey);
  const invited = isInvited ? itemOf(guest, content) : undefined;
  const isExtra = invited && !content.items.some(({ key }) => key === invited.key);
  const items = keep(isExtra ? [...content.items, invited] : content.items);
  const selected = items.find(({ key }) => key === selectedKey) ?? null;
  if (selectedKey && !selected) setSelectedKey(null);

  return {
    items,
    selected,
    select(key: string) {
      if (guest?.key !== key) setGuest(null);
      setSelectedKey(key);
    },
    invite(next: Guest) {
      setGuest(next);
      setSelectedKey(next.key);
    },
    /** Only the preview closes. */
    deselect: () => setSelectedKey(null),
    clear() {
      setSelectedKey(null);
      setGuest(null);
    },
  };
}
