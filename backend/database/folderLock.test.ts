import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { lockFolder } from './folderLock';

test('nobody takes a folder from another process, and everybody from one that was killed', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'velq-lock-'));
  const script = `require(${JSON.stringify(path.join(__dirname, 'folderLock.ts'))})
    .lockFolder(${JSON.stringify(folder)}); console.log('locked'); setInterval(() => {}, 1000);`;
  const holder = spawn(process.execPath, ['--import', 'tsx', '-e', script]);
  await once(holder.stdout, 'data');
  expect(() => lockFolder(folder)).toThrow(`in use by process ${holder.pid}`);

  holder.kill('SIGKILL');
  // Until we let go of the thread, the system lists it as ended.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 500);
  lockFolder(folder)();
  rmSync(folder, { recursive: true });
});
