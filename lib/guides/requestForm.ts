/*
 * Checks what a rider has typed for a request to a guide and turns it into the values to send.
 * Errors of all fields are gathered first; the numbers are parsed only when none is left, so a
 * caller gets either messages or an input.
 */
import { serverTime } from '@/lib/time/serverTime';

import { requestedDatesError } from './dates';
import { errorsOf, requestErrors } from './forms';
import type { Reading } from './formCheck';
import { partyNumber } from './pricing';
import type { GuideProgram, RequestData } from './records';

/** What a rider asks a guide for, while it is filled in. */
export interface RequestDraft {
  party: string;
  rentals: string;
  /** One to three days; an empty one isn't chosen yet. */
  dates: string[];
  note: string;
}

export type RequestInput = Pick<RequestData, 'party_size' | 'rentals' | 'dates' | 'note'> & {
  guide_id: string;
  program_id: string;
  /** The price that the rider saw. */
  program_revision: number;
  /**
   * The same days that `dates` holds as one text, such as "2026-06-12 или 2026-06-14".
   */
  requested_dates: string[];
};

export function readRequest(draft: RequestDraft, program: GuideProgram): Reading<RequestInput> {
  const { party, rentals, note } = draft;
  const { rental, max_party: most } = program.data;
  const dates = draft.dates.join(' или ');
  const found = requestErrors({ dates, note, party, rentals }, most, true);
  const errors = errorsOf({
    ...found,
    dates: requestedDatesError(draft.dates, new Date(serverTime())) ?? found.dates,
    rentals:
      !rental && Number(rentals) > 0 ? 'Для этого маршрута нужен свой мотоцикл.' : found.rentals,
  });
  // partyNumber throws on text it can't read, so nothing is parsed before this return. Rentals may
  // be 0 but never exceed the party.
  if (Object.keys(errors).length > 0) return { errors, input: null };
  const people = partyNumber(party, most);
  return {
    errors,
    input: {
      guide_id: program.guide_id,
      program_id: program.id,
      program_revision: program.revision,
      party_size: people,
      rentals: partyNumber(rentals, people, 0),
      requested_dates: draft.dates,
      dates,
      note: note.trim(),
    },
  };
}
