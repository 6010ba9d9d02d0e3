import { createContext } from 'react';

/** Tells how large the map around is, in points. */
export const MapSizeContext = createContext<() => { width: number; height: number } | null>(
  () => null,
);
