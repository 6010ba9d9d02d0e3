/** Tells the recommendations that the rider is around. There are no recommendations yet. */
export function startRecommendationActivity(_accountId: string): () => void {
  return () => {};
}
