import { startBackend } from './server';
import { DEMO_PHONE, DEVELOPMENT_SECRET } from './settings';

/** A number from the environment; `off` and nothing mean what the caller says. */
function seconds(text: string | undefined, fallback: number): number | undefined {
  if (text === undefined || text === '') return fallback;
  return Number.isFinite(Number(text)) ? Number(text) : undefined;
}

async function main(): Promise<void> {
  // `npm start` was killed, and the next one needs the port and the data.
  process.on('disconnect', () => process.exit());
  if (process.connected === false) process.exit();
  const { env } = process;
  const callAfterSeconds = seconds(env.CALL_AFTER_SECONDS, 5);
  const backend = await startBackend({
    port: Number(env.PORT || 8080),
    host: env.HOST || '127.0.0.1',
    dataDir: env.DATA_DIR || undefined,
    webRoot: env.WEB_ROOT || undefined,
    secret: env.JWT_SECRET || undefined,
    demoPhone: env.EXPO_PUBLIC_DEMO_PHONE || undefined,
    supportEmail: env.EXPO_PUBLIC_SUPPORT_EMAIL || undefined,
    forecastAddress: env.FORECAST_ADDRESS || undefined,
    callAfterSeconds,
    seeded: env.SEED !== 'off',
  });

  const calls =
    callAfterSeconds === undefined
      ? 'a phone check waits for POST /dev/call'
      : `a phone check gets its call by itself after ${callAfterSeconds} s`;
  console.log(
    `VELQ runs at ${backend.url} · demo number ${env.EXPO_PUBLIC_DEMO_PHONE || DEMO_PHONE} · ${calls}`,
  );
  if (env.HOST && !/^(127\.|localhost$|::1$)/.test(env.HOST)) {
    console.warn('Everyone on this network can reach this VELQ and sign in with any number.');
  }
  if (env.JWT_SECRET && env.JWT_SECRET !== DEVELOPMENT_SECRET) {
    console.log(`EXPO_PUBLIC_SUPABASE_ANON_KEY=${backend.key}`);
  }

  let stopping = false;
  const stop = () => {
    if (stopping) return;
    stopping = true;
    backend.close().then(
      () => process.exit(0),
      (error: unknown) => {
        console.error(error);
        process.exit(1);
      },
    );
  };
  process.on('SIGINT', stop);
  process.on('SIGTERM', stop);
}

main().catch((error: NodeJS.ErrnoException) => {
  console.error(
    error.code === 'EADDRINUSE' ? `Port ${process.env.PORT || 8080} is in use.` : error.message,
  );
  process.exit(1);
});
