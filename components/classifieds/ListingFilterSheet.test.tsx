/*
 * Drives the filter sheet as a user would and checks what reaches onApply: nothing before the
 * button is pressed, nothing while the prices contradict each other, and then the whole set of
 * filters at once.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';

import { emptyListingFilters } from '@/lib/classifieds/listingFilters';

import { ListingFilterSheet } from './ListingFilterSheet';

const press = (text: string) => fireEvent.press(screen.getByText(text));

it('changes nothing before it is applied, and no impossible price gets through', () => {
  const onApply = jest.fn();
  const filters = { ...emptyListingFilters, query: 'шлем', city: 'Клин' };
  render(<ListingFilterSheet filters={filters} onApply={onApply} onClose={jest.fn()} />);

  press('Товары');
  press('Экипировка');
  press('Новое');
  // The kind already chosen is pressed again. Category and condition must survive that, as the
  // first applied result shows.
  press('Товары');
  fireEvent.changeText(screen.getByLabelText('Минимальная цена в рублях'), '5000');
  fireEvent.changeText(screen.getByLabelText('Максимальная цена в рублях'), '100');
  screen.getByText('Минимальная цена должна быть не больше максимальной.');
  // 5000 to 100 is an impossible range, so the button is disabled and the press does nothing.
  press('Показать результаты');
  expect(onApply).not.toHaveBeenCalled();

  fireEvent.changeText(screen.getByLabelText('Максимальная цена в рублях'), '9000');
  press('Показать результаты');
  expect(onApply).toHaveBeenLastCalledWith({
    ...filters,
    kind: 'goods',
    category: 'Экипировка',
    condition: 'Новое',
    minPrice: '5000',
    maxPrice: '9000',
  });

  // Another kind drops the category and condition that were chosen for goods.
  press('Услуги');
  fireEvent.press(screen.getByLabelText('Убрать город'));
  press('Показать результаты');
  expect(onApply).toHaveBeenLastCalledWith(
    expect.objectContaining({ kind: 'service', category: '', condition: '', city: '' }),
  );
  press('Сбросить');
  press('Показать результаты');
  expect(onApply).toHaveBeenLastCalledWith(emptyListingFilters);
});
