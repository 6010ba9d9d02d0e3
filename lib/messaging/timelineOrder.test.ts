import { emptyTimelineOrder, orderTimeline, pendingMessageStatus } from './timelineOrder';

/** Draws one look after another; a message is written as "id seq", a queued one as "id time". */
function draw(looks: readonly [messages: string, queued: string, headInitialized: boolean][]) {
  let state = emptyTimelineOrder();
  const split = (items: string) =>
    items
      .split(',')
      .filter(Boolean)
      .map((item) => item.trim().split(' ') as [string, string]);
  return looks.map(([messages, queued, headInitialized]) => {
    const result = orderTimeline(
      state,
      split(messages).map(([id, seq]) => ({ id, seq: Number(seq) })),
      split(queued).map(([id, created]) => ({ id, created: Number(created) })),
      { headInitialized },
    );
    ({ state } = result);
    return result.ids.join('');
  });
}

test('an own message keeps its place when others have written meanwhile', () => {
  expect(
    draw([
      ['a 10, b 11, c 12', '', true],
      ['a 10, b 11, c 12', 'q 1000', true],
      ['a 10, b 11, c 12, d 13', 'q 1000', true],
      ['a 10, b 11, c 12, d 13', '', true],
      ['a 10, b 11, c 12, d 13, q 14', '', true],
      ['a 10, b 11, c 12, d 13, q 14, e 15', '', true],
    ]),
  ).toEqual(['cba', 'qcba', 'dqcba', 'dcba', 'dqcba', 'edqcba']);
});

test('what comes later from the past goes below', () => {
  expect(
    draw([
      ['', 'q 1, r 2', false],
      ['a 10, b 11', 'q 1, r 2', true],
      ['x 5, y 6, a 10, b 11', 'q 1, r 2', true],
    ]),
  ).toEqual(['rq', 'rqba', 'rqbayx']);
  // Only own messages are there, and then older ones of others.
  expect(
    draw([
      ['', 'q 1', true],
      ['q 7', '', true],
      ['q 7, a 3, b 9', '', true],
    ]),
  ).toEqual(['q', 'q', 'bqa']);
});

test('a message on its way says how far it is', () => {
  const status = (states: string[], more = {}, now = 59_999) =>
    pendingMessageStatus(
      {
        error: '',
        created: 0,
        files: states.map((state) => ({ state: state as 'ready', bytes: 100, uploaded: 50 })),
        ...more,
      },
      now,
    );
  expect(status([])).toBe('Отправка…');
  expect(status(['ready', 'uploading'])).toBe('Загрузка · 75%');
  expect(status(['ready', 'validating'])).toBe('Подготовка вложений…');
  expect(status(['validating'], {}, 60_000)).toBe(
    'Подготовка затянулась. Повторяем автоматически.',
  );
  expect(status(['uploading'], { error: 'Нет сети' })).toBe('Нет сети');
});
