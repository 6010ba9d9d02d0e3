/** Deletes the account's imported workouts. Android has no import, so there are none. */
export async function purgeHealthImportOwner(_accountId: string): Promise<void> {}
