/** `npm start`: everything a newcomer needs to try VELQ in a browser, on one port. */
import { spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { createServer, isIP } from 'node:net';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

import { newDraft } from './tools/drafts.mjs';
import { ensureInstalled } from './tools/install.mjs';
import { Stop, root, runScript } from './tools/project.mjs';
import { run } from './tools/run.mjs';
import { ensureWebBuild, webRoot } from './tools/webBuild.mjs';

const dataDir = path.join(root, '.data');
/** Many systems set HOST to the machine's name, which isn't meant for us. */
const host = isIP(process.env.HOST ?? '') ? process.env.HOST : '127.0.0.1';

function readPort() {
  const port = Number(process.env.PORT || 8080);
  if (Number.isInteger(port) && port > 0 && port < 65536) return port;
  throw new Stop(`PORT must be a number from 1 to 65535, not "${process.env.PORT}".`);
}

/** Why nobody can be served there, as an error's code. */
function findObstacle(port, address) {
  return new Promise((resolve) => {
    const probe = createServer();
    probe.once('error', ({ code }) => resolve(code));
    probe.listen(port, address, () => probe.close(() => resolve()));
  });
}

/** Asked before the build, so that nobody waits a minute to learn it. */
async function checkPort(port, tries = 5) {
  const obstacle = await findObstacle(port, host);
  // Browsers look for localhost at ::1 first, and would show whatever answers there.
  const isInUse = [obstacle, await findObstacle(port, '::1')].includes('EADDRINUSE');
  if (isInUse && tries > 0) {
    // An earlier start may need a moment to end.
    await sleep(500);
    return checkPort(port, tries - 1);
  }
  if (isInUse) {
    throw new Stop(
      `Port ${port} is in use. Stop the other program, or set PORT to another number.`,
    );
  }
  if (obstacle) {
    throw new Stop(`Port ${port} of ${host} can't be opened (${obstacle}). Set PORT or HOST anew.`);
  }
}

/** If this fails, the server tries again and says why. */
async function prepareData() {
  if (existsSync(dataDir)) return;
  const draft = await newDraft();
  const { code } = await run(process.execPath, ['--import', 'tsx', 'backend/prepare.ts'], {
    env: { DATA_DIR: draft },
  });
  // Another start may have been quicker.
  if (code === 0) await rename(draft, dataDir).catch(() => {});
}

/** The process that started us. On Linux npm does so through a shell, which outlives it. */
function findStarter() {
  const { ppid } = process;
  const status = `/proc/${ppid}/status`;
  const shell = existsSync(status) ? readFileSync(status, 'utf8') : '';
  return /^Name:\s+sh$[^]*^PPid:\s+(\d+)$/m.exec(shell)?.[1] ?? String(ppid);
}

/** Whoever ends npm doesn't always end us with it. */
function endWithStarter() {
  const starter = findStarter();
  const look = () => findStarter() !== starter && process.kill(process.pid, 'SIGTERM');
  setInterval(look, 500).unref();
}

function serve(port) {
  // PostgreSQL runs on Node's stack, and a long search pattern needs more of it than there is.
  // Windows gives a process too little to hand on.
  const stack = process.platform === 'win32' ? [] : ['--stack-size=3900'];
  const server = spawn(process.execPath, [...stack, '--import', 'tsx', 'backend/main.ts'], {
    cwd: root,
    // Through the last one it notices when we are killed.
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    env: { ...process.env, HOST: host, PORT: String(port), DATA_DIR: dataDir, WEB_ROOT: webRoot },
  });
  // However this process is told to end, the server ends first.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => server.kill('SIGTERM'));
  }
  server.on('exit', (code) => process.exit(code ?? 0));
}

await runScript(async () => {
  endWithStarter();
  const port = readPort();
  await checkPort(port);
  await ensureInstalled();
  if (process.argv.includes('--fresh')) await rm(dataDir, { recursive: true, force: true });
  await Promise.all([ensureWebBuild(), prepareData()]);
  serve(port);
});
