/*
 * Runs the reference lists on their bundled catalogs and swaps them through replaceReference. The
 * lists are module state that the tests share, so the first test puts the motorcycles back at its
 * end.
 */
import { getMaintenanceTemplate } from './maintenanceTemplates';
import { getMotorcycleCatalog } from './motorcycleBrands';
import { getRaceLocations } from './raceTowns';
import { replaceReference } from './referenceData';

it('keeps the current list when its replacement is broken, and copies a good one', () => {
  const before = getMotorcycleCatalog();
  expect(() => replaceReference('motorcycles', [{ id: 'x' }])).toThrow('Некорректный справочник');
  // Identity, not equality: the check throws before the assignment, so the very same array stays.
  expect(getMotorcycleCatalog()).toBe(before);

  const list = [{ id: 'velq', name: 'VELQ', aliases: [], models: [] }];
  replaceReference('motorcycles', list);
  // The installed list is a JSON copy, so this change can't reach it.
  list[0]!.name = 'changed later';
  expect(getMotorcycleCatalog()).toEqual([{ id: 'velq', name: 'VELQ', aliases: [], models: [] }]);
  replaceReference('motorcycles', before);
});

it('takes a list of any other kind for where races are held', () => {
  const [first] = getRaceLocations();
  // No branch names this kind, so it falls through to the race locations.
  replaceReference('races', [first]);
  expect(getRaceLocations()).toEqual([first]);
});

it('has a maintenance template for each engine', () => {
  const interval = (engine: '2T' | '4T') =>
    getMaintenanceTemplate(engine)?.tasks.find((task) => task.id === 'builtin:spark-plug')
      ?.interval;
  expect([interval('2T'), interval('4T')]).toEqual([40, 60]);
});
