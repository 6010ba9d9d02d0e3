/*
 * Runs the backend on a real port with its data on the disk and uses it as phones and browsers do:
 * through supabase-js, plain requests and raw sockets. Then it closes the backend and starts a
 * second one on the same folder, which must still know the session and the uploaded photo.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { createClient, type Session } from '@supabase/supabase-js';

import { startTestBackend } from '@/test/backend';

import { startBackend, type Backend } from './server';

// All of the SQL runs on the disk, which takes its time beside other tests.
jest.setTimeout(120_000);
/**
 * Holds both the data and the web build.
 */
const folder = mkdtempSync(path.join(tmpdir(), 'velq-backend-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** What phones do when they lose their network, and what strangers try. */
async function breakConnections({ url, key }: Backend): Promise<void> {
  const address = `/realtime/v1/websocket?apikey=${key}`;
  // A broken address, an unknown path, a proper one that is dropped at once, and a proper one
  // followed by bytes that form no valid frame.
  const attempts: [string, Uint8Array?][] = [
    ['//'],
    ['/nowhere'],
    [address],
    [address, Buffer.from([0xff, 0xff, 0xff, 0xff])],
  ];
  for (const [target, frame] of attempts) {
    const socket = connect(Number(new URL(url).port), '127.0.0.1');
    // A reset connection emits an error, and Node throws when nobody listens for it.
    socket.on('error', () => {});
    socket.write(
      `GET ${target} HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n` +
        'Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n',
    );
    if (frame) {
      // The answer to the handshake must come first, so that the bytes reach an open WebSocket.
      // Waiting for the close then proves that the server hangs up; otherwise the test would run
      // into its time limit.
      await once(socket, 'data');
      socket.write(frame);
      await once(socket, 'close');
    } else socket.resetAndDestroy();
  }
}

test('answers on a port, keeps its data, and says that a port is taken', async () => {
  // Port 0 lets the system choose a free one, so the address has to be taken from `url`, and the
  // second start may get another.
  const options = { dataDir: path.join(folder, 'data'), webRoot: folder, port: 0 };
  const wasm = 'app-0123456789abcdef0123456789abcdef.wasm';
  writeFileSync(path.join(folder, 'index.html'), '<title>VELQ</title>');
  writeFileSync(path.join(folder, wasm), 'x'.repeat(1000));
  const first = await startBackend(options);
  const demo = await fetch(`${first.url}/api/mobile-auth/demo`, {
    method: 'POST',
    body: JSON.stringify({ phone: '+79990000000' }),
  });
  const { session } = (await demo.json()) as { session: Session };
  const client = createClient(first.url, first.key);
  const { user } = (await client.auth.setSession(session)).data;
  const photo = `${user!.id}/moto.jpg`;
  const photos = client.storage.from('rider-photos');
  await photos.upload(photo, new Blob(['jpeg'], { type: 'image/jpeg' }));
  // Otherwise the client's timer would go on refreshing the session behind the test's back.
  await client.auth.stopAutoRefresh();

  // No such file exists, so the page itself answers and must not be cached. A missing script below
  // gets 404 instead of the page.
  const page = await fetch(`${first.url}/event/42`);
  expect([await page.text(), page.headers.get('cache-control')]).toEqual([
    '<title>VELQ</title>',
    'no-cache',
  ]);
  const asset = await fetch(`${first.url}/${wasm}`);
  expect(Object.fromEntries(asset.headers)).toMatchObject({
    'content-type': 'application/wasm',
    'content-encoding': 'gzip',
    'cache-control': expect.stringContaining('immutable'),
  });
  expect((await fetch(`${first.url}/missing.js`)).status).toBe(404);
  expect(await (await fetch(`${first.url}/privacy`)).text()).toContain('Политика');

  // An honest client can still join after all the broken ones, so none of them brought the server
  // down.
  await breakConnections(first);
  const socket = new WebSocket(`${first.url}/realtime/v1/websocket?apikey=${first.key}`);
  socket.onopen = () => socket.send(JSON.stringify(['1', '1', 'realtime:x', 'phx_join', {}]));
  const joined = await new Promise((resolve) => (socket.onmessage = ({ data }) => resolve(data)));
  expect(joined).toContain('"status":"ok"');

  const taken = Number(new URL(first.url).port);
  await expect(startTestBackend({ port: taken })).rejects.toMatchObject({ code: 'EADDRINUSE' });
  // Must be finished before the second backend opens the same folder.
  await first.close();

  const second = await startBackend(options);
  const later = createClient(second.url, second.key);
  // The session was issued by the first backend, so its refresh token must have been stored with
  // the data.
  const { data } = await later.auth.refreshSession(session);
  expect(data.user?.phone).toBe('79990000000');
  const kept = await later.storage.from('rider-photos').download(photo);
  expect(await kept.data?.text()).toBe('jpeg');
  await later.auth.stopAutoRefresh();
  await second.close();
});
