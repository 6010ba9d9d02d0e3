import { wallTime } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';

import type { Motorcycle } from './motorcycle';

/** What a form begins with; it keeps its id until it is saved, however often that takes. */
export function blankMotorcycle(ownerId: string, isPrimary: boolean): Motorcycle {
  return {
    id: randomUuid(),
    profile_id: ownerId,
    brand: '',
    model: '',
    engine_kind: 'combustion',
    engine_cc: 0,
    is_primary: isPrimary,
    photo_url: null,
    created_at: new Date(wallTime()).toISOString(),
  };
}
