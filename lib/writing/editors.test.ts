import { createStore } from 'zustand/vanilla';

import { keepOpenEditors, openEditor, showEditor } from './editors';

interface Note {
  text: string;
  busy: boolean;
  done: boolean;
}

function createNote() {
  const store = createStore<Note>(() => ({ text: '', busy: false, done: false }));
  const runs: string[] = [];
  return {
    store,
    runs,
    isBusy: () => store.getState().busy,
    isDone: () => store.getState().done,
    start() {
      runs.push('start');
      return () => void runs.push('stop');
    },
  };
}

const open = (page = '') => openEditor('note', createNote, page);
const soon = () => new Promise(setImmediate);

function openPage(page?: string) {
  const note = open(page);
  return { note, leave: showEditor('note', note) };
}

afterEach(soon);

test('all pages of a thing show one editor, which ends with the last of them', async () => {
  const [below, above] = [openPage(), openPage()];
  below.note.store.setState({ text: 'Лес' });
  expect(above.note.store.getState().text).toBe('Лес');
  above.leave();
  await soon();
  expect(below.note.runs).toEqual(['start']);

  below.leave();
  // What takes the place of the last page in the same moment goes on with its editor.
  const next = openPage();
  await soon();
  expect([next.note === below.note, next.note.runs]).toEqual([true, ['start']]);

  next.leave();
  await soon();
  expect(next.note.runs).toEqual(['start', 'stop']);
  expect(open().store.getState().text).toBe('');
});

test('what is on its way is found again, and what was opened meanwhile stays', async () => {
  const { note, leave } = openPage();
  note.store.setState({ text: 'Лес', busy: true });
  leave();
  await soon();
  const again = openPage();
  expect(again.note).toBe(note);
  note.store.setState({ busy: false });
  expect(open()).toBe(note);

  note.store.setState({ busy: true });
  again.leave();
  await soon();
  note.store.setState({ busy: false });
  expect(open()).not.toBe(note);
});

test('a finished editor stays with its page, and the next page begins anew', async () => {
  const below = openPage('below');
  below.note.store.setState({ done: true });
  const above = openPage('above');
  expect(above.note).not.toBe(below.note);
  below.leave();
  await soon();
  expect([below.note.runs, open()]).toEqual([['start', 'stop'], above.note]);
  above.leave();
});

test('everything waits for the end of a visit, also what has come of it meanwhile', async () => {
  const { note, leave } = openPage();
  const endVisit = keepOpenEditors();
  leave();
  await soon();
  note.store.setState({ done: true });
  const again = openPage();
  // Whatever was opened since has nothing to come back to.
  showEditor('other', openEditor('other', createNote, ''))();
  await soon();
  expect(openEditor('other', createNote, '').runs).toEqual([]);
  endVisit();
  expect([again.note === note, note.runs]).toEqual([true, ['start']]);
  again.leave();
  await soon();
  expect(open()).not.toBe(note);
});
