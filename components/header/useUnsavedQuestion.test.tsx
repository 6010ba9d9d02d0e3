/*
 * Tests when leaving a form with unsaved text brings up a question and when it passes in silence.
 * The form holds two notes, each with its own text and its own question, and a button that plays
 * the arrival of the answer. The rider leaves it by going back, by the notifications page, by a
 * tab or by that answer, and each test reads the open alerts and the path afterwards.
 */
import { router, Stack, useFocusEffect, useNavigation } from 'expo-router';
import Tabs from 'expo-router/js-tabs';
import { act, fireEvent, renderRouter, screen } from 'expo-router/testing-library';
import { useCallback } from 'react';
import { Text, TextInput } from 'react-native';

import { inboxHistoryReset } from '@/components/notifications/inboxHistoryReset';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { useWritten } from '@/lib/writing/useEditor';
import { openAlerts, pressAlert } from '@/test/platform/alerts';

import { openTab, useWayBackToPage } from './tabVisit';
import { useLeadOn } from './useLeadOn';
import { useUnsavedQuestion } from './useUnsavedQuestion';

function TabLayout() {
  useWayBackToPage();
  return <Tabs />;
}

/**
 * Resets the history when it gets focus, if there is anything to reset. That takes the form out
 * from under it, so the form has to ask although the rider has only gone forward.
 */
function Inbox() {
  const navigation = useNavigation();
  // The callback has to stay the same between renders, as useFocusEffect runs again when it gets a
  // new one.
  useFocusEffect(
    useCallback(() => {
      const reset = inboxHistoryReset(navigation.getState());
      if (reset) navigation.dispatch(reset);
    }, [navigation]),
  );
  return null;
}

/**
 * The name does three jobs: it goes to useWritten with the text, it is the message of the alert,
 * and it finds the input in the tests.
 */
function Note({ name }: { name: string }) {
  const [text, write, isWritten] = useWritten(name, () => '');
  useUnsavedQuestion(isWritten, name);
  return <TextInput aria-label={name} value={text} onChangeText={write} />;
}

/**
 * Both notes stand on one route and share its key, so a lead from this page silences the questions
 * of both.
 */
function Form() {
  const leadOn = useLeadOn();
  return (
    <>
      <Note name="Заявка" />
      <Note name="Мотоцикл" />
      <Text onPress={() => leadOn(() => router.back())}>Отправить</Text>
    </>
  );
}

const write = (name = 'Заявка') => fireEvent.changeText(screen.getByLabelText(name), 'Едем втроём');
async function go(lead: () => void) {
  await act(async () => lead());
  // The router's tests stop the clock, and with it what was to run right after.
  await act(async () => jest.runAllTicks());
}
const lookAtBell = () => go(() => router.push('/notifications'));
const goBack = () => go(() => router.back());

async function openForm() {
  const app = renderRouter(
    {
      _layout: () => <Stack />,
      '(tabs)/_layout': TabLayout,
      '(tabs)/events': () => null,
      '(tabs)/map': () => null,
      'motorcycle/add': Form,
      notifications: Inbox,
    },
    { initialUrl: '/events' },
  );
  await go(() => router.push('/motorcycle/add'));
  return app;
}

beforeEach(() => setSocialAuthIdentity('anna'));

it('asks before the bell closes a form that the rider has written in, and only then', async () => {
  const app = await openForm();
  await lookAtBell();
  expect(openAlerts()).toEqual([]);
  // Leads to /events and not to the form, which shows that the untouched form was closed without a
  // question.
  await goBack();
  expect(app.getPathname()).toBe('/events');

  await go(() => router.push('/motorcycle/add'));
  write();
  await lookAtBell();
  await go(() => pressAlert('Продолжить редактирование'));
  // The form is still in the history after the rider chose to stay, with its text.
  await goBack();
  expect(screen.getByLabelText('Заявка').props.value).toBe('Едем втроём');
  await lookAtBell();
  await go(() => pressAlert('Выйти'));
  expect(openAlerts()).toEqual([]);
  await goBack();
  expect(app.getPathname()).toBe('/events');
});

it('asks one question after the other, and leaves after the last', async () => {
  const app = await openForm();
  write('Заявка');
  write('Мотоцикл');
  await goBack();
  // Which note asks first does not matter here, so the messages are collected and sorted before
  // they are compared.
  const asked = openAlerts().map(({ message }) => message);
  await go(() => pressAlert('Выйти'));
  // Leaving the first note is not enough: the second one still holds the page.
  expect(app.getPathname()).toBe('/motorcycle/add');
  asked.push(...openAlerts().map(({ message }) => message));
  expect(asked.sort()).toEqual(['Заявка', 'Мотоцикл']);
  await go(() => pressAlert('Выйти'));
  expect(app.getPathname()).toBe('/events');
});

it('asks nothing when what was written has arrived and the page leads on', async () => {
  const app = await openForm();
  write();
  // The route is entered as finished before the lead goes back. isFinished looks only for the key,
  // so the entry counts even after it has become null.
  await go(() => fireEvent.press(screen.getByText('Отправить')));
  expect([app.getPathname(), openAlerts()]).toEqual(['/events', []]);
});

it('asks nothing before a visit to a tab, which keeps what was written', async () => {
  const app = await openForm();
  write();
  // openTab remembers the visit before it closes the form, so leadsBackTo already says yes when
  // the form would ask.
  await go(() => openTab('/(tabs)/map'));
  expect([app.getPathname(), openAlerts()]).toEqual(['/map', []]);
});
