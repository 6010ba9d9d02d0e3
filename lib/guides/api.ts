import { callBackend } from '@/lib/account/callBackend';
import { isUuid } from '@/lib/backend/uuid';
import { recordScreenError } from '@/lib/diagnostics/screenError';
import type { PickedPlace } from '@/lib/search/pickedPlace';

import { isProfileForm } from './profileForm';
import type {
  Difficulty,
  GuideCapabilities,
  GuideDashboard,
  GuideDetail,
  GuideProgram,
  GuideRequest,
  GuideTrip,
  PublicGuide,
} from './records';

/* What guides' screens read. Whatever they change goes through `commands.ts`. */

export { guideError } from './guideError';
export { photoUrl, pickGuidePhoto } from './photos';

function received<Result>(data: unknown): Result {
  if (data === null || data === undefined) throw new Error('invalid_response');
  return data as Result;
}

/** Calls a function of the guides' server for the current account. No answer is a failure. */
export function call<Result>(name: string, args: Record<string, unknown> = {}): Promise<Result> {
  return callBackend(name, args, received<Result>);
}

export const capabilities = () => call<GuideCapabilities>('guide_capabilities');
/** One record. The id of a damaged link fails like one that nobody has: as `unknown`. */
const detail =
  <Result>(name: string, unknown: string) =>
  async (id: string): Promise<Result> => {
    if (!isUuid(id)) throw new Error(unknown);
    return call<Result>(name, { p_id: id });
  };

export const guideDetail = detail<GuideDetail>('guide_detail', 'guide_unavailable');
export const programDetail = detail<GuideProgram>('guide_program_detail', 'program_unavailable');
export const tripDetail = detail<GuideTrip>('guide_trip_detail', 'trip_unavailable');
export const requestDetail = detail<GuideRequest>('guide_request_detail', 'forbidden');
export const dashboard = () => call<GuideDashboard>('guide_my_dashboard');

type ListedGuide = Pick<PublicGuide, 'id' | 'data'>;

/** A guide whose profile can't be read keeps the place, by which the next page is found. */
function withReadableProfile(guide: ListedGuide): ListedGuide {
  if (guide.data === null || isProfileForm(guide.data)) return guide;
  void recordScreenError(new Error('invalid_guide'));
  return { ...guide, data: null };
}

/** Guides after the one with the id `before`: up to 30, and a 31st when more follow. */
export async function directory(
  query: string,
  area: PickedPlace | null,
  difficulty: Difficulty | '',
  rental: boolean,
  before: string | null,
  groups = false,
): Promise<ListedGuide[]> {
  const guides = await call<ListedGuide[]>('guide_directory', {
    p_query: query.trim(),
    p_area: area,
    p_difficulty: difficulty,
    p_rental: rental,
    p_before: before,
    p_groups: groups,
  });
  return guides.map(withReadableProfile);
}
