/*
 * Keeps the motorcycle catalog; its getter reads a closure, so it works detached.
 */
import motorcycles from '@/assets/catalogs/motorcycles.json';

import { createReferenceList } from './referenceList';

export const motorcycleBrands = createReferenceList('motorcycles', motorcycles.entries);

export const getMotorcycleCatalog = motorcycleBrands.get;
