/*
 * Checks an unknown value as a list of places and hands back the same array, or throws at the
 * first fault. Each record must pass a shape check before its id and legacy ids are noted in two
 * sets that last for one call. The sets are compared only after the loop, because a legacy id may
 * clash with a place further down the list.
 */
import { isRecord } from '@/lib/backend/record';
import { isOnEarth } from '@/lib/geo/coordinate';

import { PLACE_CATEGORIES, PLACE_TEXTS, type Place } from './place';
import { safeWebsiteUrl } from './placeLinks';

/** Each must be there, if only as null. */
const OPTIONAL_TEXTS = [...PLACE_TEXTS, 'schoolSubtype'] as const;

const isText = (value: unknown): value is string => typeof value === 'string';
const isTexts = (value: unknown): value is string[] => Array.isArray(value) && value.every(isText);
/**
 * Null and 0 pass. NaN fails at >= 0, Infinity only at isFinite.
 */
const isLength = (value: unknown) =>
  value === null || (typeof value === 'number' && value >= 0 && Number.isFinite(value));
const isTextsByField = (value: unknown) => isRecord(value) && Object.values(value).every(isTexts);
const isSource = (value: unknown) =>
  isRecord(value) &&
  isText(value.id) &&
  isText(value.label) &&
  isText(value.url) &&
  safeWebsiteUrl(value.url) !== null;

function isPlace(record: unknown): record is Place {
  // The order matters: isRecord lets the fields be read, and isTexts proves categories an array
  // before its length and every are used. Object.hasOwn keeps inherited names such as 'toString'
  // from passing as categories.
  return (
    isRecord(record) &&
    isText(record.id) &&
    record.id !== '' &&
    isText(record.name) &&
    record.name.trim() !== '' &&
    isOnEarth(record) &&
    [record.aliases, record.categories, record.disciplines, record.reviewReasons].every(isTexts) &&
    (record.categories as string[]).length > 0 &&
    (record.categories as string[]).every((key) => Object.hasOwn(PLACE_CATEGORIES, key)) &&
    OPTIONAL_TEXTS.every((field) => record[field] === null || isText(record[field])) &&
    typeof record.descriptionGenerated === 'boolean' &&
    isText(record.coordinateMethod) &&
    isLength(record.lengthM) &&
    Array.isArray(record.sources) &&
    record.sources.every(isSource) &&
    isTextsByField(record.fieldSources) &&
    isTextsByField(record.conflicts)
  );
}

/** Remembers texts; false for one that it knows already. */
function takesNew(known: Set<string>, text: string): boolean {
  const isNew = !known.has(text);
  known.add(text);
  return isNew;
}

/** The very list, once every record in it is sound. */
export function validatePlaces(entries: unknown): Place[] {
  if (!Array.isArray(entries)) throw new Error('Некорректный каталог мест');
  const ids = new Set<string>();
  const legacyIds = new Set<string>();
  // A check that passes also notes the id, so 'a' on two places, or twice on one, fails the second
  // time.
  const isLegacyId = (id: unknown) =>
    isText(id) && id.trim() !== '' && id.length <= 200 && takesNew(legacyIds, id);

  for (const record of entries as unknown[]) {
    const isSound =
      isPlace(record) &&
      takesNew(ids, record.id) &&
      (record.legacyIds === undefined ||
        (Array.isArray(record.legacyIds) && record.legacyIds.every(isLegacyId)));
    if (!isSound) throw new Error('Некорректная запись каталога мест');
  }
  // An earlier id of one place would otherwise hide another.
  if ([...legacyIds].some((id) => ids.has(id))) {
    // A place with both id 'a' and legacy id 'a' gets this far, since each set has seen 'a' just
    // once.
    throw new Error('Некорректные прежние ID каталога мест');
  }
  return entries as Place[];
}
