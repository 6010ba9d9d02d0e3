/*
 * Starts the backend as a separate process and loads it over HTTP, printing throughput and waiting
 * times. The riders come first, made one by one through the admin address, each with a token
 * signed here. They then send their rounds side by side, and afterwards two of them stay: one
 * repeats a heavy request while the other keeps asking for a small answer. The child process is
 * stopped at the end, whether or not a step failed.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import path from 'node:path';

import { createTokens, publicKey, serviceKey } from '@/backend/auth/tokens';
import { DEVELOPMENT_SECRET } from '@/backend/settings';

import { report, rounded } from './report';

/* How the local backend holds out: many riders at once, and one rider with a large request. */

const CLIENTS = 200;
const ROUNDS = 10;
/**
 * Has to be free: the child learns it through its environment, and requests go to the same number.
 */
const PORT = 8497;
const URL = `http://127.0.0.1:${PORT}`;

/**
 * Tokens are signed in this process but checked in the child, so both have to work with the same
 * secret.
 */
const tokens = createTokens(DEVELOPMENT_SECRET);

type Send = (method: string, address: string, body?: unknown) => Promise<number>;

/** Requests of one rider; each answers how many milliseconds it took. */
async function createRider(number: number): Promise<{ id: string; send: Send }> {
  const service = await serviceKey(tokens);
  // Adding the number to 1,000,000 keeps seven digits and makes the phones differ: rider 0 gets
  // +79001000000, rider 199 gets +79001000199.
  const created = await fetch(`${URL}/auth/v1/admin/users`, {
    method: 'POST',
    headers: { apikey: service, authorization: `Bearer ${service}` },
    body: JSON.stringify({ phone: `+7900${1_000_000 + number}`, phone_confirm: true }),
  });
  const { id } = (await created.json()) as { id: string };
  const exp = Math.floor(Date.now() / 1000) + 3600;
  const token = await tokens.sign({ sub: id, role: 'authenticated', exp });
  const headers = { apikey: await publicKey(tokens), authorization: `Bearer ${token}` };
  return {
    id,
    async send(method, address, body) {
      const isFile = body instanceof Uint8Array;
      const start = performance.now();
      const answer = await fetch(`${URL}${address}`, {
        method,
        headers: { ...headers, 'content-type': isFile ? 'image/jpeg' : 'application/json' },
        body: isFile ? new Uint8Array(body) : JSON.stringify(body),
      });
      // The body is read before the clock stops, so a time covers the whole answer and not just
      // its headers.
      const text = await answer.text();
      if (!answer.ok) throw new Error(`${address}: ${text}`);
      return performance.now() - start;
    },
  };
}

async function measureCrowd(riders: Awaited<ReturnType<typeof createRider>>[]) {
  const times: number[] = [];
  const start = performance.now();
  await Promise.all(
    riders.map(async ({ id, send }) => {
      // A rider awaits one answer before the next request, so at most 200 are under way. In all
      // 200 × 10 × 2 = 4000 times are gathered.
      for (let round = 0; round < ROUNDS; round += 1) {
        times.push(await send('POST', '/rest/v1/rpc/rider_profile_v2', { p_id: id }));
        times.push(
          await send('PATCH', `/rest/v1/profiles?id=eq.${id}`, { city: `Город ${round}` }),
        );
      }
    }),
  );
  const seconds = (performance.now() - start) / 1000;
  return { perSecond: Math.round(times.length / seconds), longestMs: Math.max(...times) };
}

/** The longest that another rider waits for a small answer meanwhile. */
async function measureBlock(send: Send, work: () => Promise<unknown>): Promise<number> {
  let running = true;
  let longest = 0;
  // Runs beside the work below, one small request after another, until the flag falls.
  const others = (async () => {
    while (running) longest = Math.max(longest, await send('GET', '/rest/v1/profiles?limit=1'));
  })();
  for (let time = 0; time < 5; time += 1) await work();
  running = false;
  // The request under way when the flag fell still counts, as it may be the one that waited
  // longest.
  await others;
  return longest;
}

async function main(): Promise<void> {
  const server = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], {
    cwd: path.join(__dirname, '../..'),
    env: { ...process.env, PORT: String(PORT), DATA_DIR: '', WEB_ROOT: '' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  try {
    // The first output of the child is taken as the sign that it listens; requests before that
    // could be refused.
    await once(server.stdout, 'data');
    const riders = [];
    while (riders.length < CLIENTS) riders.push(await createRider(riders.length));
    const crowd = await measureCrowd(riders);
    const [one, other] = riders as [(typeof riders)[0], (typeof riders)[0]];
    const photo = new Uint8Array(5 * 1024 * 1024);
    let photos = 0;
    const photoMs = await measureBlock(other.send, () =>
      one.send('POST', `/storage/v1/object/rider-photos/${one.id}/${(photos += 1)}.jpg`, photo),
    );
    // Seven characters 280 times make 1960.
    const bio = 'я и ты '.repeat(280);
    const bioMs = await measureBlock(other.send, () =>
      one.send('PATCH', `/rest/v1/profiles?id=eq.${one.id}`, { bio }),
    );
    report('The local backend', [
      { what: `${CLIENTS} riders at once, requests a second`, figure: crowd.perSecond },
      {
        what: `${CLIENTS} riders at once, longest answer, s`,
        figure: rounded(crowd.longestMs / 1000),
      },
      { what: 'A photo of 5 MB holds others up, ms', figure: Math.round(photoMs) },
      { what: 'The longest text about oneself holds others up, ms', figure: Math.round(bioMs) },
    ]);
  } finally {
    server.kill();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});
