/*
 * Tests how going back works after a page over the tabs has led into a tab. A small app has three
 * tabs, an event page and an editor that holds the rider; most tests start with
 * `openMapFromEvent`. The phone's back button is replaced by a list of handlers that `goBack`
 * runs, so the order of handling is tested too.
 */
import { router, Stack } from 'expo-router';
import Tabs from 'expo-router/js-tabs';
import { act, fireEvent, renderRouter, screen } from 'expo-router/testing-library';
import { usePreventRemove } from 'expo-router/react-navigation';
import { useEffect, useState } from 'react';
import { BackHandler, Text, TextInput } from 'react-native';

import { openRoute } from '@/lib/platform/navigation';
import { useWritten } from '@/lib/writing/useEditor';
import { passTime } from '@/test/platform/clock';

import { endTabVisit, openTab, replaceWithTab, useWayBackToPage } from './tabVisit';

// Loads `navigation.ts` by its full file name, so that `openRoute` is the real function of that
// very file.
jest.mock('@/lib/platform/navigation', () =>
  jest.requireActual('../../lib/platform/navigation.ts'),
);

type BackHandling = Parameters<typeof BackHandler.addEventListener>[1];

/** What the phone asks when its rider goes back, the last one first. */
const backHandlers: BackHandling[] = [];
// Puts new handlers in front, as the platform asks the one registered last before the others.
jest.spyOn(BackHandler, 'addEventListener').mockImplementation((_event, handler) => {
  backHandlers.unshift(handler);
  return { remove: () => void backHandlers.splice(backHandlers.indexOf(handler), 1) };
});
const BACK = { type: 'hardwareBackPress', timeStamp: 0 };
/**
 * `some` stops at the first handler that returns true, which is how a handler claims the press.
 */
const goBack = () => act(async () => void backHandlers.some((handler) => handler(BACK)));
const press = (text: string) => act(async () => void fireEvent.press(screen.getByText(text)));

/**
 * Counts how often the tab layout is mounted. It must stay at 1: a second set of tabs would mean
 * that the way back had been built on a copy.
 */
let tabSets = 0;
beforeEach(() => void (tabSets = 0));

function TabLayout() {
  useWayBackToPage();
  useEffect(() => void (tabSets += 1), []);
  return <Tabs backBehavior="history" screenListeners={{ tabPress: endTabVisit }} />;
}

function EventsTab() {
  return <Text onPress={() => router.push('/event/7')}>Выезд</Text>;
}

const showOnMap = () => openTab({ pathname: '/(tabs)/map', params: { eventId: '7' } });

function EventPage() {
  // Starts empty and is kept by the editor hook, which lets the tests see whether a reopened page
  // gets its text back.
  const [text, write] = useWritten('note', () => '');
  return (
    <>
      <Text onPress={showOnMap}>На карте</Text>
      <TextInput aria-label="Заметка" value={text} onChangeText={write} />
    </>
  );
}

/** Doesn't let go of the rider until they want to leave it. */
function Editor() {
  const [isUnsaved, setUnsaved] = useState(true);
  // Blocks removal while `isUnsaved` holds; the empty callback means that the attempt is simply
  // swallowed.
  usePreventRemove(isUnsaved, () => {});
  return <Text onPress={() => setUnsaved(false)}>Не сохранять</Text>;
}

/** From the events to one of them, and from there to the map. */
async function openMapFromEvent() {
  const app = renderRouter(
    {
      _layout: () => <Stack />,
      '(tabs)/_layout': TabLayout,
      '(tabs)/events': EventsTab,
      '(tabs)/map': () => <Text>Карта</Text>,
      '(tabs)/people': () => <Text>Райдеры</Text>,
      'event/[id]': EventPage,
      'club/edit': Editor,
    },
    { initialUrl: '/events' },
  );
  await press('Выезд');
  await press('На карте');
  act(showOnMap); // the second half of a double press
  // Two calls in a row must have led to one visit, with the parameters intact.
  expect(app.getPathnameWithParams()).toBe('/map?eventId=7');
  return app;
}

it('closes the page over the tabs, and opens it again on the way back', async () => {
  const app = await openMapFromEvent();
  expect(tabSets).toBe(1);
  await goBack();
  expect(app.getPathname()).toBe('/event/7');
  await goBack();
  expect(app.getPathname()).toBe('/events');
  expect(tabSets).toBe(1);
});

it('finds what was written in the page on the way back, and not in the next one', async () => {
  const app = await openMapFromEvent();
  await goBack();
  fireEvent.changeText(screen.getByLabelText('Заметка'), 'Взять насос');
  await press('На карте');
  passTime(5000);
  await goBack();
  passTime(5000);
  expect(screen.getByLabelText('Заметка').props.value).toBe('Взять насос');
  await goBack();
  await press('Выезд');
  expect(app.getPathname()).toBe('/event/7');
  // The same address, but opened anew from the list and not by going back, so the note must not
  // return.
  expect(screen.getByLabelText('Заметка').props.value).toBe('');
});

it('leads back past a page that only leads on', async () => {
  const app = await openMapFromEvent();
  await goBack();
  act(() => router.push('/event/8'));
  // Takes the place of `/event/8`, so the way back skips it and ends at `/event/7`.
  act(() => replaceWithTab('/(tabs)/people'));
  // Lets work that is still pending finish before the path is read.
  await act(async () => {});
  expect(app.getPathname()).toBe('/people');
  await goBack();
  expect(app.getPathname()).toBe('/event/7');
});

it('leads back from a tab that a push has opened', async () => {
  const app = await openMapFromEvent();
  await goBack();
  fireEvent.changeText(screen.getByLabelText('Заметка'), 'Взять насос');
  act(() => openRoute('/(tabs)/people?city=7'));
  expect(app.getPathname()).toBe('/people');
  await goBack();
  expect(app.getPathname()).toBe('/event/7');
  expect(screen.getByLabelText('Заметка').props.value).toBe('Взять насос');
  expect(tabSets).toBe(1);
});

it('leads back to no page that the rider has stayed on and left later', async () => {
  const app = await openMapFromEvent();
  await goBack();
  await goBack();
  act(() => router.push('/club/edit'));
  act(() => openTab('/(tabs)/events'));
  // The editor refuses to close, so the rider is still on it although a tab was asked for.
  expect(app.getPathname()).toBe('/club/edit');
  // Enough time passes that leaving the editor afterwards no longer counts as part of that visit.
  act(() => passTime(1000));
  await press('Не сохранять');
  await goBack();
  expect(app.getPathname()).toBe('/events');
  // One more step back stays on the events: the editor must not be opened again.
  await goBack();
  expect(app.getPathname()).toBe('/events');
});

it('leads back through one visit after another', async () => {
  const app = await openMapFromEvent();
  const way: string[] = [];
  act(() => router.push('/event/8'));
  act(() => openTab('/(tabs)/people'));
  for (let step = 0; step < 4; step += 1) {
    await goBack();
    way.push(app.getPathname());
  }
  // The visits undo in reverse: people returns to event 8, which lay over the map; the map returns
  // to event 7, which lay over the events.
  expect(way).toEqual(['/event/8', '/map', '/event/7', '/events']);
});

it('forgets the page once the rider has gone on to another tab', async () => {
  const app = await openMapFromEvent();
  // A press on the tab bar fires `tabPress` and so `endTabVisit`. From then on only the history of
  // the tabs counts: people, map, events, without event 7.
  await act(async () => void fireEvent.press(screen.getByRole('tab', { name: /people/ })));
  await goBack();
  expect(app.getPathname()).toBe('/map');
  await goBack();
  expect(app.getPathname()).toBe('/events');
});
