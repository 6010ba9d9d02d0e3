/**
 * The secret that signs the tokens of a local backend. It guards nothing but data on a developer's
 * machine. Set JWT_SECRET before others can reach the backend, and build the app with the public
 * key that the backend then prints.
 */
export const DEVELOPMENT_SECRET = 'velq-local-development-secret-not-for-the-internet';

/** Numbers that nobody can be reached at: the local backend plays the calls itself. */
export const DEVELOPMENT_CALL_NUMBERS = Array.from(
  { length: 50 },
  (_, index) => `+78005550${101 + index}`,
);

/** The app's own defaults, see `lib/config/settings.ts`. */
export const DEMO_PHONE = '+79990000000';
export const SUPPORT_EMAIL = 'support@velq.example';

/** Services beside a hosted project don't start with settings that can't work. */
export function refuseSetting(name: string, problem: string): never {
  console.error(`${name} ${problem}. See supabase/README.md.`);
  process.exit(1);
}

export function neededSetting(name: string): string {
  return process.env[name] || refuseSetting(name, 'is missing');
}

/** Entries between commas, without what people write into numbers: "+7 (800) 555-01-01, +78005550102". */
export function numbersSetting(name: string, form: RegExp): string[] {
  const entries = (process.env[name] ?? '').split(',').map((text) => text.replace(/[\s().-]/g, ''));
  const numbers = entries.filter(Boolean);
  const wrong = numbers.find((number) => !form.test(number));
  return wrong ? refuseSetting(name, `can't hold "${wrong}"`) : numbers;
}
