/*
 * Connects the review controller to the phone's clock, storage, ride database and store, and
 * exports the one instance that the app shares.
 */
import { REVIEW_URLS } from '@/lib/config/settings';
import { getReviewRide } from '@/lib/db/sessions';
import { wallTime } from '@/lib/platform/clock';
import { deviceInfo } from '@/lib/platform/deviceInfo';
import { keyValue } from '@/lib/platform/keyValue';
import { openUrl } from '@/lib/platform/links';
import { getInstallation } from '@/lib/platform/release';
import { prepareReview } from '@/lib/platform/storeReview';
import { parseInstallation } from '@/lib/release/release';

import { createReviewController } from './reviewController';

/** Decides when the rider is asked to review the app. */
export const appReview = createReviewController({
  now: wallTime,
  get: (key) => keyValue.getItem(key),
  set: (key, value) => keyValue.setItem(key, value),
  // An empty version falls back too, hence `||` and not `??`.
  version: async () => (await getInstallation())?.version || deviceInfo.appVersion,
  async eligibleInstallation() {
    // An installation that is missing, can't be parsed or has no channel ends as null, so nobody
    // is asked there.
    const channel = parseInstallation(await getInstallation())?.channel ?? null;
    return channel !== null && channel !== 'testflight';
  },
  ride: getReviewRide,
  prepare: prepareReview,
  openStore: () => openUrl(REVIEW_URLS.android),
});
