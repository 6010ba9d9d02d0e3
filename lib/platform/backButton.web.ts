import { after } from './clock';

/*
 * The browser's back button leaves the page, unless the page has put one more entry on top of its
 * history. While something lies over the page such an entry exists; it shows the same address.
 *
 * The router knows neither these entries nor those from before the page was loaded anew. Each entry
 * carries marks that tell of them, and the router writes over none.
 */

interface Marks {
  /** Something lies over the page, or did. */
  overlay?: boolean;
  /** How many entries of the app lie below. */
  depth?: number;
  /** The path of the entry below. */
  below?: string;
}

/** Routes that open together with a change have entered the history by then. */
const SETTLE_MS = 300;

const open: (() => void)[] = [];
/** The step back from the entry on top is on its way; the browser takes a moment for it. */
let isLeaving = false;
/** A page has opened in that moment. The step leads past it, so the next one leads back to it. */
let overtaken: 'leaving' | 'returning' | null = null;
/** The steps that the browser has yet to take: the router shows the page there already. */
let stepsLeft = 0;
let cancelSettling = () => {};

const marks = (): Marks => window.history.state ?? {};
const depthOf = ({ depth = 0 }: Marks) => depth;

/** The entry that the rider sees, to know it when they have left it. */
let seen = { state: {} as Marks, address: '' };
/** The lowest entry that the router has seen. */
let floor = Infinity;

function look(): void {
  stepsLeft = 0;
  seen = { state: marks(), address: window.location.href };
  floor = Math.min(floor, depthOf(seen.state));
}

/** Adds the entry when something is open, and takes it away when nothing is. */
function settle(): void {
  cancelSettling();
  cancelSettling = after(SETTLE_MS, () => {
    if (open.length > 0 === !!marks().overlay) return;
    if (marks().overlay) {
      isLeaving = true;
      window.history.back();
    } else {
      window.history.pushState({ ...marks(), overlay: true }, '');
    }
  });
}

function markEntries(): void {
  const { history, location } = window;
  const [push, replace, go] = [
    history.pushState.bind(history),
    history.replaceState.bind(history),
    history.go.bind(history),
  ];
  history.pushState = (state: Marks, title, address) => {
    const { overlay, depth, below } = marks();
    // A page that opens takes the place of the entry on top.
    if (overlay) {
      replace({ ...state, depth, below }, title, address);
      if (isLeaving) overtaken = 'leaving';
    } else
      push({ ...state, depth: depthOf(marks()) + 1, below: location.pathname }, title, address);
    look();
  };
  history.replaceState = (state: Marks, title, address) => {
    const { overlay, depth = 0, below } = marks();
    replace({ ...state, overlay, depth, below }, title, address);
    // What the router has put here lies below already, from before the page was loaded anew.
    if (depth <= floor && location.pathname === below && !overlay) {
      replace({ ...marks(), overlay: true }, title);
      settle();
    }
    look();
  };
  history.go = (steps = 0) => {
    stepsLeft = steps;
    // The step back from the entry on top comes by itself once it is on its way.
    go(steps < 0 && marks().overlay && !isLeaving ? steps - 1 : steps);
  };
  /** The page below the entry on top shows what has become of it meanwhile. */
  const stepOff = () => {
    const { depth, below } = marks();
    replace({ ...seen.state, overlay: false, depth, below }, '', seen.address);
  };

  // A step back would stop the page from being left or loaded anew.
  window.addEventListener('beforeunload', () => cancelSettling());
  // Runs before the router's own listener, which must not take this for a change of the page.
  window.addEventListener(
    'popstate',
    (event) => {
      settle();
      if (overtaken) {
        event.stopImmediatePropagation();
        if (overtaken === 'leaving') go(1);
        isLeaving = false;
        overtaken = overtaken === 'leaving' ? 'returning' : null;
        return;
      }
      if (seen.state.overlay && depthOf(marks()) === depthOf(seen.state) - 1) {
        event.stopImmediatePropagation();
        stepOff();
        const close = open.at(-1);
        if (isLeaving) isLeaving = false;
        else if (close) close();
        // Nothing lies there any more: the rider wants to leave the page itself.
        else go(-1);
      } else {
        // The browser has taken two steps at once.
        isLeaving = false;
      }
      look();
    },
    { capture: true },
  );
  look();
  settle();
}

if (typeof window !== 'undefined') markEntries();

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

/** Whether the app was open on another page before this one was loaded. */
export const hasEarlierPage = () => depthOf(marks()) + stepsLeft > (marks().overlay ? 1 : 0);

/** The browser's own step back, for where the router knows no page to go back to. */
export function leavePage(): void {
  const close = open.at(-1);
  if (close) close();
  else window.history.go(-1);
}
