import { after } from './clock';

/*
 * The browser's back button leaves the page, unless the page has put one more entry on top of its
 * history. While something lies over the page such an entry exists; it shows the same address.
 */

/** Routes that open together with a change have entered the history by then. */
const SETTLE_MS = 300;

const open: (() => void)[] = [];
let entryId: unknown;
let isLeaving = false;
let cancelSettling = () => {};

const isOverlayEntry = () => !!window.history.state?.overlay;

/** Adds the entry when something is open, and takes it away when nothing is. */
function settle(): void {
  cancelSettling();
  cancelSettling = after(SETTLE_MS, () => {
    if (open.length > 0 === isOverlayEntry()) return;
    if (isOverlayEntry()) {
      isLeaving = true;
      window.history.back();
    } else {
      entryId = window.history.state?.id;
      window.history.pushState({ ...window.history.state, overlay: true }, '');
    }
  });
}

/** The router doesn't know the entry: a page that opens takes its place, and a step back passes it. */
function hideEntryFromRouter(): void {
  const { history } = window;
  const [push, go] = [history.pushState.bind(history), history.go.bind(history)];
  history.pushState = (...page) =>
    isOverlayEntry() ? history.replaceState(...page) : push(...page);
  history.go = (steps = 0) => go(steps < 0 && isOverlayEntry() ? steps - 1 : steps);
}

function listen(): void {
  // A step back would stop the page from being left or loaded anew.
  window.addEventListener('beforeunload', () => cancelSettling());
  // Runs before the router's own listener, which must not take this for a change of the page.
  window.addEventListener(
    'popstate',
    (event) => {
      settle();
      const close = open.at(-1);
      const isBackToPage = !isOverlayEntry() && event.state?.id === entryId;
      if (isLeaving) {
        isLeaving = false;
        event.stopImmediatePropagation();
      } else if (close && isBackToPage) {
        event.stopImmediatePropagation();
        close();
      }
    },
    { capture: true },
  );
}

if (typeof window !== 'undefined') {
  hideEntryFromRouter();
  listen();
}

/** Calls `close` when the rider goes back while this is what lies on top. */
export function closeOnBack(close: () => void): () => void {
  const entry = () => close();
  open.push(entry);
  settle();
  return () => {
    open.splice(open.indexOf(entry), 1);
    settle();
  };
}

/** In a browser "back" means the page before, also for who has come back to a part of this one. */
export function stepBackOnBack(_back: () => void): () => void {
  return () => {};
}
