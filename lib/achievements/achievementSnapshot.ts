import { isRecord, type Fields } from '@/lib/backend/record';

/*
 * A rider's badge series as the server counts them, and their strict parser: what passes it is
 * shown and kept for later without another look. The message of a refusal is the first fault's
 * code, so the order in which fields are read here matters.
 */

export type AchievementUnit = 'rides' | 'km' | 'hours' | 'days' | 'weeks';

/** What is needed to draw a badge, whoever has earned it. */
export interface Badge {
  id: string;
  name: string;
  /** What a rider has to do for it. */
  description: string;
  /** Key of a built-in icon. */
  icon: string;
  iconUrl?: string | null;
  earned: boolean;
  earnedAt: string | null;
}

export interface AchievementTier extends Badge {
  /** From 1 upward: bronze, silver, gold. */
  tierOrder: number;
  target: number;
}

export interface AchievementSeries {
  id: string;
  name: string;
  description: string;
  /** What is counted. */
  metric: string;
  unit: AchievementUnit;
  icon: string;
  iconUrl: string | null;
  sortOrder: number;
  /** The best result so far, and that of the current period. */
  value: number;
  currentValue: number;
  /** Targets rise from one to the next; there is at least one. */
  tiers: AchievementTier[];
}

export interface AchievementSnapshot {
  version: 1;
  series: AchievementSeries[];
  timezone: string;
  /** When the server counted. */
  asOf: string;
  weeklyDays: number;
  currentStreak: number;
}

const UNITS: readonly string[] = ['rides', 'km', 'hours', 'days', 'weeks'];

export function parseAchievementSnapshot(payload: unknown): AchievementSnapshot {
  const fields = readFields(payload);
  if (fields.version !== 1) refuse('achievement_unsupported_version');
  const seriesIds = new Set<string>();
  const tierIds = new Set<string>();
  const series = readList(fields.series).map((value) => readSeries(value, seriesIds, tierIds));
  series.sort((a, b) => a.sortOrder - b.sortOrder || (a.id < b.id ? -1 : 1));
  return {
    version: 1,
    series,
    timezone: readText(fields.timezone),
    asOf: readTime(fields.as_of),
    weeklyDays: readNumber(fields.weekly_days),
    currentStreak: readNumber(fields.current_streak),
  };
}

function readSeries(
  value: unknown,
  seriesIds: Set<string>,
  tierIds: Set<string>,
): AchievementSeries {
  const fields = readFields(value);
  const id = readNewId(fields.id, seriesIds, 'achievement_duplicate_series');
  const unit = readText(fields.unit);
  if (!UNITS.includes(unit)) refuse('achievement_invalid_unit');
  const icon = readText(fields.icon);
  const iconUrl = readOptional(fields.icon_url, readText);
  const tiers = readList(fields.tiers)
    .map((tier) => readTier(tier, tierIds, { icon, iconUrl }))
    .sort((a, b) => a.tierOrder - b.tierOrder);
  const rises = tiers.every(({ tierOrder, target }, index) => {
    const lower = tiers[index - 1];
    return !lower || (tierOrder > lower.tierOrder && target > lower.target);
  });
  if (tiers.length === 0 || !rises) refuse('achievement_invalid_tier_order');
  return {
    id,
    unit: unit as AchievementUnit,
    icon,
    iconUrl,
    tiers,
    name: readText(fields.name),
    description: readText(fields.description),
    metric: readText(fields.metric),
    sortOrder: readNumber(fields.sort_order),
    value: readNumber(fields.value),
    currentValue: readNumber(fields.current_value),
  };
}

/** A tier without a picture of its own has that of its series. */
function readTier(
  value: unknown,
  tierIds: Set<string>,
  series: Pick<AchievementSeries, 'icon' | 'iconUrl'>,
): AchievementTier {
  const fields = readFields(value);
  const id = readNewId(fields.id, tierIds, 'achievement_duplicate_tier');
  const target = readNumber(fields.target);
  const tierOrder = readNumber(fields.tier_order);
  const { earned, icon } = fields;
  if (
    target === 0 ||
    !Number.isInteger(tierOrder) ||
    tierOrder < 1 ||
    typeof earned !== 'boolean'
  ) {
    refuse('achievement_invalid_tier');
  }
  return {
    id,
    target,
    tierOrder,
    earned,
    name: readText(fields.name),
    description: readText(fields.description),
    icon: typeof icon === 'string' && icon ? icon : series.icon,
    iconUrl: readOptional(fields.icon_url, readText) ?? series.iconUrl,
    earnedAt: readOptional(fields.earned_at, readTime),
  };
}

function refuse(code: string): never {
  throw new Error(code);
}

function readFields(value: unknown): Fields {
  return isRecord(value) ? value : refuse('achievement_invalid_payload');
}

function readList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : refuse('achievement_invalid_array');
}

function readText(value: unknown): string {
  return typeof value === 'string' && value.trim() ? value : refuse('achievement_invalid_text');
}

function readNumber(value: unknown): number {
  const isFigure = typeof value === 'number' && Number.isFinite(value) && value >= 0;
  return isFigure ? value : refuse('achievement_invalid_number');
}

/** Engines read more than ISO 8601, and each of them something else. */
function readTime(value: unknown): string {
  const text = readText(value);
  const isTime = /^\d{4}-\d\d-\d\dT/.test(text) && Number.isFinite(Date.parse(text));
  return isTime ? text : refuse('achievement_invalid_date');
}

function readNewId(value: unknown, known: Set<string>, duplicate: string): string {
  const id = readText(value);
  if (known.has(id)) refuse(duplicate);
  known.add(id);
  return id;
}

function readOptional<Value>(value: unknown, read: (value: unknown) => Value): Value | null {
  return value === null || value === undefined ? null : read(value);
}
