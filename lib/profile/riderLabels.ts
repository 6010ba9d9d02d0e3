import type { SocialPreferences } from '@/lib/social/preferences';

export type Discipline = SocialPreferences['disciplines'][number];
export type Experience = SocialPreferences['experience'];

/* Codes of a rider's profile in words, in the order in which choices show them. */

export const EXPERIENCE: Record<Experience, string> = {
  beginner: 'Начинающий',
  intermediate: 'Уверенный',
  advanced: 'Опытный',
};

export const DISCIPLINES: Record<Discipline, string> = {
  enduro: 'Эндуро',
  mx: 'Мотокросс',
};
