import { isUuid } from '@/lib/backend/uuid';

/** What a ride was recorded for. */
export type RecordingContext = { kind: 'personal' } | SharedRecordingContext;

export interface SharedRecordingContext {
  kind: 'event' | 'race' | 'quick_group';
  id: string;
  title: string;
  date: string | null;
}

export const PERSONAL: RecordingContext = { kind: 'personal' };

/** The kind's own word, also the title of a context that has none. */
export const CONTEXT_KIND_LABELS: Record<SharedRecordingContext['kind'], string> = {
  event: 'Выезд',
  race: 'Гонка',
  quick_group: 'Группа',
};

const TITLE_LENGTH = 200;
const DATE_LENGTH = 40;

/** Reads a stored context, as JSON text or as a record. Damage reads as a personal ride. */
export function parseRecordingContext(value: unknown): RecordingContext {
  let stored = value;
  if (typeof stored === 'string') {
    try {
      stored = JSON.parse(stored);
    } catch {
      return PERSONAL;
    }
  }
  if (typeof stored !== 'object' || stored === null) return PERSONAL;
  const { kind, id, title, date } = stored as Record<string, unknown>;
  if (kind !== 'event' && kind !== 'race' && kind !== 'quick_group') return PERSONAL;
  if (!isUuid(id) || typeof title !== 'string') return PERSONAL;
  return {
    kind,
    id,
    title: title.slice(0, TITLE_LENGTH),
    date: typeof date === 'string' ? date.slice(0, DATE_LENGTH) : null,
  };
}

export function contextLabel(context: RecordingContext | null | undefined): string {
  if (!context || context.kind === 'personal') return 'Личная поездка';
  return `${CONTEXT_KIND_LABELS[context.kind]} · ${context.title}`;
}

/** The route of the event or race; a quick group has no page of its own. */
export function contextPath(context: RecordingContext | null | undefined): string | null {
  if (context?.kind === 'event') return `/event/${context.id}`;
  if (context?.kind === 'race') return `/race/${context.id}`;
  return null;
}
