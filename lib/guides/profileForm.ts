/*
 * Checks that an unknown value has the shape of a profile form, down to each area's label and each
 * photo; lengths and numbers are left to `profileErrors`.
 */
import { isRecord } from '@/lib/backend/record';

import type { GuideProfileForm } from './records';

const isText = (value: unknown): value is string => typeof value === 'string';

export function isProfileForm(value: unknown): value is GuideProfileForm {
  if (!isRecord(value)) return false;
  const { title, description, experience, areas, photos } = value;
  return (
    [title, description, experience].every(isText) &&
    Array.isArray(areas) &&
    areas.every((area) => isRecord(area) && isText(area.label)) &&
    Array.isArray(photos) &&
    photos.every(isText)
  );
}
