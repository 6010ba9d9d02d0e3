import { errorMessage } from '@/lib/backend/errorMessage';

import { textError, type FormErrors } from './forms';

const MINUTE = 60_000;
const SHORTEST_TRIP = 15 * MINUTE;
const LONGEST_TRIP = 30 * 24 * 60 * MINUTE;

/** What a form has come to: nothing to send as long as a field has to change. */
export interface Reading<Input> {
  errors: FormErrors;
  input: Input | null;
}

/** Collects what is wrong with a form, in the order in which its fields are read. */
export class FormCheck {
  readonly errors: FormErrors = {};

  /** The value of a field, or what stands for it after its reader has failed. */
  read<Value>(field: string, reader: () => Value, otherwise: Value, text?: string): Value {
    try {
      return reader();
    } catch (error) {
      this.errors[field] = text ?? errorMessage(error);
      return otherwise;
    }
  }

  text(field: string, value: string, least: number, most: number): string {
    const failure = textError(value, least, most);
    if (failure) this.errors[field] = failure;
    return value.trim();
  }

  result<Input>(input: Input): Reading<Input> {
    const { errors } = this;
    return { errors, input: Object.keys(errors).length > 0 ? null : input };
  }
}

export function isTripLength(startsAt: string, endsAt: string): boolean {
  const length = Date.parse(endsAt) - Date.parse(startsAt);
  return length >= SHORTEST_TRIP && length <= LONGEST_TRIP;
}
