/** Refreshes the catalogs of races, places and motorcycles. They come with the app for now. */
export function startCatalogRefresh(): () => void {
  return () => {};
}
