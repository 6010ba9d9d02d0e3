import { failureText, WHILE_SUSPENDED, type FailureTexts } from '@/lib/backend/failureText';
import { publicTextFieldError } from '@/lib/publicText/publicTextPolicy';

/** New accounts carry this name until the rider chooses one. */
const PLACEHOLDER = 'райдер';
const MAX_NAME_LENGTH = 100;

const CHOOSE_NAME = 'Выберите своё имя или ник вместо «Райдер».';
const INVALID_NUMBER = 'Введите от 1 до 4 цифр или оставьте поле пустым.';

const REFUSALS: FailureTexts = [
  [['rider_name_required'], CHOOSE_NAME],
  [['profiles_start_number_check'], INVALID_NUMBER],
  WHILE_SUSPENDED,
];

function isPlaceholder(name: string): boolean {
  return name.trim().toLowerCase() === PLACEHOLDER;
}

export function needsRiderName(name: string | null | undefined): boolean {
  return !name?.trim() || isPlaceholder(name);
}

/** What is wrong with a name, or null. */
export function riderNameError(name: string): string | null {
  const length = name.trim().length;
  if (length === 0) return 'Введите имя или ник, который увидят другие райдеры.';
  if (isPlaceholder(name)) return CHOOSE_NAME;
  if (length > MAX_NAME_LENGTH) return 'Имя должно быть не длиннее 100 символов.';
  return publicTextFieldError(name);
}

/** What is wrong with a start number, or null; no number at all is fine. */
export function startNumberError(value: string | null | undefined): string | null {
  const number = value?.trim();
  return !number || /^[0-9]{1,4}$/.test(number) ? null : INVALID_NUMBER;
}

/** The number as it is stored: leading zeros stay, an empty one becomes null. */
export function normalizeStartNumber(value: string | null | undefined): string | null {
  const error = startNumberError(value);
  if (error) throw new Error(error);
  return value?.trim() || null;
}

/** The backend's refusal of a rider's own page in words, or null. */
export function riderIdentityServerError(error: unknown): string | null {
  return failureText(error, REFUSALS, null);
}
