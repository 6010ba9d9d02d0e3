/** A typed phone number in E.164 ("+" and 8 to 15 digits), or null when it can't be one. */
export function normalizePhone(text: string): string | null {
  const typed = text.trim();
  if (!/^\+?[0-9\s().-]+$/.test(typed)) return null;
  let digits = typed.replace(/[^0-9]/g, '');
  if (typed.startsWith('00')) digits = digits.slice(2);
  else if (!typed.startsWith('+')) {
    if (digits.length === 10) digits = `7${digits}`;
    else if (digits.length === 11 && digits.startsWith('8')) digits = `7${digits.slice(1)}`;
  }
  return /^[1-9][0-9]{7,14}$/.test(digits) ? `+${digits}` : null;
}

/** The backend keeps numbers with their country code, but may leave out the "+". */
export function normalizeAccountPhone(phone: string): string | null {
  return normalizePhone(phone.startsWith('+') ? phone : `+${phone}`);
}
