/*
 * Folds catalog records that describe one track into a single place, without touching the records
 * passed in. Each group goes through `findMembers`, which returns its records or null when one
 * doesn't fit, and then through `merge`, which starts from the first record and fills it from the
 * rest field by field. The results replace the first records in a map by id, and the final list is
 * read from that map in its old order. Member order therefore matters: it decides which place
 * stays and whose value wins.
 */
import duplicates from '@/assets/places/duplicate-tracks.json';

import { PLACE_TEXTS, type Place } from './place';

/** Records that are one track, each as it was when they were found to belong together. */
export interface DuplicateTrackGroup {
  /** The id of the first member: the merged place keeps it. */
  canonicalId: string;
  members: {
    id: string;
    name: string;
    latitude: number;
    longitude: number;
    /**
     * Must be sorted as `sort()` does by default, since `isUnchanged` compares it by position with
     * ids sorted that way.
     */
    sourceIds: string[];
  }[];
}

/**
 * For these fields the first filled value wins and differing ones become conflicts. A field that
 * is neither here nor built in `merge`, such as the coordinates, comes from the first record as it
 * is.
 */
const MERGED_FIELDS = ['name', ...PLACE_TEXTS, 'lengthM', 'schoolSubtype'] as const;

/**
 * Flattens one level and keeps the first occurrence, so earlier records stay ahead in the merged
 * lists.
 */
const distinct = <Value>(lists: readonly (readonly Value[])[]) => [...new Set(lists.flat())];
/**
 * Sensitive to order, so callers sort first where order has no meaning. Without the length check a
 * mere prefix would pass as equal.
 */
const sameTexts = (left: readonly string[], right: readonly string[]) =>
  left.length === right.length && left.every((text, index) => text === right[index]);
/**
 * Zero counts as filled: a length of 0 is a value, not a gap.
 */
const isFilled = (value: string | number | null) => value !== null && value !== '';

function isUnchanged(place: Place, member: DuplicateTrackGroup['members'][number]): boolean {
  return (
    place.name === member.name &&
    place.latitude === member.latitude &&
    place.longitude === member.longitude &&
    sameTexts(place.categories, ['motocross_track']) &&
    sameTexts(place.sources.map(({ id }) => id).sort(), member.sourceIds)
  );
}

/** The records of a group, if all are there and none has changed since. */
function findMembers(
  group: DuplicateTrackGroup,
  byId: ReadonlyMap<string, Place>,
): [Place, ...Place[]] | null {
  const found: Place[] = [];
  for (const member of group.members) {
    const place = byId.get(member.id);
    if (!place || !isUnchanged(place, member)) return null;
    found.push(place);
  }
  // A group without members ends here as null, and `merge` can rely on at least one place.
  const [canonical, ...others] = found;
  if (!canonical) return null;
  // Sorts a copy, because `sort` works in place and would reorder the caller's record.
  const disciplines = [...canonical.disciplines].sort();
  const agree = others.every((place) => sameTexts([...place.disciplines].sort(), disciplines));
  return agree ? [canonical, ...others] : null;
}

function mergeField(merged: Place, field: (typeof MERGED_FIELDS)[number], places: Place[]): void {
  // Descriptions that somebody wrote come first, then all of them as a fallback. The repeats do no
  // harm, as only the first filled one is taken.
  const candidates =
    field === 'description'
      ? [...places.filter((place) => !place.descriptionGenerated), ...places]
      : places;
  const chosen = candidates.find((place) => isFilled(place[field]));
  if (!chosen) return;
  const value = chosen[field];
  Object.assign(merged, { [field]: value });
  if (field === 'description') merged.descriptionGenerated = chosen.descriptionGenerated;
  // Credits just the records that hold the chosen value. With phones A, B and A, the sources of
  // the first and third are joined and those of the second are left out.
  merged.fieldSources[field] = distinct(
    places
      .filter((place) => place[field] === value)
      .map((place) => place.fieldSources[field] ?? []),
  );
  // Conflicts hold text, so a length of 1200 is listed as "1200". The chosen value is among them.
  const values = distinct([
    places
      .map((place) => place[field])
      .filter(isFilled)
      .map(String),
  ]);
  if (values.length > 1) {
    merged.conflicts[field] = distinct([merged.conflicts[field] ?? [], values]);
  }
}

function merge(places: [Place, ...Place[]]): Place {
  const [canonical] = places;
  const fields = distinct(places.map((place) => Object.keys(place.conflicts)));
  // `legacyIds`, `fieldSources` and `conflicts` get new containers here, as `mergeField` writes
  // into the last two and a plain spread would share them with the first record. Where two records
  // have a source with the same id, it keeps its first position but takes the later record's
  // content.
  const merged: Place = {
    ...canonical,
    legacyIds: distinct(places.map((place) => [place.id, ...(place.legacyIds ?? [])])).filter(
      (id) => id !== canonical.id,
    ),
    aliases: distinct(places.map((place) => [place.name, ...place.aliases])).filter(
      (name) => name !== canonical.name,
    ),
    sources: [
      ...new Map(places.flatMap(({ sources }) => sources).map((source) => [source.id, source])),
    ].map(([, source]) => source),
    reviewReasons: distinct(places.map((place) => place.reviewReasons)),
    fieldSources: { ...canonical.fieldSources },
    conflicts: Object.fromEntries(
      fields.map((field) => [field, distinct(places.map((place) => place.conflicts[field] ?? []))]),
    ),
  };
  // Runs once the recorded conflicts are gathered, so that new disagreements are added to them.
  for (const field of MERGED_FIELDS) mergeField(merged, field, places);
  return merged;
}

/**
 * Makes one place of each group whose records are all as the group knows them. A group that no
 * longer fits, as a newer catalog may have corrected or merged it, changes nothing.
 */
export function deduplicatePlaces(
  places: readonly Place[],
  groups: readonly DuplicateTrackGroup[] = duplicates.groups,
): Place[] {
  const byId = new Map(places.map((place) => [place.id, place]));
  const absorbed = new Set<string>();
  for (const group of groups) {
    const members = findMembers(group, byId);
    if (!members) continue;
    const [canonical, ...others] = members;
    byId.set(canonical.id, merge(members));
    for (const { id } of others) absorbed.add(id);
  }
  // The merged place stands where the first record stood: parts 1, 2, 3 and a shop give the merged
  // track, then the shop. Places outside the groups remain the same objects.
  return places.filter(({ id }) => !absorbed.has(id)).map((place) => byId.get(place.id) ?? place);
}
