interface ExplorationLayerProps {
  /** Off, it draws nothing. */
  showPlaces?: boolean;
}

/** The places that the rider has visited, as layers of a map. Nothing finds them out yet. */
export function ExplorationLayer(_props: ExplorationLayerProps) {
  return null;
}
