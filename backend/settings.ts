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

/** For services beside a hosted project: without it they don't start. */
export function neededSetting(name: string): string {
  const { env } = process;
  const value = env[name];
  if (value) return value;
  console.error(`${name} is missing. See supabase/README.md.`);
  process.exit(1);
}
