import { create } from 'zustand';

/** The reference lists that a refresh keeps current. */
export type CatalogKind = 'races' | 'places' | 'motorcycles' | 'maintenance' | 'race_locations';

interface Catalogs {
  /** Grows with every change of what screens show from catalogs. */
  version: number;
  /** Why a list could not be refreshed last time, in the rider's words. */
  errors: Partial<Record<CatalogKind, string>>;
  refreshing: boolean;
}

/** What screens need to know about the catalogs. */
export const useCatalogs = create<Catalogs>(() => ({
  version: 0,
  errors: {},
  refreshing: false,
}));

export function announceCatalogChange(): void {
  useCatalogs.setState(({ version }) => ({ version: version + 1 }));
}
