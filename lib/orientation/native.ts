import { getScreenOrientation } from '@/lib/platform/orientation';

import type { OrientationMode } from './orientation';

export { watchScreenOrientation } from '@/lib/platform/orientation';

/** The lock that keeps the screen as it stands now. */
export async function currentOrientationMode(): Promise<OrientationMode> {
  const orientation = await getScreenOrientation();
  return orientation === 'left' || orientation === 'right' ? orientation : 'portrait';
}
