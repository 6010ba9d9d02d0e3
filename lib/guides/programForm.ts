import { parseRubles, partyNumber, rubles, totalPrice } from './pricing';
import type { GuideProgram, ProgramTerms } from './records';
import { peopleText } from './tripRules';

/** A route while its guide writes it: numbers are held as they were typed. */
export interface ProgramDraft {
  /** Under which the route is saved; a new one keeps its id while it is a draft. */
  id: string;
  form: ProgramTerms;
  price: string;
  days: string;
  max: string;
}

const MOST_DAYS = 30;

/** What a new route begins with. */
export const emptyProgram: ProgramTerms = {
  title: '',
  description: '',
  difficulty: 'beginner',
  pace: '',
  terrain: '',
  distance_km: '',
  requirements: '',
  included: '',
  excluded: '',
  cancellation: '',
  photos: [],
  rental: false,
  days: 1,
  max_party: 8,
  price_minor: 0,
  price_unit: 'person',
  price_period: 'trip',
  price_from: false,
};

export function programDraft(id: string, saved?: ProgramTerms): ProgramDraft {
  const form = { ...emptyProgram, ...saved };
  return {
    id,
    form,
    price: String(form.price_minor / 100),
    days: String(form.days),
    max: String(form.max_party),
  };
}

export function isAsSaved(draft: ProgramDraft, program: GuideProgram): boolean {
  return JSON.stringify(draft) === JSON.stringify(programDraft(program.id, program.data));
}

/** A stored draft, unless the route has changed on the server since. */
export function matchingProgramDraft(
  stored: unknown,
  revision: number | null,
): ProgramDraft | undefined {
  const draft = stored as (Partial<ProgramDraft> & { revision?: unknown }) | null;
  if (!draft?.id || !draft.form || draft.revision !== revision) return undefined;
  const { id, form, price, days, max } = draft;
  return typeof price === 'string' && typeof days === 'string' && typeof max === 'string'
    ? { id, form, price, days, max }
    : undefined;
}

/** What is sent; fails when a number can't be read. */
export function programTerms({ form, price, days, max }: ProgramDraft): ProgramTerms {
  return {
    ...form,
    title: form.title.trim(),
    description: form.description.trim(),
    included: form.included.trim(),
    excluded: form.excluded.trim(),
    cancellation: form.cancellation.trim(),
    price_minor: parseRubles(price),
    days: partyNumber(days, MOST_DAYS),
    max_party: partyNumber(max),
  };
}

/** What a small company would pay. */
export function priceExample(draft: ProgramDraft): string {
  try {
    const terms = programTerms(draft);
    const party = Math.min(2, terms.max_party);
    const total = `${terms.price_from ? 'от ' : ''}${rubles(totalPrice(terms, party))}`;
    return `Пример: ${peopleText(party)}, весь маршрут (${terms.days} дн.) — ${total}.`;
  } catch {
    return 'Укажите цену, число дней и размер компании для примера расчёта.';
  }
}
