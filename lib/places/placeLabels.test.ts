import { formatOpeningHours, labelOf, PLACE_FIELD_LABELS } from './placeLabels';

it.each([
  ['Mo-Fr 09:00-19:00; Sa-Su 10:00-18:00', 'Пн-Пт 09:00-19:00; Сб-Вс 10:00-18:00'],
  ['mo-FR off; PH,Sa10:00 Mon', 'Пн-Пт off; PH,Sa10:00 Mon'],
  ['Mo "по Mo \\" и Tu" Tu', 'Пн "по Mo \\" и Tu" Вт'],
  ['Mo "без конца Tu', 'Пн "без конца Вт'],
  ['24/7', '24/7'],
])('writes %j as %j', (text, shown) => expect(formatOpeningHours(text)).toBe(shown));

it('has no label for what every object has', () => {
  expect(labelOf(PLACE_FIELD_LABELS, 'toString')).toBeUndefined();
});
