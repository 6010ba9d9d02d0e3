/*
 * Drives the whole passport screen by its labels and texts, over the real store. The helper open
 * sets the state and the route's place before it renders, and press finds a control by its
 * accessibility label. Loading is replaced by a function that does nothing, so later changes come
 * from the cases themselves, through the store or a new identity, and the screen has to follow
 * them.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useLocalSearchParams } from 'expo-router';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import {
  INITIAL_EXPLORATION,
  useExplorationStore,
  type ExplorationState,
} from '@/lib/exploration/explorationStore';
import { randomUuid } from '@/lib/platform/crypto';
import { BADGE, CATALOG, SNAPSHOT } from '@/test/exploration';

import { ExplorationScreen } from './ExplorationScreen';

jest.mock('expo-router', () => ({
  router: { push: jest.fn() },
  useLocalSearchParams: jest.fn(() => ({})),
}));
// Refreshes are tried against the backend in lib/exploration.
jest.mock('@/lib/exploration/exploration', () => ({ ensureExploration: async () => {} }));
jest.mock('@/components/header/safeBack', () => ({ safeBack: () => {} }));

let owner: string;

beforeEach(() => {
  // The map library's stand-in knows no loading errors.
  jest.spyOn(console, 'warn').mockImplementation();
  owner = randomUuid();
  setSocialAuthIdentity(owner);
});

async function open(state: Partial<ExplorationState>, placeId?: string) {
  // Set on each opening, because a mocked return value lasts beyond the case that set it.
  jest.mocked(useLocalSearchParams).mockReturnValue(placeId ? { placeId } : {});
  // The initial state undoes what the case before has left, and the case's own fields come last so
  // that they win.
  useExplorationStore.setState({ ...INITIAL_EXPLORATION, owner, catalog: CATALOG, ...state });
  render(<ExplorationScreen />);
  // Lets the effects and promises of the first render settle before a case looks at the screen.
  await act(async () => {});
}
const press = (label: string) => act(async () => fireEvent.press(screen.getByLabelText(label)));

it('opens with a place, lists its badges alone, and all of them again', async () => {
  await open({ snapshot: SNAPSHOT }, 'village:1');
  screen.getByText(/для посещения нужно 250 м/);
  await press('Награды места: Черкизово');
  screen.getByText('Награды места: Черкизово');
  // This badge isn't one of the place's, so it is missing here and comes back in the full list of
  // two.
  expect(screen.queryByText('10 км²')).toBeNull();
  await press('Награды исследования');
  screen.getByText('Все награды · 2');
  screen.getByText('10 км²');
});

it('gives a badge only once the server has come to the same result', async () => {
  // The snapshot alone calls the badge earned. It reads as waiting until confirmed turns true,
  // though nothing else changes.
  await open({ snapshot: { ...SNAPSHOT, badges: [{ ...BADGE, value: 10, earned: true }] } });
  await press('Награды исследования');
  screen.getByText('Ждёт подтверждения');
  act(() => useExplorationStore.setState({ confirmed: true }));
  screen.getByText('Получено');
  expect(screen.queryByRole('progressbar')).toBeNull();
});

it('searches all places from the first letter on, and keeps a filter that is chosen later', async () => {
  await open({ snapshot: SNAPSHOT });
  // Not listed without a search, so it is the typed text that brings it up below.
  expect(screen.queryByLabelText('Показать на карте: Черкизово')).toBeNull();
  await press('Поиск и фильтры мест');
  const type = (text: string) =>
    fireEvent.changeText(screen.getByLabelText('Поиск города или населённого пункта'), text);
  type('чер');
  screen.getByLabelText('Показать на карте: Черкизово');
  await press('Посещённые');
  type('черк');
  // The first three letters found the place among all of them. The filter for visited places,
  // chosen after that, outlasts the fourth letter, and so the same place is no longer found.
  screen.getByText('Место не найдено');
});

it('says nothing of missing places while the first map is being made', async () => {
  await open({ busy: true });
  screen.getByText('Собираем вашу карту…');
  expect(screen.queryByText('Здесь будут ваши места')).toBeNull();
  // With the work over and still no snapshot, the hint about missing places appears. The error's
  // text is looked for only after the details are opened.
  act(() => useExplorationStore.setState({ busy: false, error: 'Нет сети' }));
  screen.getByText('Здесь будут ваши места');
  await press('Подробнее об обновлении исследований');
  screen.getByText('Нет сети');
});

it('closes its sheet and hides all figures when the account changes', async () => {
  await open({ snapshot: SNAPSHOT });
  screen.getByLabelText('12,5 км² открыто');
  await press('Настройки исследования');
  screen.getByText('Как открывается карта');
  // Only the identity changes here. The store still holds the former owner's state, which the
  // screen must hide without anyone clearing it.
  act(() => setSocialAuthIdentity(randomUuid()));
  screen.getByLabelText('Площадь пока не загружена');
  expect(screen.queryByLabelText('Обновить прогресс исследований')).toBeNull();
});
