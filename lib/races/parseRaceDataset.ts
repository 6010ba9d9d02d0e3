/*
 * Checks a race calendar of unknown shape and returns it typed, stopping at the first fault. The
 * head and the scope are judged first, because every race is then measured against the scope's
 * dates and disciplines. Each race passes through a chain of checks that share one `RaceCheck`,
 * while `Known` carries ids and source keys from race to race to catch repeats. The checks rely on
 * their order: later ones cast values whose type an earlier one has proved.
 */
import { fieldsOf, isRecord, type Fields } from '@/lib/backend/record';
import { isOnEarth } from '@/lib/geo/coordinate';

import { RACE_DISCIPLINES, type RaceDataset } from './race';
import { daysBetween, isRaceDate, MOST_RACE_DAYS } from './raceDates';
import { checkRaces } from './raceError';
import { isRaceContactValue, isRaceHttpsUrl } from './raceLinks';

/**
 * Versions 1 to 5 are accepted, in either letter case; a third group starting with 6 is refused.
 */
const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;
/**
 * Unlike ids, digests must be in lower case.
 */
const SHA256 = /^[0-9a-f]{64}$/;
const LOCAL_TIME = /^(?:[01][0-9]|2[0-3]):[0-5][0-9]$/;
/**
 * Seconds and an offset are required, and offset hours end at 14, so "+15:00" fails. The first
 * group captures the date, whose digits are only roughly matched here.
 */
const TIMESTAMP =
  /^([0-9-]{10})T(?:[01][0-9]|2[0-3])(?::[0-5][0-9]){2}(?:\.[0-9]+)?(?:Z|[+-](?:0[0-9]|1[0-4]):[0-5][0-9])$/;

const isText = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '';
const isTextOrNull = (value: unknown) => value === null || isText(value);
/**
 * An empty list passes, unlike in `isSetOf`.
 */
const isTexts = (value: unknown) => Array.isArray(value) && value.every(isText);
const isUrlOrNull = (value: unknown) => value === null || isRaceHttpsUrl(value);
const isOneOf = (value: unknown, ...known: readonly unknown[]) => known.includes(value);
const fits = (value: unknown, form: RegExp) => typeof value === 'string' && form.test(value);
/**
 * The pattern alone would let "2026-02-30" through, so the captured date also has to exist.
 * Without a match undefined is handed on, which is no date either.
 */
const isTimestamp = (value: unknown) =>
  typeof value === 'string' && isRaceDate(TIMESTAMP.exec(value)?.[1]);
/** Entries are compared by what they are, so a repeated one makes the set smaller. */
const isSetOf = (value: unknown, isEntry: (entry: unknown) => boolean): value is unknown[] =>
  Array.isArray(value) &&
  value.length > 0 &&
  value.every(isEntry) &&
  new Set(value).size === value.length;

/** What a race may not share with another one. */
interface Known {
  /**
   * Kept in lower case, so ids that differ only in case collide.
   */
  ids: Set<string>;
  sources: Set<unknown>;
}

/**
 * `demand` throws but doesn't narrow types for the compiler, which is why the checks cast values
 * they have already proved.
 */
interface RaceCheck {
  race: Fields;
  /** Fails with this rule's name behind the race's. */
  demand: (holds: boolean, what: string) => void;
  /** Whether it is one of the sources that the race itself names. */
  isOwnSource: (url: unknown) => boolean;
}

function checkIdentity({ race, demand }: RaceCheck, scope: Fields, known: Known): void {
  // Anything but a string becomes an empty id, which the pattern then refuses.
  const id = typeof race.id === 'string' ? race.id.toLowerCase() : '';
  demand(UUID.test(id), '.id');
  demand(!known.ids.has(id), ': повтор id');
  known.ids.add(id);
  demand(
    isText(race.source_key) && !known.sources.has(race.source_key),
    ': отсутствует или повторяется source_key',
  );
  known.sources.add(race.source_key);
  demand(isText(race.title) && isText(race.summary), ': название и описание');
  // The cast holds because the scope's disciplines were checked before the first race.
  demand((scope.disciplines as unknown[]).includes(race.discipline), '.discipline');
  demand(
    isOneOf(race.country_code, 'RU', 'BY') && isOneOf(race.status, 'announced', 'cancelled'),
    ': страна и статус',
  );
}

function checkDates({ race, demand }: RaceCheck, scope: Fields): void {
  const { start_date: start, end_date: end } = race;
  const isRange = isRaceDate(start) && isRaceDate(end) && start <= end;
  demand(isRange, ': диапазон дат');
  // At run time a bad range has already thrown; this return tells the compiler that both dates are
  // strings.
  if (!isRange) return;
  demand(
    daysBetween(start, end) <= MOST_RACE_DAYS,
    `: не более ${MOST_RACE_DAYS} календарного дня`,
  );
  // Overlap is enough: with a scope from 2026-01-01, a race from 2025-12-30 to 2026-01-02 is
  // accepted.
  demand(end >= (scope.from as string) && start <= (scope.to as string), ': даты вне scope');
  // The time fields must be present and null; leaving them out is a fault too.
  demand(
    race.date_precision === 'date' &&
      race.starts_at === null &&
      race.ends_at === null &&
      race.timezone === null,
    ': календарная дата не задаёт точное время',
  );
}

function checkSources({ race, demand }: RaceCheck): void {
  const { source_url: url, source_urls: urls, source_hashes: hashes } = race;
  demand(
    isRaceHttpsUrl(url) &&
      isText(race.source_name) &&
      isOneOf(
        race.source_kind,
        'federation_calendar',
        'registration_page',
        'organizer_announcement',
      ),
    ': первоисточник',
  );
  // Since `checkIdentity` refuses repeated keys, this equality also means that no two races share
  // a main source.
  demand(race.source_key === url, ': source_key должен сохранять идентичность первоисточника');
  demand(isSetOf(urls, isRaceHttpsUrl) && urls.includes(url), '.source_urls');
  demand(isRecord(hashes), '.source_hashes');
  const own = urls as string[];
  const digests = hashes as Fields;
  // The sources are known to be distinct here, so equal counts plus a digest for each source leave
  // no room for a surplus key. `Object.hasOwn` keeps inherited properties from passing as digests.
  demand(
    Object.keys(digests).length === own.length &&
      own.every((source) => Object.hasOwn(digests, source) && fits(digests[source], SHA256)),
    ': SHA-256 каждого источника',
  );
}

function checkStatus({ race, demand, isOwnSource }: RaceCheck): void {
  const { cancellation } = race;
  if (race.status === 'cancelled') {
    demand(
      isRecord(cancellation) &&
        isText(cancellation.reason) &&
        cancellation.reason.length <= 1000 &&
        isTimestamp(cancellation.confirmed_at) &&
        isOwnSource(cancellation.source_url),
      ': подтверждение отмены',
    );
  } else {
    // A race that is on may omit the field or set it to null.
    demand((cancellation ?? null) === null, ': отмена у действующей гонки');
  }
  demand(isTimestamp(race.fetched_at), '.fetched_at');
  // This field may be left out, but null is refused.
  demand(race.first_seen_at === undefined || isTimestamp(race.first_seen_at), '.first_seen_at');
}

function checkParticipation({ race, demand, isOwnSource }: RaceCheck): void {
  const { registration_url: registration, poster, contacts, entry_fee: fee } = race;
  demand(isUrlOrNull(registration), '.registration_url');
  // Address and kind go together: without an address the kind must be null, and with one it must
  // be a known kind.
  demand(
    registration === null
      ? race.registration_kind === null
      : isOneOf(race.registration_kind, 'web_form', 'platform_app_instructions'),
    '.registration_kind',
  );
  // Only null means that there is no poster; a missing field goes on to the check and fails there.
  if (poster !== null) {
    demand(isRecord(poster) && isRaceHttpsUrl(poster.url) && isText(poster.caption), '.poster');
    demand(isOwnSource((poster as Fields).source_url), ': источник афиши');
  }
  demand(Array.isArray(contacts), '.contacts');
  for (const contact of contacts as unknown[]) {
    demand(
      isRecord(contact) && isText(contact.label) && isRaceContactValue(contact.kind, contact.value),
      ': контакт',
    );
    demand(isOwnSource((contact as Fields).source_url), ': источник контакта');
  }
  if (fee !== null) {
    demand(isRecord(fee) && isText(fee.summary) && isTexts(fee.details), '.entry_fee');
    const { currency, source_url: source } = fee as Fields;
    // Roubles are implied only for a Russian race that leaves the currency out; null doesn't count
    // as left out.
    demand(
      isOneOf(currency, 'RUB', 'BYN') || (currency === undefined && race.country_code === 'RU'),
      ': валюта взноса',
    );
    demand(isOwnSource(source), ': источник взноса');
  }
  demand(isTexts(race.classes), '.classes');
  demand(isTexts(race.amenities), '.amenities');
  demand(isUrlOrNull(race.regulations_url), '.regulations_url');
  demand(isTexts(race.uncertainty), '.uncertainty');
}

function checkProgramme({ race, demand }: RaceCheck): void {
  const { schedule_local: schedule } = race;
  demand(Array.isArray(schedule), '.schedule_local');
  // An empty programme passes. Times need two-digit hours, from "00:00" to "23:59".
  demand(
    (schedule as unknown[]).every(
      (item) =>
        isRecord(item) &&
        isRaceDate(item.date) &&
        fits(item.local_time, LOCAL_TIME) &&
        isText(item.label),
    ),
    ': местное расписание',
  );
}

function checkPosition({ race, demand, isOwnSource }: RaceCheck): void {
  const { coordinates } = race;
  if (coordinates === null) return;
  const position = fieldsOf(coordinates);
  demand(isOnEarth(position), ': координаты');
  // A published pin must come from one of the race's own sources. A town's point may cite any
  // address that `isRaceHttpsUrl` accepts, but the race has to name its town. Any other precision
  // fails.
  demand(
    position.precision === 'published_pin'
      ? isOwnSource(position.source_url)
      : position.precision === 'locality' &&
          isRaceHttpsUrl(position.source_url) &&
          isText(race.city),
    ': источник координат',
  );
}

function checkRace(race: unknown, name: string, scope: Fields, known: Known): void {
  checkRaces(isRecord(race), name);
  const check: RaceCheck = {
    race,
    // The race's name and the rule's are simply joined: "events[0]" and ".city" give
    // "events[0].city".
    demand: (holds, what) => checkRaces(holds, name + what),
    // The cast is sound only after `checkSources` has proved the list. Addresses are compared as
    // exact text.
    isOwnSource: (url) => isRaceHttpsUrl(url) && (race.source_urls as unknown[]).includes(url),
  };
  checkIdentity(check, scope, known);
  checkDates(check, scope);
  // Each of these must be present, as null or as a text that isn't blank.
  for (const field of ['date_note', 'city', 'region', 'place', 'organizer']) {
    check.demand(isTextOrNull(race[field]), `.${field}`);
  }
  // This has to precede the checks below that call `isOwnSource`, or they would search a list that
  // might not be one.
  checkSources(check);
  checkStatus(check);
  checkParticipation(check);
  checkProgramme(check);
  checkPosition(check);
}

/** The very calendar, once everything in it is sound; otherwise fails with the first fault. */
export function parseRaceDataset(value: unknown): RaceDataset {
  checkRaces(isRecord(value), 'корень');
  const { scope, events, exclusions } = value;
  checkRaces(value.schema_version === 1, 'schema_version');
  checkRaces(isText(value.dataset_id) && isText(value.publication_note), 'описание снимка');
  checkRaces(isTimestamp(value.generated_at), 'generated_at');
  checkRaces(isRecord(scope), 'scope');
  checkRaces(
    isText(scope.country) &&
      isRaceDate(scope.from) &&
      isRaceDate(scope.to) &&
      scope.from <= scope.to,
    'границы scope',
  );
  checkRaces(
    isSetOf(scope.disciplines, (discipline) => isOneOf(discipline, ...RACE_DISCIPLINES)),
    'дисциплины scope',
  );
  checkRaces(Array.isArray(events), 'events');
  const known: Known = { ids: new Set(), sources: new Set() };
  // One `known` serves the whole calendar, so a repeat is reported at the later race.
  events.forEach((race, index) => checkRace(race, `events[${index}]`, scope, known));
  checkRaces(Array.isArray(exclusions), 'exclusions');
  checkRaces(
    exclusions.every(
      (entry) =>
        isRecord(entry) &&
        isText(entry.title) &&
        isText(entry.reason) &&
        isRaceHttpsUrl(entry.source_url),
    ),
    'исключение и его источник',
  );
  // Nothing is copied or removed: fields that no check looks at stay in the result, and it shares
  // its objects with the input.
  return value as unknown as RaceDataset;
}
