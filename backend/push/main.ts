/*
 * Starts the sender of pushes for one project and, on SIGINT or SIGTERM, lets it finish stopping
 * before the process exits with code 0.
 */
import { neededSetting } from '../settings';
import { createExpoPushes } from './expoPushes';
import { startSender } from './sender';

/** Runs beside a hosted Supabase project; `supabase/README.md` says how. */

const project = {
  url: neededSetting('SUPABASE_URL'),
  serviceKey: neededSetting('SUPABASE_SERVICE_ROLE_KEY'),
};
const sender = startSender(project, createExpoPushes(neededSetting('PUSH_ACCESS_TOKEN')));
console.log(`Pushes of ${project.url}`);

const stop = () => void sender.stop().then(() => process.exit(0));
process.on('SIGINT', stop);
process.on('SIGTERM', stop);
