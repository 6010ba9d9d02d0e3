import { rebase } from './rebase';

test('what the rider has changed lies over what was changed elsewhere', () => {
  const base = { name: 'Миша', bio: '', disciplines: ['mx'], region: 'Тверь' };
  const form = { ...base, name: 'Михаил', disciplines: ['mx', 'enduro'] };
  const current = { ...base, bio: 'Ездит давно', disciplines: ['enduro'], region: 'Карелия' };
  expect(rebase(form, base, current)).toEqual({
    name: 'Михаил',
    bio: 'Ездит давно',
    disciplines: ['mx', 'enduro'],
    region: 'Карелия',
  });
  expect(rebase(base, base, current)).toEqual(current);
  const moved = { ...base, region: 'Алтай' };
  expect(rebase(moved, base, current, [['region', 'bio']])).toEqual({
    ...moved,
    disciplines: current.disciplines,
  });
});
