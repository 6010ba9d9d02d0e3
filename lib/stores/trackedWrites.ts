import { getLocalSession } from '@/lib/db/sessions';

export interface RideKey {
  sessionId: string;
  ownerId: string | null;
}

type Write = () => Promise<void>;

/**
 * Writes that the recording starts without waiting for them. One that fails is kept with its ride
 * and repeated until it succeeds, at the latest before the ride finishes: writes must bear that.
 */
export class TrackedWrites {
  private readonly pending = new Set<Promise<void>>();
  private readonly failed = new Map<string, Set<Write>>();
  private isRepeating = false;

  constructor(
    private readonly listener: {
      onFailure(ride: RideKey, error: unknown): void;
      /** Nothing of the ride waits any more. */
      onStored(): void;
    },
  ) {}

  start(ride: RideKey, label: string, write: Write): void {
    const settled = write()
      .catch((error: unknown) => {
        const failed = this.failed.get(ride.sessionId) ?? new Set();
        this.failed.set(ride.sessionId, failed.add(write));
        console.warn(`[Session] Ошибка сохранения ${label}:`, error);
        this.listener.onFailure(ride, error);
      })
      .finally(() => this.pending.delete(settled));
    this.pending.add(settled);
  }

  /** Resolves when every write has succeeded or failed, those begun meanwhile included. */
  async settled(): Promise<void> {
    while (this.pending.size > 0) await Promise.all(this.pending);
  }

  /** Repeats what failed for the ride; the first write that fails again ends the attempt. */
  async retry(sessionId: string): Promise<void> {
    await this.settled();
    const failed = this.failed.get(sessionId) ?? new Set();
    // What belongs to a deleted ride can never be written, and nobody misses it.
    if (failed.size > 0 && !(await getLocalSession(sessionId))) failed.clear();
    for (const write of [...failed]) {
      await write();
      failed.delete(write);
    }
    this.listener.onStored();
  }

  /** The same in passing; what fails again waits for the next time. */
  async repeat(sessionId: string): Promise<void> {
    if (this.isRepeating) return;
    this.isRepeating = true;
    await this.retry(sessionId).catch(() => undefined);
    this.isRepeating = false;
  }
}
