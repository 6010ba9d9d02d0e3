import type { StoreApi } from 'zustand';

/** Something that riders write, with all that becomes of it. */
export interface Editor {
  store: Pick<StoreApi<unknown>, 'subscribe'>;
  /** Something is on its way, and its answer has to find the editor. */
  isBusy?: () => boolean;
  /** It has done its work: another page that opens the same thing begins anew. */
  isDone?: () => boolean;
  /** Runs as long as pages show the editor; answers its end. */
  start?: () => () => void;
}

interface Entry {
  editor: Editor;
  /** Who has opened it, and finds it again when built anew, with what has come of it. */
  openedBy: Set<string>;
  /** How many show it. */
  pages: number;
  stop: (() => void) | null;
}

type Choice = (key: string, entry: Entry) => boolean;

const entries = new Map<string, Entry>();
/** Which editors stay, though no page shows them for a while. */
const kept = new Set<Choice>();

/** The editor that other pages show already, or that is still at work; otherwise a new one. */
export function openEditor<Kind extends Editor>(
  key: string,
  create: () => Kind,
  page: string,
): Kind {
  const known = entries.get(key);
  if (known && (!known.editor.isDone?.() || known.openedBy.has(page))) {
    known.openedBy.add(page);
    return known.editor as Kind;
  }
  const editor = create();
  entries.set(key, { editor, openedBy: new Set([page]), pages: 0, stop: null });
  return editor;
}

/** For a page, from its first drawing on. Returns the end of that. */
export function showEditor(key: string, editor: Editor): () => void {
  const known = entries.get(key);
  const entry =
    known?.editor === editor
      ? known
      : { editor, openedBy: new Set<string>(), pages: 0, stop: null };
  entries.set(key, entry);
  entry.pages += 1;
  entry.stop ??= editor.start?.() ?? (() => {});
  return () => {
    entry.pages -= 1;
    // Another page may take the place of this one in the same moment.
    queueMicrotask(() => endUnlessNeeded(key, entry));
  };
}

function endUnlessNeeded(key: string, entry: Entry): void {
  if (entry.pages > 0 || [...kept].some((isKept) => isKept(key, entry))) return;
  entry.stop?.();
  entry.stop = null;
  const { editor } = entry;
  if (!editor.isBusy?.()) {
    if (entries.get(key) === entry) entries.delete(key);
    return;
  }
  const unsubscribe = editor.store.subscribe(() => {
    if (editor.isBusy?.()) return;
    unsubscribe();
    endUnlessNeeded(key, entry);
  });
}

function keep(isKept: Choice): () => void {
  kept.add(isKept);
  return () => {
    kept.delete(isKept);
    for (const [key, entry] of entries) endUnlessNeeded(key, entry);
  };
}

/** Keeps the editors whose keys begin so while no page shows them. Returns the end of that. */
export const keepEditors = (prefix: string) => keep((key) => key.startsWith(prefix));

/** The same for all that are open now, and for no later ones. */
export function keepOpenEditors(): () => void {
  const open = new Set(entries.values());
  return keep((_key, entry) => open.has(entry));
}
