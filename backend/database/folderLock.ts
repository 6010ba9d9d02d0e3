import { spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import path from 'node:path';

/** A look at the folder takes milliseconds, so an older gate is what a crash left. */
const GATE_MS = 10_000;

/** When a process began, in the system's own words; empty when it has ended or nobody tells. */
function startOf(pid: number): string {
  if (process.platform === 'linux') {
    try {
      // The name in brackets may hold spaces; the start is the 20th value after it.
      const values = readFileSync(`/proc/${pid}/stat`, 'utf8').replace(/^.*\) /s, '');
      // One that was killed stays listed until its parent takes note, in many containers for good.
      return values.startsWith('Z') ? '' : (values.split(' ')[19] ?? '');
    } catch {
      return '';
    }
  }
  const answer = spawnSync('ps', ['-o', 'lstart=', '-p', String(pid)], { encoding: 'utf8' });
  return (answer.stdout ?? '').trim();
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

/** The process that uses the folder, or null. Numbers of processes come back; their start doesn't. */
function holderOf(file: string): number | null {
  let text: string;
  try {
    text = readFileSync(file, 'utf8');
  } catch {
    return null;
  }
  const [, number, start = ''] = /^(\d+) ?(.*)$/.exec(text) ?? [];
  const pid = Number(number);
  if (!pid || !isRunning(pid)) return null;
  const isSame = start ? start === startOf(pid) : pid !== process.pid;
  return isSame ? pid : null;
}

/** Only one process at a time may look who is there and write itself down. */
function passGate<Result>(gate: string, work: () => Result): Result {
  for (;;) {
    const age = Date.now() - (statSync(gate, { throwIfNoEntry: false })?.mtimeMs ?? Date.now());
    if (age > GATE_MS) rmSync(gate, { recursive: true, force: true });
    try {
      mkdirSync(gate);
      break;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 100);
    }
  }
  try {
    return work();
  } finally {
    rmdirSync(gate);
  }
}

/** Two processes on one database folder would destroy it. Returns the release. */
export function lockFolder(folder: string): () => void {
  mkdirSync(folder, { recursive: true });
  const file = path.join(folder, 'backend.pid');
  passGate(path.join(folder, 'backend.starting'), () => {
    const holder = holderOf(file);
    if (holder !== null) {
      throw new Error(`The data in ${folder} is in use by process ${holder}. Stop it first.`);
    }
    writeFileSync(file, `${process.pid} ${startOf(process.pid)}`);
  });
  return () => rmSync(file, { force: true });
}
