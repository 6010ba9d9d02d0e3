import { create } from 'zustand';

/** Tells screens that a catalog which they show has been replaced. */
export const useCatalogs = create(() => ({ version: 0 }));

export function announceCatalogChange(): void {
  useCatalogs.setState(({ version }) => ({ version: version + 1 }));
}
