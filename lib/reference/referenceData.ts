import { maintenanceTemplates } from './maintenanceTemplates';
import { motorcycleBrands } from './motorcycleBrands';
import { raceTowns } from './raceTowns';
import type { ReferenceKind } from './referenceRecords';

/*
 * All lists together, for their refresh. Whoever reads one takes it from its own file: the first
 * screen doesn't wait for the others.
 */

const LISTS = {
  motorcycles: motorcycleBrands,
  maintenance: maintenanceTemplates,
  race_locations: raceTowns,
} as const;

export function replaceReference(kind: ReferenceKind, list: unknown): void {
  LISTS[kind].replace(list);
}
