import { isRecord, type Fields } from '@/lib/backend/record';
import { validatePlaces } from '@/lib/places/validatePlaces';
import { parseRaceDataset } from '@/lib/races/parseRaceDataset';
import { validateReference } from '@/lib/reference/validateReference';

import type { CatalogKind } from './catalogVersion';

/** One published state of a catalog, as the backend sends it and as the device keeps it. */
export interface CatalogSnapshot {
  /** Never goes down; the same number means the same content. */
  revision: number;
  metadata: Fields;
  entries: unknown[];
}

/** The very snapshot, once it can be used as it stands. */
export function validateSnapshot(kind: CatalogKind, value: unknown): CatalogSnapshot {
  if (
    !isRecord(value) ||
    !Number.isSafeInteger(value.revision) ||
    (value.revision as number) < 1 ||
    !isRecord(value.metadata) ||
    !Array.isArray(value.entries) ||
    value.entries.length === 0
  ) {
    throw new Error('Некорректный ответ каталога');
  }
  const { metadata, entries } = value;
  if (kind === 'races') {
    parseRaceDataset({ ...metadata, events: entries });
  } else if (kind === 'places') {
    validatePlaces(entries);
    const { count, snapshotDate } = metadata;
    const isDated = typeof snapshotDate === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(snapshotDate);
    if (count !== entries.length || !isDated) {
      throw new Error('Некорректная версия каталога мест');
    }
  } else {
    if (metadata.schemaVersion !== 1) throw new Error('Некорректная версия справочника');
    validateReference(kind, entries);
  }
  return value as unknown as CatalogSnapshot;
}
