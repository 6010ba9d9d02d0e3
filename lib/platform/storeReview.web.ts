/** Nobody installs a page from a store. */
export async function prepareReview(): Promise<(() => Promise<void>) | null> {
  return null;
}
