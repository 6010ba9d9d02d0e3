/*
 * Puts a page with a modal window into a router stack and checks that the window and the covered
 * mark both go when another page is pushed, and come back with it.
 */
import { router, Stack } from 'expo-router';
import { act, renderRouter, screen } from 'expo-router/testing-library';
import { Text, View } from 'react-native';

import { useIsCovered } from '@/lib/platform/openWindows';

import { PageModal } from './PageModal';
import { useCloseOnBack } from './useCloseOnBack';

// Puts the actual module behind the alias, so that the window follows the router's state.
jest.mock('@/lib/platform/useIsInFront', () =>
  jest.requireActual('../../lib/platform/useIsInFront.ts'),
);

function Page() {
  useCloseOnBack(true, () => {});
  return (
    <PageModal label="Фото">
      <Text>Фото</Text>
    </PageModal>
  );
}

function Layout() {
  const isCovered = useIsCovered();
  return (
    <>
      <Stack />
      {isCovered ? <Text>закрыто</Text> : null}
    </>
  );
}

it('lies over its own page only', async () => {
  renderRouter(
    { _layout: Layout, listing: Page, messages: () => <View /> },
    { initialUrl: '/listing' },
  );
  // Async `act` lets the updates of a step settle before both texts are looked up.
  const look = async (step: () => void) => {
    await act(async () => step());
    return [!!screen.queryByText('Фото'), !!screen.queryByText('закрыто')];
  };
  expect(await look(() => {})).toEqual([true, true]);
  expect(await look(() => router.push('/messages'))).toEqual([false, false]);
  expect(await look(router.back)).toEqual([true, true]);
});
