import { existsSync } from 'node:fs';
import { cp, mkdir, readdir, readFile, rm, symlink } from 'node:fs/promises';
import path from 'node:path';

import { root } from './project.mjs';
import { run } from './run.mjs';

/** Without one of these a ride stops recording, or can't be seen, once the screen goes dark. */
const requiredPermissions = [
  'ACCESS_FINE_LOCATION',
  'ACCESS_BACKGROUND_LOCATION',
  'FOREGROUND_SERVICE',
  'FOREGROUND_SERVICE_LOCATION',
  'POST_NOTIFICATIONS',
  'RECEIVE_BOOT_COMPLETED',
  'WAKE_LOCK',
];

/** What a manifest tells libraries, by name. */
function metaData(manifest) {
  const tags = manifest.match(/<meta-data\s[^>]*>/g) ?? [];
  const read = (tag, names) => new RegExp(`android:(?:${names})="([^"]*)"`).exec(tag)?.[1];
  return new Map(tags.map((tag) => [read(tag, 'name'), read(tag, 'resource|value')]));
}

/** A build ends where the app and one of its own modules give an entry different values. */
async function manifestConflicts(manifest, modules) {
  const known = metaData(manifest);
  const conflicts = [];
  for (const name of await readdir(modules)) {
    const file = path.join(modules, name, 'android/src/main/AndroidManifest.xml');
    // Systems leave files of their own among the modules.
    if (!existsSync(file)) continue;
    for (const [entry, value] of metaData(await readFile(file, 'utf8'))) {
      if (!known.has(entry) || known.get(entry) === value) continue;
      conflicts.push(`The manifest of ${name} contradicts the app's own in ${entry}.`);
    }
  }
  return conflicts;
}

/**
 * Writes the native Android project beside the build output, never over a developer's own
 * `android/`, and lists what is wrong with it.
 */
export async function checkNativeProject() {
  const copy = path.join(root, '.build', 'native');
  await rm(copy, { recursive: true, force: true });
  await mkdir(copy, { recursive: true });
  for (const name of ['package.json', 'app.config.ts', 'tsconfig.json', 'assets', 'modules']) {
    await cp(path.join(root, name), path.join(copy, name), { recursive: true });
  }
  await symlink(path.join(root, 'node_modules'), path.join(copy, 'node_modules'), 'junction');

  const expo = path.join(root, 'node_modules/expo/bin');
  const prebuild = await run(
    process.execPath,
    [path.join(expo, 'cli'), 'prebuild', copy, '--platform', 'android', '--no-install'],
    { env: { CI: '1' } },
  );
  if (prebuild.code !== 0) return [prebuild.output];

  const manifest = await readFile(
    path.join(copy, 'android/app/src/main/AndroidManifest.xml'),
    'utf8',
  );
  const problems = await manifestConflicts(manifest, path.join(copy, 'modules'));
  for (const permission of requiredPermissions) {
    if (!manifest.includes(`android:name="android.permission.${permission}"`)) {
      problems.push(`The Android manifest lacks the permission ${permission}.`);
    }
  }
  const linked = await run(process.execPath, [
    path.join(expo, 'autolinking'),
    'search',
    '--platform',
    'android',
    '--project-root',
    copy,
    '--json',
  ]);
  if (!linked.output.includes('velq-device')) {
    problems.push("The app's own native modules are not linked into it.");
  }
  return problems;
}
