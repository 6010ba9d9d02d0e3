/** The event or race that a ride is linked to. */
export interface EventTarget {
  kind: 'event' | 'race';
  id: string;
  title: string;
  date: string | null;
}

/** Turns the context of a ride into its link; a personal or quick-group ride has none. */
export function eventTarget(value: unknown): EventTarget | null {
  if (typeof value !== 'object' || value === null) return null;
  const { kind } = value as { kind?: unknown };
  return kind === 'event' || kind === 'race' ? { ...(value as EventTarget) } : null;
}

/** Reads a link that the server sent; a missing one is null, a malformed one fails. */
export function parseEventTarget(value: unknown): EventTarget | null {
  if (value === null || value === undefined) return null;
  const { kind, id, title, date } = value as Record<string, unknown>;
  const valid =
    (kind === 'event' || kind === 'race') &&
    typeof id === 'string' &&
    id !== '' &&
    typeof title === 'string' &&
    (date === null || typeof date === 'string');
  if (!valid) throw new Error('Некорректное событие');
  return { kind, id, title, date };
}
