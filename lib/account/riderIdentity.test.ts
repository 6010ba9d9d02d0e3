import {
  needsRiderName,
  normalizeStartNumber,
  riderIdentityServerError,
  riderNameError,
} from './riderIdentity';

test.each([
  [' РАЙДЕР ', true],
  ['', true],
  [null, true],
  ['Райдер Миша', false],
])('"%s" still has to be chosen: %s', (name, expected) => {
  expect(needsRiderName(name)).toBe(expected);
});

test.each([
  ['  ', 'Введите имя или ник, который увидят другие райдеры.'],
  ['райдер', 'Выберите своё имя или ник вместо «Райдер».'],
  ['я'.repeat(101), 'Имя должно быть не длиннее 100 символов.'],
  ['Мудак', 'В тексте есть недопустимое выражение. Уберите мат или выберите другое название.'],
  [`  ${'я'.repeat(100)}  `, null],
])('name "%s"', (name, error) => {
  expect(riderNameError(name)).toBe(error);
});

test('a start number keeps its zeros, and none is fine', () => {
  expect(['007', ' 42 ', '', null, undefined].map(normalizeStartNumber)).toEqual([
    '007',
    '42',
    null,
    null,
    null,
  ]);
  for (const wrong of ['4a', '12345', '٤٢', '4 2']) {
    expect(() => normalizeStartNumber(wrong)).toThrow('Введите от 1 до 4 цифр');
  }
});

test('puts the refusals of the backend into words', () => {
  const both = { message: 'profiles_start_number_check, rider_name_required' };
  expect(riderIdentityServerError(both)).toBe('Выберите своё имя или ник вместо «Райдер».');
  expect(riderIdentityServerError({ message: 'profiles_start_number_check' })).toBe(
    'Введите от 1 до 4 цифр или оставьте поле пустым.',
  );
  expect(riderIdentityServerError('rider_name_required')).toBeNull();
});
