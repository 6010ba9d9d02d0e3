/*
 * Calls the setup twice and expects the token to be handed over once.
 */
import { setMapAccessToken } from '@/test/platform/mapSdk';

import { configureMapbox } from './configureMapbox';

test('the map gets its token once', () => {
  configureMapbox();
  configureMapbox();
  expect(setMapAccessToken).toHaveBeenCalledTimes(1);
});
