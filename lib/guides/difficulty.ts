import type { Difficulty } from './records';

/** For whom a route is, from the easiest on. */
export const PREPARATION: Record<Difficulty, string> = {
  beginner: 'Для начинающих',
  intermediate: 'Средний уровень',
  advanced: 'Для опытных',
};

/** How riders call themselves when they look for a guide. */
export const CATALOG_LEVELS: Record<Difficulty | '', string> = {
  '': 'Любая',
  beginner: 'Новичок',
  intermediate: 'Любитель',
  advanced: 'Опытный',
};
