import type { EngineType } from '@/lib/reference/referenceRecords';

/** The rider's settings of a motorcycle; each event replaces all earlier ones. */
export interface GarageSettings {
  /** Model year. */
  year: number | null;
  engineType: EngineType | null;
  fuelSystem: 'carburetor' | 'injection' | null;
  notificationsEnabled: boolean;
  /** How many engine hours before its deadline a task counts as "soon". */
  warningHours: number;
  warningDays: number;
}

/** The choice of a general maintenance plan. */
export interface TemplateChoice {
  engineType: EngineType;
  /** From where the plan's tasks count; null: from 0 hours and from today. */
  baselineHours: number | null;
  baselineDate: string | null;
}

/** The whole state of one task after it was created or edited. */
export interface MaintenanceTask {
  /** "builtin:air-filter" for a task of a template, a UUID for the rider's own. */
  id: string;
  title: string;
  interval: number;
  unit: 'hours' | 'months';
  enabled: boolean;
  source: 'template' | 'custom';
  /** The rider chose the interval, so that another template doesn't reset it. */
  customInterval: boolean;
  /** From where the first interval counts while no service is recorded. */
  baselineHours: number | null;
  baselineDate: string | null;
  /** A deadline set by hand; it holds until the next service. */
  dueHoursOverride: number | null;
  dueDateOverride: string | null;
}

/** Work that was done. Another event with the same record id corrects the record. */
export interface ServiceEntry {
  recordId: string;
  taskIds: string[];
  date: string;
  hours: number | null;
  note: string;
}

/** What the rider read from the motorcycle's own counter. */
export interface HoursReading {
  hours: number;
  observedAt: string;
  /** Usage events that the counter already contains. */
  coveredUsageIds: string[];
  note: string;
}

/** Engine time that adds to the counter. */
export interface EngineUsage {
  hours: number;
  endedAt: string;
  source: 'ride' | 'manual';
  /** The ride; null for time entered by hand. */
  sessionId: string | null;
}

export interface GaragePayloads {
  settings: GarageSettings;
  template: TemplateChoice;
  task: MaintenanceTask;
  service: ServiceEntry;
  service_void: { recordId: string };
  reading: HoursReading;
  usage: EngineUsage;
}

export type GarageEventKind = keyof GaragePayloads;

/** What a form hands to the garage store, which adds ids, owner and time. */
export type GarageEventInput = {
  [Kind in GarageEventKind]: { kind: Kind; payload: GaragePayloads[Kind] };
}[GarageEventKind];

/** One entry of a motorcycle's log. Entries are added and never changed. */
export type GarageEvent = GarageEventInput & {
  id: string;
  ownerId: string;
  motorcycleId: string;
  createdAt: string;
};

export type GarageEventOf<Kind extends GarageEventKind> = Extract<GarageEvent, { kind: Kind }>;

export const DEFAULT_GARAGE_SETTINGS: GarageSettings = {
  year: null,
  engineType: null,
  fuelSystem: null,
  notificationsEnabled: true,
  warningHours: 5,
  warningDays: 14,
};
