import { changePreferences, type SocialPreferences } from '@/lib/social/preferences';

import { homeAreaPreferencesPatch, normalizeHomeArea, type EventHomeArea } from './homeArea';

/** The server tells the rider of new outings there. Leaves all other preferences as they are. */
export async function saveHomeAreaPreferences(
  profileId: string,
  area: EventHomeArea,
  stillCurrent?: () => boolean,
): Promise<SocialPreferences> {
  const columns = homeAreaPreferencesPatch(normalizeHomeArea(area));
  return changePreferences(profileId, columns, stillCurrent);
}
