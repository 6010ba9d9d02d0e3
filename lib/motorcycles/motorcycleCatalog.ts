/*
 * Looks up brands and models in the reference catalog by name or alias. Typed text and catalog
 * text both go through searchKey before they are compared: finding needs equal keys, searching
 * only a key that contains the typed part. Models are reached through their brand, so an unknown
 * brand gives no model and an empty list.
 */
import { getMotorcycleCatalog } from '@/lib/reference/motorcycleBrands';
import type { MotorcycleBrand, MotorcycleModel } from '@/lib/reference/referenceRecords';
import { searchKey } from '@/lib/catalogs/searchKey';

interface Named {
  name: string;
  aliases?: readonly string[];
}

function someKey({ name, aliases = [] }: Named, matches: (key: string) => boolean): boolean {
  return [name, ...aliases].some((text) => matches(searchKey(text)));
}

function findByKey<Entry extends Named>(
  entries: readonly Entry[],
  text: string,
): Entry | undefined {
  const wanted = searchKey(text);
  // If two entries share a key, the first in catalog order wins.
  return entries.find((entry) => someKey(entry, (key) => key === wanted));
}

function filterByKey<Entry extends Named>(entries: readonly Entry[], query: string): Entry[] {
  const part = searchKey(query);
  return entries.filter((entry) => someKey(entry, (key) => key.includes(part)));
}

export function findMotorcycleBrand(text: string): MotorcycleBrand | undefined {
  return findByKey(getMotorcycleCatalog(), text);
}

export function searchMotorcycleBrands(query: string): MotorcycleBrand[] {
  return filterByKey(getMotorcycleCatalog(), query);
}

export function findMotorcycleModel(brand: string, model: string): MotorcycleModel | undefined {
  return findByKey(findMotorcycleBrand(brand)?.models ?? [], model);
}

export function searchMotorcycleModels(brand: string, query: string): MotorcycleModel[] {
  return filterByKey(findMotorcycleBrand(brand)?.models ?? [], query);
}
