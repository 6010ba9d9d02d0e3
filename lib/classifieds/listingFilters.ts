import type { ListingKind } from './listing';

/** What a list of listings is narrowed to; an empty text filters nothing. */
export interface ListingFilters {
  query: string;
  kind: 'all' | ListingKind;
  category: string;
  condition: string;
  city: string;
  /** Whole rubles, as typed. */
  minPrice: string;
  maxPrice: string;
}

export const emptyListingFilters: ListingFilters = {
  query: '',
  kind: 'all',
  category: '',
  condition: '',
  city: '',
  minPrice: '',
  maxPrice: '',
};

const isPriceBound = (text: string) => /^\d*$/.test(text) && Number.isSafeInteger(Number(text));

/** What is wrong with the price bounds. */
export function listingFilterError({ minPrice, maxPrice }: ListingFilters): string | undefined {
  if (!isPriceBound(minPrice) || !isPriceBound(maxPrice)) {
    return 'Введите цену целым числом в рублях.';
  }
  return minPrice && maxPrice && Number(minPrice) > Number(maxPrice)
    ? 'Минимальная цена должна быть не больше максимальной.'
    : undefined;
}

export interface ListingFilterChip {
  label: string;
  /** Merged into the filters, it takes this one away. */
  clear: Partial<ListingFilters>;
}

/** The filters that are set, each to be taken away by itself. The search text is none of them. */
export function listingFilterChips(filters: ListingFilters): ListingFilterChip[] {
  const { kind, category, condition, city, minPrice, maxPrice } = filters;
  const chips: ListingFilterChip[] = [];
  if (kind !== 'all') {
    const label = kind === 'goods' ? 'Товары' : 'Услуги';
    chips.push({ label, clear: { kind: 'all', category: '', condition: '' } });
  }
  if (category) chips.push({ label: category, clear: { category: '' } });
  if (condition) chips.push({ label: condition, clear: { condition: '' } });
  if (city) chips.push({ label: city, clear: { city: '' } });
  if (minPrice || maxPrice) {
    const from = minPrice && `от ${Number(minPrice).toLocaleString('ru-RU')}`;
    const to = maxPrice && `до ${Number(maxPrice).toLocaleString('ru-RU')}`;
    const label = `${[from, to].filter(Boolean).join(' ')} ₽`;
    chips.push({ label, clear: { minPrice: '', maxPrice: '' } });
  }
  return chips;
}
