/*
 * Supplies the maintenance tasks that a motorcycle's plan starts with, from two sources. One is
 * the current reference catalog, the other a fixed table in the code for reading template events
 * from a log. Both pass through `fullTask`, so the resulting tasks have the same shape and differ
 * only in ids, titles and intervals.
 */
import { getMaintenanceTemplate } from '@/lib/reference/maintenanceTemplates';
import type { EngineType, TemplateTask } from '@/lib/reference/referenceRecords';

import type { MaintenanceTask } from './garageEvents';

/**
 * Titles are looked up when a log is read, not stored with the event. Rewording one therefore
 * changes how existing plans read.
 */
const TITLES = {
  'air-filter': 'Воздушный фильтр (чистка/пропитка)',
  'transmission-oil': 'Трансмиссионное масло',
  'engine-oil-filter': 'Моторное масло и фильтр',
  'valve-clearance': 'Проверка зазоров клапанов',
  'spokes-wheels': 'Протяжка спиц, осмотр колёс',
  'spark-plug': 'Свеча зажигания',
  'piston-inspection': 'Осмотр поршня/колец (компрессия)',
  'silencer-packing': 'Набивка глушителя',
  'clutch-inspection': 'Диски сцепления (осмотр)',
  'fork-service': 'Сервис вилки (масло, пыльники)',
  'shock-service': 'Сервис амортизатора',
  'wheel-bearings': 'Подшипники колёс (осмотр/смазка)',
  'piston-replacement': 'Поршень (замена)',
  'reed-valve': 'Лепестковый клапан (осмотр)',
  'top-end-rebuild': 'Капремонт верха (клапаны, ГРМ)',
  'brake-fluid': 'Тормозная жидкость',
  'steering-bearings': 'Подшипники рулевой (смазка)',
  coolant: 'Охлаждающая жидкость',
} as const;

/**
 * The slug is limited to the keys of `TITLES`, so a row without a title doesn't compile.
 */
type Row = [slug: keyof typeof TITLES, interval: number, unit: TemplateTask['unit']];

/**
 * How every template event in a log reads, for good: a motorcycle's plan must not change with the
 * catalog. What the catalog held when the rider chose stands in the task events that follow.
 */
const FIXED: Record<EngineType, readonly Row[]> = {
  '2T': [
    ['air-filter', 10, 'hours'],
    ['transmission-oil', 20, 'hours'],
    ['spokes-wheels', 30, 'hours'],
    ['spark-plug', 40, 'hours'],
    ['piston-inspection', 40, 'hours'],
    ['silencer-packing', 40, 'hours'],
    ['clutch-inspection', 40, 'hours'],
    ['fork-service', 50, 'hours'],
    ['shock-service', 50, 'hours'],
    ['wheel-bearings', 50, 'hours'],
    ['piston-replacement', 80, 'hours'],
    ['reed-valve', 80, 'hours'],
    ['brake-fluid', 12, 'months'],
    ['steering-bearings', 12, 'months'],
    ['coolant', 24, 'months'],
  ],
  '4T': [
    ['air-filter', 10, 'hours'],
    ['engine-oil-filter', 15, 'hours'],
    ['valve-clearance', 30, 'hours'],
    ['spokes-wheels', 30, 'hours'],
    ['clutch-inspection', 45, 'hours'],
    ['wheel-bearings', 50, 'hours'],
    ['fork-service', 50, 'hours'],
    ['shock-service', 50, 'hours'],
    ['spark-plug', 60, 'hours'],
    ['piston-replacement', 100, 'hours'],
    ['top-end-rebuild', 135, 'hours'],
    ['brake-fluid', 12, 'months'],
    ['steering-bearings', 12, 'months'],
    ['coolant', 24, 'months'],
  ],
};

/**
 * A fresh task is enabled and has neither a baseline nor an override of its due point. Fields are
 * picked one by one, so anything else in a template record stays out of the task.
 */
function fullTask({ id, title, interval, unit }: TemplateTask): MaintenanceTask {
  return {
    id,
    title,
    interval,
    unit,
    enabled: true,
    source: 'template',
    customInterval: false,
    baselineHours: null,
    baselineDate: null,
    dueHoursOverride: null,
    dueDateOverride: null,
  };
}

/** The plan that a rider who chooses now gets. */
export function getTemplateTasks(engineType: EngineType): MaintenanceTask[] {
  // An engine type without a template gives an empty plan, not an error.
  return (getMaintenanceTemplate(engineType)?.tasks ?? []).map(fullTask);
}

export function getLegacyTemplateTasks(engineType: string | null): MaintenanceTask[] {
  // Anything but '2T', null included, falls back to the four-stroke rows. The row for the air
  // filter becomes the task `builtin:air-filter`, due every 10 hours. These ids are built from the
  // slugs, so renaming a slug changes the id of a task in existing plans.
  return FIXED[engineType === '2T' ? '2T' : '4T'].map(([slug, interval, unit]) =>
    fullTask({ id: `builtin:${slug}`, title: TITLES[slug], interval, unit }),
  );
}
