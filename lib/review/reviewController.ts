import { isRecord } from '@/lib/backend/record';
import { takeTurns } from '@/lib/platform/turns';
import { withinTime } from '@/lib/platform/timeLimit';

/*
 * Riders are asked for a review rarely, and only when they have something to say: after some rides,
 * shortly after the latest one.
 */

export const REVIEW_STATE_KEY = 'velq:app-review:v1';

const DAY_MS = 86_400_000;
const LEAST_AGE_MS = 7 * DAY_MS;
const LEAST_RIDES = 3;
const MOST_SINCE_RIDE_MS = 1_800_000;
const PAUSE_MS = 120 * DAY_MS;
const YEAR_MS = 365 * DAY_MS;
const MOST_IN_YEAR = 3;
const PREPARE_LIMIT_MS = 10_000;

interface ReviewAttempt {
  /** Epoch ms. */
  at: number;
  version: string;
}

export interface ReviewState {
  /** Epoch ms of the first start of the app. */
  firstSeenAt: number;
  /** Oldest first; also the rider's own visits to the store. */
  attempts: ReviewAttempt[];
}

export interface ReviewRide {
  finishedAt: string;
  /** All finished rides of its rider on this phone. */
  completedCount: number;
}

export interface ReviewPorts {
  now(): number;
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  version(): string | null | Promise<string | null>;
  /** Whether this copy of the app comes from where reviews are written. */
  eligibleInstallation(): Promise<boolean>;
  ride(ownerId: string, sessionId: string): Promise<ReviewRide | null>;
  /** Answers what asks the rider, or null when the store doesn't want to. */
  prepare(): Promise<(() => Promise<void>) | null>;
  openStore(): Promise<void>;
}

function isAttempt(value: unknown): value is ReviewAttempt {
  if (!isRecord(value)) return false;
  const { at, version } = value;
  return Number.isFinite(at) && Number(at) >= 0 && typeof version === 'string' && version !== '';
}

function isReviewState(value: unknown, now: number): value is ReviewState {
  if (!isRecord(value)) return false;
  const { firstSeenAt: first, attempts } = value;
  const isTime = Number.isFinite(first) && Number(first) >= 0 && Number(first) <= now;
  return isTime && Array.isArray(attempts) && attempts.every(isAttempt);
}

/** A missing or damaged record begins anew. */
export function readReviewState(text: string | null, now: number): ReviewState {
  try {
    const state: unknown = JSON.parse(text ?? 'null');
    if (isReviewState(state, now)) return state;
  } catch {
    // Damaged.
  }
  return { firstSeenAt: now, attempts: [] };
}

export function canRequestReview(
  { firstSeenAt, attempts }: ReviewState,
  { finishedAt, completedCount }: ReviewRide,
  version: string | null,
  now: number,
): boolean {
  const sinceRide = now - Date.parse(finishedAt);
  return (
    !!version &&
    now - firstSeenAt >= LEAST_AGE_MS &&
    completedCount >= LEAST_RIDES &&
    sinceRide >= 0 &&
    sinceRide <= MOST_SINCE_RIDE_MS &&
    attempts.every((attempt) => attempt.version !== version && now - attempt.at >= PAUSE_MS) &&
    attempts.filter(({ at }) => now - at < YEAR_MS).length < MOST_IN_YEAR
  );
}

/** The app has one, `appReview`. Its steps never overlap: all of them change one record. */
export function createReviewController(ports: ReviewPorts) {
  const inTurn = takeTurns();

  const read = async () => readReviewState(await ports.get(REVIEW_STATE_KEY), ports.now());
  const write = (state: ReviewState) => ports.set(REVIEW_STATE_KEY, JSON.stringify(state));

  async function touch(): Promise<ReviewState> {
    const state = await read();
    await write(state);
    return state;
  }

  function addAttempt(state: ReviewState, version: string): Promise<void> {
    const attempts = [...state.attempts, { at: ports.now(), version }];
    return write({ ...state, attempts });
  }

  async function ask(ownerId: string, sessionId: string, isCurrent: () => boolean): Promise<void> {
    if (!isCurrent()) return;
    const version = await ports.version();
    if (!version) return;
    const state = await touch();
    if (!isCurrent()) return;
    const ride = await ports.ride(ownerId, sessionId);
    if (!ride || !isCurrent() || !canRequestReview(state, ride, version, ports.now())) return;
    if (!(await ports.eligibleInstallation()) || !isCurrent()) return;
    // Before anything shows: the store doesn't say whether it did.
    await addAttempt(state, version);
    if (!isCurrent()) return;
    const launch = await withinTime(PREPARE_LIMIT_MS, ports.prepare(), () => null);
    if (launch && isCurrent()) await launch();
  }

  return {
    /** Remembers the first start of the app. Never fails. */
    async initialize(): Promise<void> {
      await inTurn(touch).catch(() => undefined);
    },

    /**
     * Asks for a review if the moment is right. `isCurrent` says whether it still is, after every
     * wait. Never fails.
     */
    async request(ownerId: string, sessionId: string, isCurrent: () => boolean): Promise<void> {
      await inTurn(() => ask(ownerId, sessionId, isCurrent)).catch(() => undefined);
    },

    /** Fails when the store's page can't be opened. Whoever has been there isn't asked soon. */
    openStore(): Promise<void> {
      return inTurn(async () => {
        await ports.openStore();
        try {
          const version = await ports.version();
          if (version) await addAttempt(await read(), version);
        } catch {
          // The rider is in the store, which is what counts.
        }
      });
    },
  };
}
