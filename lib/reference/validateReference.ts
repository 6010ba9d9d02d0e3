/*
 * Decides whether a reference list may be installed, and throws at the first entry that breaks a
 * rule. validateReference checks the size of the list and its ids, then hands the entries to the
 * rules of their kind. Those check the fields and return or collect keys, which must be unique at
 * their own level: brands in the list, models in a brand, tasks in a template, places in the list.
 * Nothing is changed or returned, so a caller keeps using the list it passed in.
 */
import { isRecord, type Fields } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';
import { isOnEarth } from '@/lib/geo/coordinate';
import { parseUrl } from '@/lib/platform/url';
import { searchKey } from '@/lib/catalogs/searchKey';

/**
 * Small letters only, so one hash has a single spelling.
 */
const SHA256 = /^[0-9a-f]{64}$/;

/**
 * Besides throwing, this narrows types: after a call the compiler takes the condition as true,
 * which lets later lines use the fields without casts.
 */
function check(holds: boolean): asserts holds {
  if (!holds) throw new Error('Некорректный справочник');
}

/**
 * A set drops repeats, so a smaller size means that some key came twice.
 */
function checkUnique(keys: readonly string[]): void {
  if (new Set(keys).size !== keys.length) throw new Error('Дубликат в справочнике');
}

/**
 * Trimming serves the blank test alone; the limit counts the untrimmed text, so 160 characters
 * pass by default and 161 don't.
 */
function isText(value: unknown, limit = 160): value is string {
  return typeof value === 'string' && value.trim() !== '' && value.length <= limit;
}

/**
 * An empty array passes; a blank text inside one doesn't.
 */
function isTextList(value: unknown, limit: number): value is string[] {
  return Array.isArray(value) && value.every((text) => isText(text, limit));
}

function isHttpsUrl(value: unknown): boolean {
  return typeof value === 'string' && parseUrl(value)?.protocol === 'https:';
}

/**
 * NaN fails both comparisons and Infinity exceeds the limit, so neither needs a test of its own.
 */
function isPositive(value: unknown, limit: number): value is number {
  return typeof value === 'number' && value > 0 && value <= limit;
}

/**
 * Both ends are included. The casts hold because Number.isInteger is false for whatever isn't a
 * number.
 */
function isWholeBetween(value: unknown, least: number, most: number): boolean {
  return Number.isInteger(value) && (value as number) >= least && (value as number) <= most;
}

/** One name may be written in several ways that share a key; between owners a key is unique. */
function keysOf(name: string, aliases: readonly string[]): string[] {
  // The set removes repeats inside one owner, so the brand KTM with the alias k-t-m gives one key
  // and doesn't collide with itself.
  return [...new Set([name, ...aliases].map(searchKey))];
}

/**
 * Checks one model and returns its keys, so that the brand can compare them with those of its
 * other models.
 */
function modelKeys(model: unknown): string[] {
  check(isRecord(model) && isText(model.name, 100));
  // Only a missing list is an empty one: null would break the search.
  const { aliases = [] } = model;
  check(isTextList(aliases, 100) && aliases.length <= 100);
  check(model.displacementCc === undefined || isPositive(model.displacementCc, 3000));
  // Having undefined among the values makes the field optional; null is still refused.
  check([undefined, 'combustion', 'electric'].includes(model.engineKind as string | undefined));
  // An electric model must leave the displacement out altogether: even a valid figure such as 250
  // fails.
  check(model.engineKind !== 'electric' || model.displacementCc === undefined);
  check(model.sourceUrl === undefined || isHttpsUrl(model.sourceUrl));
  check(model.sourceNote === undefined || isText(model.sourceNote, 4000));
  check(model.sourceYear === undefined || isWholeBetween(model.sourceYear, 1885, 9999));
  return keysOf(model.name, aliases);
}

/**
 * Brand keys are gathered over the whole list, while model keys are compared inside their brand,
 * so two brands may each have a model of the same name.
 */
function checkMotorcycles(brands: readonly Fields[]): void {
  const brandKeys: string[] = [];
  for (const brand of brands) {
    check(isText(brand.name, 100) && isTextList(brand.aliases, 100) && Array.isArray(brand.models));
    const keys = keysOf(brand.name, brand.aliases);
    // A name made of nothing but dashes and dots passes isText yet leaves an empty search key.
    check(!keys.includes(''));
    brandKeys.push(...keys);
    const ofModels = brand.models.flatMap(modelKeys);
    check(!ofModels.includes(''));
    checkUnique(ofModels);
  }
  // Has to wait for the end of the loop, since an alias may clash with a brand further down.
  checkUnique(brandKeys);
}

/**
 * Returns the id for the uniqueness test of its template. The prefix is required, so an id such as
 * own:oil can't come in through a catalog.
 */
function checkTask(task: unknown): string {
  check(isRecord(task) && isText(task.id, 120) && task.id.startsWith('builtin:'));
  check(isText(task.title));
  // Hours may be fractional, so 1.5 passes; months must be whole, from 1 to 1200. A unit other
  // than these two fails in the second branch.
  if (task.unit === 'hours') check(isPositive(task.interval, 1_000_000));
  else check(task.unit === 'months' && isWholeBetween(task.interval, 1, 1200));
  return task.id;
}

function checkMaintenance(templates: readonly Fields[]): void {
  // Together with the next check and the engine test in the loop, this leaves exactly one template
  // for 2T and one for 4T.
  check(templates.length === 2);
  // Runs before the engine types are checked, so a value may still be of another type; String
  // makes it comparable.
  checkUnique(templates.map((template) => String(template.engineType)));
  for (const { id, engineType, source, tasks } of templates) {
    check(engineType === '2T' || engineType === '4T');
    // The id follows from the engine: 2T goes with 2t.
    check(id === engineType.toLowerCase());
    check(isRecord(source) && isText(source.notice, 4000));
    check(Array.isArray(tasks) && tasks.length >= 1 && tasks.length <= 200);
    checkUnique(tasks.map(checkTask));
  }
}

/**
 * Checks one location and returns what it stands for: a race for a pin, a town with its region for
 * the rest. The prefixes keep the two sorts of key apart in one list.
 */
function locationKey(location: Fields): string {
  if (location.kind === 'pin') {
    const { raceId, source_hash: hash } = location;
    check(isUuid(raceId) && isHttpsUrl(location.source_url));
    check(typeof hash === 'string' && SHA256.test(hash) && isOnEarth(location));
    return `pin:${raceId}`;
  }
  const { city, region, coordinates } = location;
  check(location.kind === 'locality' && isText(city) && (region === null || isText(region)));
  // A town carries its position in a nested record, where a pin has it on the entry itself.
  check(isRecord(coordinates) && isOnEarth(coordinates));
  check(coordinates.precision === 'locality' && isHttpsUrl(coordinates.source_url));
  return `locality:${localityKey(city, region)}`;
}

/** Matches a town to the races held there, however its region is written. */
export function localityKey(city: string | null | undefined, region: string | null | undefined) {
  // Small letters come first, because the replacements below look for small letters. The bar keeps
  // town and region apart in the joined key.
  return [city, region]
    .map((name) =>
      (name ?? '')
        .toLocaleLowerCase('ru-RU')
        .replaceAll('ё', 'е')
        .replaceAll('обл.', 'область')
        .replace(/\s+/gu, ' ')
        .trim(),
    )
    .join('|');
}

/** Fails with a message for riders unless every entry of the list can be used as it stands. */
export function validateReference(kind: string, list: unknown): void {
  // An empty list is refused too, so a refresh can't wipe out the one in force.
  check(Array.isArray(list) && list.length >= 1 && list.length <= 20_000);
  const entries: Fields[] = list.map((entry: unknown) => {
    check(isRecord(entry) && isText(entry.id, 120));
    return entry;
  });
  // The ids are known to be text by now, and they are compared letter by letter, without a search
  // key.
  checkUnique(entries.map((entry) => entry.id as string));
  if (kind === 'motorcycles') checkMotorcycles(entries);
  else if (kind === 'maintenance') checkMaintenance(entries);
  else checkUnique(entries.map(locationKey));
}
