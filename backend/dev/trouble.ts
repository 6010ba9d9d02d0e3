/**
 * What can happen to a request on its way:
 * - `unavailable`: a gateway answers 503, the backend never hears of it;
 * - `offline`: the connection fails before the backend hears of it;
 * - `lost`: the backend acts, and its answer never arrives;
 * - `hang`: nothing comes, until the client gives up.
 */
export const TROUBLES = ['unavailable', 'offline', 'lost', 'hang'] as const;
export type TroubleKind = (typeof TROUBLES)[number];

export function isTroubleKind(value: unknown): value is TroubleKind {
  return TROUBLES.some((kind) => kind === value);
}

/** The answer can't reach the client; over HTTP the socket is closed without one. */
export class ConnectionLost extends TypeError {
  constructor() {
    super('fetch failed');
  }
}

/** Makes requests fail on purpose. Development and tests only. */
export interface Trouble {
  /** Meets the next `count` requests whose address contains `match`. */
  add(kind: TroubleKind, count?: number, match?: string): void;
  /** Every answer takes this much longer from now on. */
  setDelay(milliseconds: number): void;
  clear(): void;
  meet(request: Request, answer: () => Promise<Response>): Promise<Response>;
}

export function createTrouble(): Trouble {
  let waiting: { kind: TroubleKind; count: number; match: string }[] = [];
  let delay = 0;

  function take(address: string): TroubleKind | null {
    const next = waiting.find(({ match }) => address.includes(match));
    if (!next) return null;
    next.count -= 1;
    waiting = waiting.filter(({ count }) => count > 0);
    return next.kind;
  }

  return {
    add(kind, count = 1, match = '') {
      if (count > 0) waiting.push({ kind, count, match });
    },
    setDelay(milliseconds) {
      delay = milliseconds;
    },
    clear() {
      waiting = [];
      delay = 0;
    },
    async meet(request, answer) {
      if (new URL(request.url).pathname.startsWith('/dev/')) return answer();
      if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay));
      switch (take(request.url)) {
        case 'unavailable':
          return new Response('Service Unavailable', { status: 503 });
        case 'offline':
          throw new ConnectionLost();
        case 'lost':
          await answer();
          throw new ConnectionLost();
        case 'hang':
          return new Promise(() => {});
        case null:
          return answer();
      }
    },
  };
}
