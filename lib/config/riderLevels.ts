export interface RiderLevel {
  level: 'novice' | 'amateur' | 'advanced' | 'expert' | 'pro';
  label: string;
  minXp: number;
}

/** In ascending order: a rider's level is the last row whose `minXp` the rider has reached. */
export const XP_LEVELS: readonly RiderLevel[] = [
  { level: 'novice', label: 'Новичок', minXp: 0 },
  { level: 'amateur', label: 'Любитель', minXp: 500 },
  { level: 'advanced', label: 'Продвинутый', minXp: 1500 },
  { level: 'expert', label: 'Эксперт', minXp: 3000 },
  { level: 'pro', label: 'Про', minXp: 6000 },
];
