/*
 * Checks that deep nesting is refused alone, behind quoted brackets and inside a value.
 */
import { Parameters } from './sql';

const brackets = (depth: number) => '['.repeat(depth) + ']'.repeat(depth);

test('refuses what would end the database, however it is wrapped', () => {
  const parameters = new Parameters();
  const refusal = 'stack depth limit exceeded';
  expect(() => parameters.add(brackets(6000))).toThrow(refusal);
  expect(() => parameters.add('["]",'.repeat(6000))).toThrow(refusal);
  expect(() => parameters.addJson({ text: [brackets(6000)] })).toThrow(refusal);
  // Each bracket closes before the next opens, so the depth stays at one despite the length.
  expect(() => parameters.addJson({ text: '[1],'.repeat(6000), smile: '"[[' })).not.toThrow();
});
