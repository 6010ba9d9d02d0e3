/*
 * Checks that four different back controls all lead back when pressed in quick succession. Each
 * page of a small test app draws its own header, and all are found by the same accessible name.
 */
import { router, Stack } from 'expo-router';
import { act, fireEvent, renderRouter, screen } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { ChatHeader } from '@/components/messaging/kit/ChatHeader';
import { ResultBar } from '@/components/session/ResultPage';
import { passTime } from '@/test/platform/clock';

import { AppHeader } from './AppHeader';
import { ScreenBack } from './ScreenBack';

const TOUCH = { nativeEvent: { pageX: 30, pageY: 30 } };

it('leads back from page to page as fast as one presses, whatever their arrows look like', async () => {
  const app = renderRouter(
    {
      _layout: () => <Stack screenOptions={{ headerShown: false }} />,
      index: () => <Text>События</Text>,
      garage: () => <AppHeader title="Гараж" showBack showActions={false} />,
      messages: () => <ChatHeader title="Чат" subtitle="" avatar={null} />,
      history: () => <ResultBar />,
      places: () => <ScreenBack />,
    },
    { initialUrl: '/' },
  );
  const pages = ['/garage', '/messages', '/history', '/places'] as const;
  for (const page of pages) act(() => router.push(page));
  // The paths expected after each press: the pushed pages in reverse, without the last one, where
  // the presses begin, and with the start page at the end.
  for (const page of ['/history', '/messages', '/garage', '/']) {
    await act(async () => {
      fireEvent.press(screen.getByRole('button', { name: 'Назад' }), TOUCH);
      passTime(400);
    });
    expect(app.getPathname()).toBe(page);
  }
});
