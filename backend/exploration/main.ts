import { neededSetting } from '../settings';
import { startExplorationJob } from './job';

/** Runs beside a hosted Supabase project; `supabase/README.md` says how. */

const project = {
  url: neededSetting('SUPABASE_URL'),
  serviceKey: neededSetting('SUPABASE_SERVICE_ROLE_KEY'),
};
const job = startExplorationJob(project);
console.log(`Explored land of ${project.url}`);

const stop = () => void job.stop().then(() => process.exit(0));
process.on('SIGINT', stop);
process.on('SIGTERM', stop);
