import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';

const OPTIONS = '--platform android --dev false --entry-file lib/config/settings.ts'.split(' ');

/** The part of the app that holds its settings, built as for a phone. */
async function build(address: string): Promise<string> {
  const folder = await mkdtemp(path.join(tmpdir(), 'velq-'));
  const bundle = path.join(folder, 'settings.js');
  await promisify(execFile)(
    process.execPath,
    ['node_modules/expo/bin/cli', 'export:embed', ...OPTIONS, '--bundle-output', bundle],
    { env: { ...process.env, NODE_ENV: 'production', EXPO_PUBLIC_SUPABASE_URL: address } },
  );
  const code = await readFile(bundle, 'utf8');
  await rm(folder, { recursive: true });
  return code;
}

it('gives a build its own settings, not those of the one before', async () => {
  expect(await build('https://riders.example')).toContain('https://riders.example');
  const next = await build('https://trials.example');
  expect(next).toContain('https://trials.example');
  expect(next).not.toContain('https://riders.example');
});
