import { existsSync, readFileSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import path from 'node:path';

import { newDraft } from './drafts.mjs';
import { Stop, root } from './project.mjs';
import { run, runPackage } from './run.mjs';

const { devDependencies } = JSON.parse(readFileSync(path.join(root, 'package.json'), 'utf8'));
/** A newer package brings a newer browser. */
const unpacked = path.join(root, '.build', `browser-${devDependencies['@sparticuz/chromium']}`);

async function unpackBrowser() {
  const draft = await newDraft();
  const script = `import('@sparticuz/chromium').then((packed) => packed.default.executablePath())`;
  const { code, output } = await run(process.execPath, ['-e', script], {
    // It unpacks into the folder for temporary files, and its libraries only where it sees this runtime.
    env: { TMPDIR: draft, AWS_LAMBDA_JS_RUNTIME: 'nodejs22.x' },
  });
  if (code !== 0) throw new Error(output);
  // Journeys side by side may all unpack it; the first one counts.
  await rename(draft, unpacked).catch(() => {});
  await rm(draft, { recursive: true, force: true });
}

async function fetchBrowser() {
  const { code, output } = await runPackage('playwright-core/cli.js', [
    'install',
    'chromium-headless-shell',
  ]);
  if (code === 0) return;
  console.error(output);
  throw new Stop(
    'The browser could not be fetched. Check the network and start again; the reason is above.',
  );
}

/** A machine need not have a graphics card. */
const args = ['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader'];

/**
 * What Playwright has to be told to start a browser. The packaged one runs on Linux with an x86-64
 * processor, also where there is nothing but Node. Elsewhere Playwright fetches its own, once.
 */
export async function prepareBrowser() {
  if (process.platform !== 'linux' || process.arch !== 'x64') {
    await fetchBrowser();
    return { args };
  }
  if (!existsSync(unpacked)) await unpackBrowser();
  const executablePath = path.join(unpacked, 'chromium');
  // There are fonts in it, which join those of the machine; without any, pages stay empty.
  const env = { ...process.env, XDG_DATA_HOME: unpacked };
  // Its libraries need a newer system than the browser does, so those of the machine come first.
  const { code } = await run(executablePath, ['--version']);
  if (code !== 0) env.LD_LIBRARY_PATH = path.join(unpacked, 'al2023/lib');
  // A busy machine can be slow to start another process for graphics, and the first screenshot would fail.
  return { args: [...args, '--in-process-gpu'], executablePath, env };
}

/** Starts it once: what keeps it from that is told here, and not by each journey. */
export async function checkBrowser() {
  const { chromium } = await import('playwright-core');
  const settings = await prepareBrowser();
  try {
    await (await chromium.launch(settings)).close();
  } catch (error) {
    console.error(error.message);
    throw new Stop(
      'The browser does not start; the reason is above. On Linux this installs what it may lack: ' +
        'npx playwright-core install-deps chromium-headless-shell',
    );
  }
}
