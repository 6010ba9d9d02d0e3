import { wallTime } from '@/lib/platform/clock';
import { shiftDay } from '@/lib/time/calendar';

import {
  draftInput,
  initialDraft,
  moveStart,
  parseStoredDraft,
  type EventDraft,
} from './eventDraft';
import { eventLocalParts } from './eventZone';

const today = eventLocalParts(wallTime(), 'Europe/Moscow').date;
const [yesterday, tomorrow, nextWeek] = [-1, 1, 7].map((days) => shiftDay(today, days));

function stored(draft: object): EventDraft | undefined {
  const base = { date: nextWeek, time: '09:00', experiences: ['advanced'], title: 'Пески' };
  return parseStoredDraft(JSON.stringify({ id: 'one', draft: { ...base, ...draft } }))?.draft;
}

const times = ({ date, time, endDate, endTime }: EventDraft) =>
  `${date} ${time} – ${endDate} ${endTime}`;

test('a draft that lay until its day went by begins tomorrow and lasts as long', () => {
  const end = { endDate: nextWeek, endTime: '13:00' };
  expect(times(stored(end)!)).toBe(`${nextWeek} 09:00 – ${nextWeek} 13:00`);
  const late = stored({ date: yesterday, endDate: today, endTime: '09:30' });
  expect(times(late!)).toBe(`${tomorrow} 10:00 – ${shiftDay(tomorrow!, 1)} 10:30`);
});

test('a draft is as it was sent until its author writes, also when its day has gone by', () => {
  const draft = { ...initialDraft(), title: 'Пески', date: yesterday!, endDate: yesterday! };
  const { input: sent } = draftInput(draft);
  const found = (changes: object) =>
    parseStoredDraft(JSON.stringify({ id: 'one', draft: { ...draft, ...changes }, sent }));
  expect(found({})).toMatchObject({ isAsSent: true, draft: { date: tomorrow } });
  expect(found({ title: 'Болота' })).toMatchObject({ isAsSent: false });
});

test('a draft of the old form knows an offset and a length', () => {
  const draft = stored({ offset: '+05:00', duration: 90 })!;
  expect(draft.timezone).toBe('Asia/Yekaterinburg');
  expect(times(draft)).toBe(`${nextWeek} 09:00 – ${nextWeek} 10:30`);
});

test('a stored race becomes an outing without what only races have', () => {
  const draft = stored({ kind: 'race', organizer: 'Клуб', official_url: 'https://velq.example' });
  expect(draft).toMatchObject({ kind: 'ride', organizer: '', official_url: '', title: 'Пески' });
});

test.each([
  null,
  '{',
  '{"id":"one"}',
  JSON.stringify({ id: 'one', draft: { date: '2026-06-05' } }),
])('%s is no draft', (text) => expect(parseStoredDraft(text)).toBeNull());

test('the end follows the start to another day', () => {
  const draft = { ...initialDraft(), date: '2026-06-05', endDate: '2026-06-06' };
  expect(moveStart(draft, '2026-07-01').endDate).toBe('2026-07-02');
});

test('what no clock shows is not sent', () => {
  const errors = (changes: Partial<EventDraft>) =>
    Object.keys(draftInput({ ...initialDraft(), ...changes }).errors ?? {});
  expect(errors({ time: '25:00' })).toEqual(['starts_at']);
  expect(errors({ endTime: '930' })).toEqual(['duration_minutes']);
  expect(errors({})).toEqual([]);
});

test.each([
  ['https://velq.example/a b', 'https://velq.example/a b'],
  ['  Https://Velq.example ', 'https://velq.example/'],
  ['https:velq.example/race', 'https://velq.example/race'],
  // The form says what is wrong with these.
  ['velq.example', 'velq.example'],
  ['http://velq.example/', 'http://velq.example/'],
  ['  ', null],
])('the link "%s" goes out as %s', (typed, link) => {
  const { input } = draftInput({ ...initialDraft(), official_url: typed, gpx_url: typed });
  expect([input?.official_url, input?.gpx_url]).toEqual([link, link]);
});
