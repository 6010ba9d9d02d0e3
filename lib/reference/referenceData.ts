import { maintenanceTemplates } from './maintenanceTemplates';
import { motorcycleBrands } from './motorcycleBrands';
import { raceTowns } from './raceTowns';

/*
 * All lists together, for their refresh. Whoever reads one takes it from its own file: the first
 * screen doesn't wait for the others.
 */

/** What is neither motorcycles nor maintenance is where races are held. */
export function replaceReference(kind: string, list: unknown): void {
  if (kind === 'motorcycles') motorcycleBrands.replace(list);
  else if (kind === 'maintenance') maintenanceTemplates.replace(list);
  else raceTowns.replace(list);
}
