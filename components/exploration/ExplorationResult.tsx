interface ExplorationResultProps {
  /** "velq:" and the id of the ride. */
  activityId: string;
}

/** What one activity has added to the rider's explored map. Nothing computes it yet. */
export function ExplorationResult(_props: ExplorationResultProps) {
  return null;
}
