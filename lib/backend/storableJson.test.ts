import { storableJson } from './storableJson';

test.each([
  ['Масло\u0000 10W-40', 'Масло 10W-40'],
  ['\uD83C Едем \uDFCD', ' Едем '],
  ['🏍️ «Ёж»\n"\t\u0001\\', '🏍️ «Ёж»\n"\t\u0001\\'],
  ['\\u0000 и \\\\ud83c', '\\u0000 и \\\\ud83c'],
])('%j becomes %j', (text, stored) => {
  expect(JSON.parse(storableJson(JSON.stringify({ [text]: [text] })))).toEqual({
    [stored]: [stored],
  });
});
