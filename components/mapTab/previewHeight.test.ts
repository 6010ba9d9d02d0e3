import { previewHeight } from './previewHeight';

it.each([
  ['what the controls leave', { chromeHeight: 700 }, 264],
  ['never less than a few lines', { chromeHeight: 500 }, 120],
  ['never more than a card', { chromeHeight: 715, hasNotice: false, signedIn: false }, 280],
])('gives a preview %s', (_name, room, height) => {
  const usual = { topInset: 24, searchHeight: 52, hasNotice: true, signedIn: true };
  expect(previewHeight({ ...usual, ...room })).toBe(height);
});
