/*
 * Checks which messages the form validation gives, and under which field. Each row lays a few
 * changes over a profile that passes, so the messages expected come from those changes alone. The
 * whole result is compared, so an extra message under another field fails the row too.
 */
import type { RiderProfile } from '@/lib/social/riderApi';

import { validateRiderForm } from './riderForm';

/**
 * Both long texts sit exactly on their limits, 120 and 2000 characters. The row without changes
 * therefore proves that the limits are inclusive, and the rows with 121 and 2001 cross them by
 * one.
 */
const form = (changes: Partial<RiderProfile>): RiderProfile => ({
  id: '',
  name: 'Миша',
  avatar_url: null,
  city: 'Тверь',
  region: 'Тверская область',
  start_number: '0012',
  disciplines: ['mx'],
  experience: 'advanced',
  preferred_pace: 'п'.repeat(120),
  bio: 'б'.repeat(2000),
  social_links: [],
  motorcycles: [],
  ...changes,
});
/**
 * A repeated link is accepted: in the row that uses this twice, the http address behind it is
 * reported, as number 3.
 */
const LINK = 'https://rider.example/';

test.each<[Partial<RiderProfile>, object]>([
  [{}, {}],
  [{ name: ' райдер ' }, { name: 'Выберите своё имя или ник вместо «Райдер».' }],
  [{ start_number: '1a' }, { start_number: expect.stringContaining('от 1 до 4 цифр') }],
  [{ city: ' ' }, { location: expect.stringContaining('Выберите свой город') }],
  [{ region: null }, { location: expect.stringContaining('Выберите свой город') }],
  [{ bio: 'б'.repeat(2001) }, { bio: 'Сократите описание до 2000 символов.' }],
  [
    { preferred_pace: 'п'.repeat(121) },
    { preferred_pace: 'Сократите описание темпа до 120 символов.' },
  ],
  [
    { experience: null, disciplines: [] },
    {
      experience: 'Выберите свой опыт катания.',
      disciplines: 'Выберите хотя бы одну дисциплину.',
    },
  ],
  [
    { social_links: [LINK, LINK, 'http://rider.example/'] },
    { social_links: expect.stringContaining('Проверьте ссылку 3:') },
  ],
  [{ social_links: Array(6).fill('') }, { social_links: 'Можно добавить не больше пяти ссылок.' }],
])('%j', (changes, errors) => {
  expect(validateRiderForm(form(changes))).toEqual(errors);
});
