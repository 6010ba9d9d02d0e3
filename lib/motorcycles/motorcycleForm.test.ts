/*
 * Checks catalog lookup and form rules together, since the form takes its brand names and volumes
 * from the catalog. The lookups must tolerate spelling, and validation must turn typed text into
 * either errors or data, never both.
 */
import {
  findMotorcycleBrand,
  findMotorcycleModel,
  searchMotorcycleBrands,
  searchMotorcycleModels,
} from './motorcycleCatalog';
import {
  emptyMotorcycleForm,
  selectMotorcycleBrand,
  selectMotorcycleModel,
  validateMotorcycle,
} from './motorcycleForm';

it('finds brands and models in any spelling', () => {
  expect(findMotorcycleBrand('k-t m')?.name).toBe('KTM');
  expect(findMotorcycleBrand('')).toBeUndefined();
  expect(searchMotorcycleBrands('хаски').map((brand) => brand.name)).toEqual([
    'Husqvarna',
    'Hasky',
  ]);
  expect(findMotorcycleModel('ктм', 'sxf350')?.name).toBe('350 SX-F');
  expect(searchMotorcycleModels('Suzuki', 'rmz').map((model) => model.name)).toEqual([
    'RM-Z250',
    'RM-Z450',
  ]);
  // An empty query would match every model of a known brand; an unknown one has none to filter.
  expect(searchMotorcycleModels('Неизвестная', '')).toEqual([]);
});

it('empties model and volume only when the brand really changes', () => {
  const form = selectMotorcycleModel('ктм', findMotorcycleModel('KTM', '300 EXC')!);
  expect(form).toEqual({
    brand: 'KTM',
    model: '300 EXC',
    engineKind: 'combustion',
    engineCc: '293',
  });
  // "ктм" resolves to the same brand as "KTM", so model and volume survive.
  expect(selectMotorcycleBrand(form, 'ктм')).toEqual(form);
  expect(selectMotorcycleBrand(form, 'Yamaha')).toMatchObject({ model: '', engineCc: '' });
});

// Each row holds a change to a valid form, the errors expected and the resulting engine_cc. There,
// undefined means that no data came back, while null is the valid answer for an electric
// motorcycle.
it.each([
  [{ engineCc: '0250' }, {}, 250],
  [{ engineCc: '250.5' }, { engineCc: 'Введите целое число, например 250' }, undefined],
  [{ engineCc: '3001' }, { engineCc: 'Допустимый объём — от 1 до 3000 см³' }, undefined],
  [{ engineCc: '' }, { engineCc: 'Укажите объём двигателя в см³' }, undefined],
  [{ engineKind: 'electric' as const, engineCc: 'abc' }, {}, null],
  [{ brand: '  ' }, { brand: 'Выберите марку мотоцикла' }, undefined],
  [{ brand: 'я'.repeat(101) }, { brand: 'Название марки — до 100 символов' }, undefined],
])('checks a form with %j', (change, errors, engineCc) => {
  const form = {
    ...emptyMotorcycleForm,
    brand: 'KTM',
    model: '300 EXC',
    engineCc: '293',
    ...change,
  };
  const answer = validateMotorcycle(form);
  expect(answer.errors).toEqual(errors);
  expect(answer.data?.engine_cc).toBe(engineCc);
});
