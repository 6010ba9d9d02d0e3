/*
 * Keeps the maintenance templates, bundled ones first, and finds one by engine type in whichever
 * list is in force at the moment of the call.
 */
import maintenance from '@/assets/catalogs/maintenance.json';

import { createReferenceList } from './referenceList';
import type { EngineType, MaintenanceTemplate } from './referenceRecords';

export const maintenanceTemplates = createReferenceList('maintenance', maintenance.entries);

export function getMaintenanceTemplate(engineType: EngineType): MaintenanceTemplate | undefined {
  return maintenanceTemplates.get().find((template) => template.engineType === engineType);
}
