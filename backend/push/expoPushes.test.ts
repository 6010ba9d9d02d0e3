/*
 * Lets the real Expo client talk to a local HTTP server and checks how its answers become
 * outcomes. The server judges by words inside the tokens: `away` and `foreign` fail the whole
 * request, `sold` only its own ticket. `requests` notes how many pushes each request carried.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';

import type { Push, PushService } from './pushService';

/** Answers as the push service does, which refuses a whole request for one wrong token. */
let stand: Server;
let service: PushService;
const requests: number[] = [];

beforeAll(async () => {
  stand = createServer((request, response) => {
    const parts: Buffer[] = [];
    request.on('data', (part: Buffer) => parts.push(part));
    request.on('end', () => {
      const body = JSON.parse(Buffer.concat(parts).toString()) as { to: string; tag: string }[];
      requests.push(body.length);
      const answer = (status: number, content: object) =>
        response.writeHead(status).end(JSON.stringify(content));
      if (body.some(({ to }) => to.includes('away'))) {
        answer(503, { errors: [{ code: 'SERVICE_UNAVAILABLE', message: 'Later' }] });
      } else if (body.some(({ to }) => to.includes('foreign'))) {
        answer(400, { errors: [{ code: 'PUSH_TOO_MANY_EXPERIENCE_IDS', message: 'No' }] });
      } else {
        const data = body.map(({ to, tag }) =>
          to.includes('sold')
            ? { status: 'error', message: '', details: { error: 'DeviceNotRegistered' } }
            : { status: 'ok', id: `ticket ${tag}` },
        );
        answer(200, { data });
      }
    });
  });
  await new Promise<void>((resolve) => stand.listen(0, '127.0.0.1', resolve));
  // Port 0 lets the system choose, so the address is known only now. It is set before the import,
  // in case the client reads it while its module loads.
  process.env.EXPO_BASE_URL = `http://127.0.0.1:${(stand.address() as AddressInfo).port}`;
  service = (await import('./expoPushes')).createExpoPushes();
});
afterAll(() => {
  delete process.env.EXPO_BASE_URL;
  // `close` alone would wait for connections that the client keeps alive.
  stand.closeAllConnections();
  stand.close();
});

const push = (token: string): Push => ({
  notification: token,
  token: `ExponentPushToken[${token}]`,
  title: 'VELQ',
  body: '',
  data: {},
  urgency: 0,
  expires_at: new Date(Date.now() + 60_000).toISOString(),
});

test('one token that the service refuses spoils no other push', async () => {
  // All four go out together and get 400. The first half passes; `foreign` and `b` get 400 again
  // and then go singly. `browser:1` is no Expo token, so it is `gone` without being sent.
  const pushes = ['a', 'sold', 'foreign', 'b'].map(push);
  const outcomes = await service.send([...pushes, { ...push('c'), token: 'browser:1' }]);
  expect(outcomes).toEqual([
    { outcome: 'sent', ticket: 'ticket a' },
    { outcome: 'gone' },
    { outcome: 'refused' },
    { outcome: 'sent', ticket: 'ticket b' },
    { outcome: 'gone' },
  ]);
});

test('a service that is away leaves everything for later, after one request', async () => {
  requests.length = 0;
  await expect(service.send([push('away'), push('a')])).rejects.toThrow('Later');
  expect(requests).toEqual([2]);
});
