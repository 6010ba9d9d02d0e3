import { keepScreenAwake } from './keepAwake';

/** As the phone's module does it: without an activity it changes nothing, and fails. */
const mockTags = new Set<string>();
let mockActivity: { isKeptOn: boolean } | null = null;

const mockWindow = () => {
  if (!mockActivity) throw new Error('The current activity is no longer available');
  return mockActivity;
};

jest.mock('expo-keep-awake', () => ({
  async activateKeepAwakeAsync(tag: string) {
    const window = mockWindow();
    if (mockTags.size === 0) window.isKeptOn = true;
    mockTags.add(tag);
  },
  async deactivateKeepAwake(tag: string) {
    const window = mockWindow();
    if (mockTags.size === 1 && mockTags.has(tag)) window.isKeptOn = false;
    mockTags.delete(tag);
  },
}));

it('keeps the screen of a ride on, also after the rider wiped the app away and came back', () => {
  mockActivity = { isKeptOn: false };
  const [first, second] = [keepScreenAwake(), keepScreenAwake()];
  first();
  expect(mockActivity.isKeptOn).toBe(true);

  mockActivity = null;
  second();
  mockActivity = { isKeptOn: false };
  const last = keepScreenAwake();
  expect(mockActivity.isKeptOn).toBe(true);
  last();
  expect(mockActivity.isKeptOn).toBe(false);
});
