import maintenance from '@/assets/catalogs/maintenance.json';
import motorcycles from '@/assets/catalogs/motorcycles.json';
import raceLocations from '@/assets/catalogs/race-locations.json';

import type {
  EngineType,
  MaintenanceTemplate,
  MotorcycleBrand,
  RaceLocation,
  ReferenceKind,
  ReferenceLists,
} from './referenceRecords';
import { validateReference } from './validateReference';

function builtIn<Kind extends ReferenceKind>(kind: Kind, list: unknown): ReferenceLists[Kind] {
  validateReference(kind, list);
  return list as ReferenceLists[Kind];
}

/** What ships with the app stays in force until a refresh installs a newer list. */
const lists: ReferenceLists = {
  motorcycles: builtIn('motorcycles', motorcycles.entries),
  maintenance: builtIn('maintenance', maintenance.entries),
  race_locations: builtIn('race_locations', raceLocations.entries),
};

export function replaceReference<Kind extends ReferenceKind>(kind: Kind, list: unknown): void {
  validateReference(kind, list);
  lists[kind] = JSON.parse(JSON.stringify(list)) as ReferenceLists[Kind];
}

export function getMotorcycleCatalog(): readonly MotorcycleBrand[] {
  return lists.motorcycles;
}

export function getMaintenanceTemplate(engineType: EngineType): MaintenanceTemplate | undefined {
  return lists.maintenance.find((template) => template.engineType === engineType);
}

export function getRaceLocations(): readonly RaceLocation[] {
  return lists.race_locations;
}
