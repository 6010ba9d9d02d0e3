/*
 * Takes `startCatalogRefresh` through a ride, a spell in the background and a return of the
 * network, and checks which lists it asks for. `refreshCatalogs` is a mock here, so nothing is
 * read or installed. Its calls add up over the whole test, so the counts depend on the order of
 * the steps.
 */
import { useSessionStore } from '@/lib/stores/sessionStore';
import { eventually } from '@/test/eventually';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';

import { startCatalogRefresh } from './catalogRefresh';
import { useCatalogs } from './catalogVersion';
import { refreshCatalogs } from './refreshCatalogs';

jest.mock('./refreshCatalogs', () => ({ refreshCatalogs: jest.fn(async () => undefined) }));

const asked = () => jest.mocked(refreshCatalogs).mock.calls.map(([, kinds]) => kinds?.join());

test('large lists wait until the rider has looked around, and for the end of a ride', async () => {
  useSessionStore.setState({ isRecording: true });
  const stop = startCatalogRefresh();
  await eventually(() => expect(asked()).toEqual(['races,race_locations']));
  passTime(60_000);
  useSessionStore.setState({ isRecording: false });
  // Four of the five seconds that began when the ride ended. Going to the background now voids the
  // plan, so the minute after it brings no call.
  passTime(4000);
  setAppActivity('background');
  passTime(60_000);
  await eventually(() => expect(asked()).toHaveLength(1));

  setAppActivity('active');
  passTime(5000);
  await eventually(() =>
    expect(asked().slice(1)).toEqual([
      'races,race_locations',
      'places',
      'motorcycles',
      'maintenance',
    ]),
  );

  // However fresh the list is, its warning goes with the next try.
  useCatalogs.setState({ errors: { races: 'Не удалось обновить каталог.' } });
  setNetwork('offline');
  setNetwork('online');
  const last = () => jest.mocked(refreshCatalogs).mock.lastCall;
  await eventually(() => expect(last()).toEqual([true, ['races', 'race_locations']]));
  stop();
  setAppActivity('background');
  setAppActivity('active');
  passTime(60_000);
  // One call at the start, four after the return and one for the network. `stop` also cancels the
  // deferred lists which that last return had planned.
  expect(asked()).toHaveLength(6);
});
