import { isRecord } from '@/lib/backend/record';

import { validateSnapshot, type IconKey, type MapIconSnapshot } from './iconCatalog';

/** The picture of each marker kind. */
export type IconFiles = Record<IconKey, { uri: string }>;

export interface IconUpdaterParts {
  /** The stored sets, or whatever else was found in their place. */
  load(): Promise<unknown>;
  save(sets: MapIconSnapshot[]): Promise<void>;
  /** Asks the backend for a set newer than the known revision. */
  fetch(knownRevision: number): Promise<unknown>;
  prepare(set: MapIconSnapshot): Promise<IconFiles>;
  apply(set: MapIconSnapshot, files: IconFiles): void;
  /** Hears how each refresh ended. */
  error(text: string | null): void;
  now(): number;
}

const SPACING_MS = 300_000;
const FAILED = 'Не удалось обновить иконки. Используется сохранённый набор.';

function isUnchanged(answer: unknown): answer is { unchanged: true; revision?: unknown } {
  return isRecord(answer) && answer.unchanged === true;
}

/** One refresh at a time, and none within five minutes of the last; a refresh never fails. */
export function createIconUpdater(parts: IconUpdaterParts): (force?: boolean) => Promise<void> {
  let running: Promise<void> | null = null;
  let endedAt = -Infinity;
  let restored = false;
  let current: MapIconSnapshot | null = null;

  async function adopt(set: MapIconSnapshot, keep?: () => Promise<void>): Promise<void> {
    const files = await parts.prepare(set);
    await keep?.();
    current = set;
    parts.apply(set, files);
  }

  async function restore(): Promise<void> {
    const stored = await parts.load().catch(() => []);
    if (!Array.isArray(stored) || stored.length > 2) return;
    for (const entry of stored as unknown[]) {
      try {
        await adopt(validateSnapshot(entry));
        return;
      } catch {
        // The one before it may still be whole.
      }
    }
  }

  async function update(): Promise<void> {
    const known = current;
    const answer = await parts.fetch(known?.revision ?? 0);
    if (answer === null) return;
    if (isUnchanged(answer)) {
      if (!known || answer.revision !== known.revision)
        throw new Error('Некорректная ревизия иконок');
      return;
    }
    const set = validateSnapshot(answer);
    if (known && set.revision <= known.revision) throw new Error('Устаревший снимок иконок');
    await adopt(set, () => parts.save(known ? [set, known] : [set]));
  }

  async function run(): Promise<void> {
    if (!restored) await restore();
    restored = true;
    try {
      await update();
      parts.error(null);
    } catch {
      parts.error(FAILED);
    } finally {
      endedAt = parts.now();
    }
  }

  return (force = false) => {
    if (running) return running;
    const ageMs = parts.now() - endedAt;
    // Somebody may have set the phone's clock back.
    if (!force && ageMs >= 0 && ageMs < SPACING_MS) return Promise.resolve();
    running = run().finally(() => {
      running = null;
    });
    return running;
  };
}
