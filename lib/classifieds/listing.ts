import { wallTime } from '@/lib/platform/clock';

import { isListingCityName } from './listingCity';

export type ListingKind = 'goods' | 'service';
export type PublishedStatus = 'active' | 'paused' | 'sold';
export type ListingStatus = 'draft' | PublishedStatus;

/** What someone sells or offers: a draft on this device, or what the server gave. */
export interface Listing {
  id: string;
  ownerId: string;
  sellerName: string;
  title: string;
  kind: ListingKind;
  description: string;
  /** Empty while none is chosen, as is the city. */
  category: string;
  city: string;
  /** Whole rubles; null while unknown, and for a service that is priced after a diagnosis. */
  price: number | null;
  /** What a service's price is for; empty for goods. */
  priceUnit: string;
  /** Addresses of files on this device or on the server; the first is the cover. */
  photos: string[];
  status: ListingStatus;
  /** There are changes on this device that aren't published. */
  hasDraft: boolean;
  publishedAt: string | null;
  /** Further fields by kind and category, all of them texts. */
  details?: Record<string, string>;
  /** Goes back to the server unchanged, which then tells whether someone else published meanwhile. */
  revision?: unknown;
  /** What the last attempt to publish has sent; nobody knows whether it has arrived. */
  sent?: string;
  /** Where the editor of a service was left. */
  draftStep?: 0 | 1 | 2;
}

export const GOODS_CATEGORIES = ['Мотоциклы', 'Экипировка', 'Запчасти', 'Инструмент'] as const;
export const SERVICE_CATEGORIES = [
  'Обслуживание',
  'Двигатель',
  'Подвеска',
  'Электрика',
  'Тюнинг и установка',
] as const;
export const CATEGORIES: Record<ListingKind, readonly string[]> = {
  goods: GOODS_CATEGORIES,
  service: SERVICE_CATEGORIES,
};
export const CONDITIONS = ['Б/у', 'Новое'] as const;

export const MAX_PHOTOS = 8;
const MAX_PRICE = 10_000_000;

/** The same for a photo whatever link leads to it: the server signs new ones all the time. */
export function photoKey(photo: string): string {
  return photo.replace(/\?.*/, '');
}

export type ListingField =
  'category' | 'title' | 'photos' | 'description' | 'city' | 'price' | 'priceUnit' | 'year';
export type ListingErrors = Partial<Record<ListingField, string>>;

function isYear(text: string): boolean {
  const year = Number(text);
  return /^\d{4}$/.test(text) && year >= 1950 && year <= new Date(wallTime()).getFullYear() + 1;
}

/** What keeps a listing from being published, in words for the rider. */
export function listingErrors(listing: Listing): ListingErrors {
  const { category, photos, price, details = {} } = listing;
  const isService = listing.kind === 'service';
  const isPriced = !isService || details.pricing !== 'diagnosis';
  const [title, description, priceUnit] = [
    listing.title.trim().length,
    listing.description.trim().length,
    listing.priceUnit.trim().length,
  ];
  const errors: ListingErrors = {};
  if (!CATEGORIES[isService ? 'service' : 'goods'].includes(category)) {
    errors.category = isService ? 'Выберите направление услуги' : 'Выберите категорию';
  }
  if (title < 5 || title > 140) errors.title = 'Введите название длиной от 5 до 140 символов';
  if (photos.length > MAX_PHOTOS || (!isService && photos.length === 0)) {
    errors.photos = isService ? 'Можно добавить до 8 фото' : 'Добавьте от 1 до 8 фотографий';
  }
  if (isService && (description < 20 || description > 3000)) {
    errors.description = 'Опишите услугу в 20–3000 символах';
  } else if (description > 3000) {
    errors.description = 'Сократите описание до 3000 символов';
  }
  if (!isListingCityName(listing.city)) errors.city = 'Выберите город из списка';
  if (isPriced && !(Number.isInteger(price) && Number(price) >= 1 && Number(price) <= MAX_PRICE)) {
    errors.price = 'Укажите цену от 1 до 10 000 000 ₽';
  }
  if (isService && isPriced && (priceUnit === 0 || priceUnit > 60)) {
    errors.priceUnit = 'Укажите, за что назначена цена';
  }
  if (!isService && category === 'Мотоциклы' && details.year && !isYear(details.year)) {
    errors.year = 'Проверьте год выпуска';
  }
  return errors;
}
