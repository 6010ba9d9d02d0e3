/*
 * Pins the Russian wording of badge progress and requirements, the fraction behind a progress bar,
 * and the choice of the next badge to aim for.
 */
import {
  badgeFraction,
  badgeProgressLabel,
  badgeRequirementLabel,
  nextExplorationBadge,
} from './badges';
import type { ExplorationBadge } from './records';

const badge = (fields: Partial<ExplorationBadge>): ExplorationBadge => ({
  id: 'area:10',
  name: 'Первопроходец',
  value: 0,
  target: 10,
  unit: 'km²',
  earned: false,
  ...fields,
});

// The second row goes past its target: 12 of 10 is shown as 10 and gives a fraction of 1, not 1.2.
it.each([
  [badge({ value: 3.46 }), '3,5 из 10 км²', 0.346],
  [badge({ value: 12, unit: 'городов' }), '10 из 10 городов', 1],
  [badge({ value: 1, target: 2.5 }), '1 из 2,5 км²', 0.4],
])('says how far a rider has come: %#', (given, label, fraction) => {
  expect(badgeProgressLabel(given)).toBe(label);
  expect(badgeFraction(given)).toBeCloseTo(fraction);
});

// The rows fix which check wins: `single:` beats the percent unit, and the percent unit beats
// `route:`.
it.each([
  ['single:5', 'km²', '10 км² новой территории за одну активность'],
  ['single:5', '%', '10 % новой территории за одну активность'],
  ['place:city:1:10', '%', 'Открыть 10% территории места'],
  ['route:1', '%', 'Открыть 10% территории места'],
  ['route:1', 'активностей', 'От 10 км пути, не менее 70% — по новым местам'],
  ['cities:10', 'городов', '10 городов'],
] as const)('says what %s in %s is given for', (id, unit, requirement) => {
  expect(badgeRequirementLabel(badge({ id, unit }))).toBe(requirement);
});

it('aims for the open badge that is nearest, the earlier one of two', () => {
  // Fractions are 0.1, 0.5 and 0.5; `toBe` compares objects, so returning `equal` would fail.
  const [far, near, equal] = [1, 5, 5].map((value, at) => badge({ id: `area:${at}`, value }));
  const earned = badge({ value: 9, earned: true });
  expect(nextExplorationBadge([earned, far!, near!, equal!])).toBe(near);
  expect(nextExplorationBadge([earned])).toBeNull();
});
