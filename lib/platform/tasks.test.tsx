import type { TaskManagerTaskBody } from 'expo-task-manager';

import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';

let mockDeliver: (body: TaskManagerTaskBody) => Promise<void>;
jest.mock('expo-task-manager', () => ({
  defineTask: (_name: string, task: typeof mockDeliver) => (mockDeliver = task),
}));

const settle = () => new Promise(setImmediate);

/** Whether the answer to a delivery has gone out. */
function deliver() {
  const delivery = { isAnswered: false };
  const executionInfo = { eventId: '', taskName: '' };
  void mockDeliver({ data: {}, error: null, executionInfo }).then(
    () => (delivery.isAnswered = true),
  );
  return delivery;
}

async function start(activity: 'active' | 'background'): Promise<void> {
  resetDevice();
  jest.resetModules();
  setAppActivity(activity);
  const { defineLocationTask } = await import('./tasks');
  defineLocationTask('task', async () => {});
}

test('an app without screens stays for the next batch, but not too long', async () => {
  await start('background');
  const first = deliver();
  await settle();
  expect(first.isAnswered).toBe(false);
  const second = deliver();
  await settle();
  expect([first.isAnswered, second.isAnswered]).toEqual([true, false]);
  passTime(10_000);
  await settle();
  expect(second.isAnswered).toBe(true);
});

test('an app that the rider has opened answers at once', async () => {
  await start('active');
  setAppActivity('background');
  const only = deliver();
  await settle();
  expect(only.isAnswered).toBe(true);
});
