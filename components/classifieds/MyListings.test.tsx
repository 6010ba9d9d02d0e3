/*
 * Tests the seller's own listings with the server API and the draft store mocked, while
 * publishDraft and the account state are real. They cover a change of status that fails and then
 * succeeds, a draft that turns into a publication while the list is mounted, and a start with
 * drafts but no server.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { useAccountState } from '@/lib/account/accountState';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import type { Profile } from '@/lib/account/profile';
import {
  listListingPage,
  publishListing,
  setListingStatus,
} from '@/lib/classifieds/classifiedsApi';
import { listDrafts } from '@/lib/classifieds/drafts';
import type { Listing } from '@/lib/classifieds/listing';
import { publishDraft } from '@/lib/classifieds/publishing';

import { MyListings } from './MyListings';

jest.mock('@/lib/classifieds/classifiedsApi');
jest.mock('@/lib/classifieds/drafts');
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
// The factory makes one router and hands it out both ways, so the push read below is the very
// function the component calls. It is created inside because Jest hoists the mock above the file's
// other statements.
jest.mock('expo-router', () => {
  const router = { push: jest.fn() };
  return { router, useRouter: () => router };
});
const { push } = jest.requireMock('expo-router').router;

const ANNA = 'a0000000-0000-4000-8000-000000000001';
const listing: Listing = {
  id: 'boots',
  ownerId: ANNA,
  sellerName: 'Анна',
  title: 'Мотоботы',
  kind: 'goods',
  description: '',
  category: 'Экипировка',
  city: 'Клин',
  price: 9000,
  priceUnit: '',
  photos: [],
  status: 'active',
  hasDraft: false,
  publishedAt: '2026-05-01',
};
const press = (label: string) => fireEvent.press(screen.getByRole('button', { name: label }));

// Identity and profile carry the same id, so the account counts as signed in and loaded.
beforeEach(() => {
  act(() => {
    setSocialAuthIdentity(ANNA);
    useAccountState.setState({ profile: { id: ANNA } as Profile });
  });
});

it('sells once, says when that failed, and shows the new status', async () => {
  jest.mocked(listDrafts).mockResolvedValue([]);
  jest.mocked(listListingPage).mockResolvedValue({ items: [listing], next: null });
  render(<MyListings owner={ANNA} />);
  await screen.findByText('Опубликовано');

  press('Действия: Мотоботы');
  jest.mocked(setListingStatus).mockRejectedValueOnce(new Error('network'));
  press('Отметить проданным');
  // The second press comes while the first request is still pending. It must send nothing, which
  // the single call below confirms.
  press('Отметить проданным');
  await screen.findByText('Не удалось изменить статус. Попробуйте ещё раз.');
  expect(setListingStatus).toHaveBeenCalledTimes(1);

  jest.mocked(setListingStatus).mockResolvedValue();
  // From here on the list cannot be loaded again, so the sold status has to show without a fresh
  // answer from the server.
  jest.mocked(listListingPage).mockRejectedValue(new Error('network'));
  press('Отметить проданным');
  await screen.findAllByText('Продано');
  expect(screen.queryByText('Опубликовано')).toBeNull();
  jest.mocked(publishListing).mockResolvedValue();
  // An edit published elsewhere in the app reaches the mounted list: the price becomes 8 000. The
  // object passed in still says active, yet the card must remain sold.
  await act(async () => publishDraft({ ...listing, price: 8000 }));
  screen.getByText('8 000 ₽');
  screen.getByText('Продано');

  press('Действия: Мотоботы');
  press('Вернуть в объявления');
  // The failed reload is reported, but the listing already on show must not vanish.
  await screen.findByText('Не удалось загрузить объявления.');
  screen.getByText('Мотоботы');
});

it('shows what was published once its editor had been left', async () => {
  // A draft that was never published, and no publications beside it.
  jest.mocked(listDrafts).mockResolvedValue([{ ...listing, publishedAt: null }]);
  jest.mocked(listListingPage).mockResolvedValue({ items: [], next: null });
  render(<MyListings owner={ANNA} />);
  await screen.findByText('Черновик');
  // The mocks change places before publishing: from now on the draft is gone and the server has
  // the listing.
  jest.mocked(listDrafts).mockResolvedValue([]);
  jest.mocked(listListingPage).mockResolvedValue({ items: [listing], next: null });
  jest.mocked(publishListing).mockResolvedValue();
  await act(async () => publishDraft(listing));
  await screen.findByText('Опубликовано');
  expect(screen.queryByText('Черновик')).toBeNull();
});

it('leads to the drafts when the server is out of reach', async () => {
  // The draft has no price, which must read as a price not given and not as zero.
  jest.mocked(listDrafts).mockResolvedValue([{ ...listing, price: null }]);
  jest.mocked(listListingPage).mockRejectedValue(new Error('network'));
  render(<MyListings owner={ANNA} />);
  await screen.findByText('Локальный черновик');
  screen.getByText('Не удалось загрузить публикации. Доступны черновики на этом устройстве.');
  screen.getByText(/Цена не указана/);
  // A draft opens in the editor under its own id, even though the server gave no answer.
  press('Продолжить черновик: Мотоботы');
  expect(push).toHaveBeenCalledWith({ pathname: '/classifieds/edit', params: { id: 'boots' } });
});
