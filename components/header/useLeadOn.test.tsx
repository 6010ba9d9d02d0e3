/*
 * Tests when an answer that arrives late may move the rider on. A press on the form stores a
 * function in `answer`, and each test calls it by hand after it has moved the rider where it wants
 * them. The path asserted afterwards shows whether the lead ran at once, waited until the form was
 * in front again, or was dropped. The real router does the moving; only the phone's back button is
 * replaced.
 */
import { router, Stack } from 'expo-router';
import Tabs from 'expo-router/js-tabs';
import { act, fireEvent, renderRouter, screen } from 'expo-router/testing-library';
import { useState } from 'react';
import { Text } from 'react-native';

import { useCloseOnBack } from '@/components/ui/useCloseOnBack';
import { setSocialAuthIdentity } from '@/lib/account/identity';

import { openTab, useWayBackToPage } from './tabVisit';
import { useLeadOn } from './useLeadOn';

/** What the phone asks when its rider goes back, the last one first. */
const mockBack: (() => void)[] = [];
// Jest lifts this call above the imports and lets the factory use outer variables only if their
// names begin with "mock". The newest handler goes to the front, so mockBack[0] is the one the
// phone would ask.
jest.mock('@/lib/platform/backButton', () => ({
  closeOnBack: () => () => {},
  stepBackOnBack(back: () => void) {
    mockBack.unshift(back);
    return () => void mockBack.splice(mockBack.indexOf(back), 1);
  },
}));

let answer = () => {};

function Form() {
  const leadOn = useLeadOn();
  const [isPicking, setPicking] = useState(false);
  useCloseOnBack(isPicking, () => setPicking(false));
  const publish = () => {
    // Closes over the key of the route, so it still works after the form that made it has been
    // taken down.
    answer = () => leadOn(() => router.dismissTo('/event/7'));
  };
  return (
    <>
      <Text onPress={publish}>Опубликовать</Text>
      <Text onPress={() => setPicking(!isPicking)}>Место на карте</Text>
    </>
  );
}

function TabLayout() {
  useWayBackToPage();
  return <Tabs />;
}

const press = (text: string) => act(async () => void fireEvent.press(screen.getByText(text)));
const go = (step: () => void) => act(async () => step());

/**
 * Ends on the form, with /events below it and the answer still to come.
 */
async function publish() {
  const app = renderRouter(
    {
      _layout: () => <Stack />,
      '(tabs)/_layout': TabLayout,
      '(tabs)/events': () => null,
      '(tabs)/people': () => null,
      'event/create': Form,
      'event/[id]': () => null,
      messages: () => null,
    },
    { initialUrl: '/events' },
  );
  await go(() => router.push('/event/create'));
  await press('Опубликовать');
  return app;
}

beforeEach(() => setSocialAuthIdentity('anna'));

it('leads on from the page that the rider looks at', async () => {
  const app = await publish();
  await go(answer);
  expect(app.getPathname()).toBe('/event/7');
  await go(router.back);
  expect(app.getPathname()).toBe('/events');
});

it('waits until a window over the page has closed', async () => {
  const app = await publish();
  await press('Место на карте');
  // The lead is stored but held back. Closing the window changes isCovered, which runs the effect
  // again.
  await go(answer);
  expect(app.getPathname()).toBe('/event/create');
  await press('Место на карте');
  expect(app.getPathname()).toBe('/event/7');
});

it('leaves a rider who has gone on alone, and shows what came of it on the way back', async () => {
  const app = await publish();
  await go(() => router.push('/messages'));
  await go(answer);
  expect(app.getPathname()).toBe('/messages');
  await go(router.back);
  expect(app.getPathname()).toBe('/event/7');
});

it('does so, too, when the page had closed for a tab and is built anew', async () => {
  const app = await publish();
  await go(() => openTab('/(tabs)/people'));
  await go(answer);
  expect(app.getPathname()).toBe('/people');
  // Puts back the routes from before the visit. The form returns with its old key and finds the
  // lead waiting under it.
  await go(() => mockBack[0]!());
  expect(app.getPathname()).toBe('/event/7');
});

it('leads nowhere from a page that was left for good, nor for another account', async () => {
  const app = await publish();
  await go(router.back);
  await go(answer);
  expect(app.getPathname()).toBe('/events');

  // This form has a new key, so the lead stored for the first one cannot reach it.
  await go(() => router.push('/event/create'));
  await press('Опубликовать');
  await go(() => router.push('/messages'));
  await go(answer);
  // The lead was bound to the account that was signed in when the answer came, so the order of
  // these steps matters.
  setSocialAuthIdentity('boris');
  await go(router.back);
  expect(app.getPathname()).toBe('/event/create');
});
