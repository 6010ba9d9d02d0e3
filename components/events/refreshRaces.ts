/** Reads the calendar of races anew. The refresh knows all catalogs, so it comes on demand. */
export async function refreshRaces(): Promise<void> {
  const { refreshCatalogs } = await import('@/lib/catalogs/refreshCatalogs');
  await refreshCatalogs(true, ['races', 'race_locations']);
}
