/*
 * Signs one rider in, then sends each given call twenty times in a row and turns the times into a
 * row for the report. Calls don't overlap, so the figures show a backend without other load from
 * here.
 */
import type { Backend } from '@/backend/server';

import { rounded, type Row } from './report';

/**
 * Has to stay even, because half of it serves as an index below.
 */
const TIMES = 20;

/** How long a rider waits for the answers of the backend's functions. */
export async function timeCalls(
  backend: Backend,
  riderId: string,
  calls: readonly (readonly [what: string, name: string, args: object])[],
): Promise<Row[]> {
  const { access_token: token } = await backend.signIn(riderId);
  const headers = {
    apikey: backend.key,
    authorization: `Bearer ${token}`,
    'content-type': 'application/json',
  };
  const rows: Row[] = [];
  for (const [what, name, args] of calls) {
    const times: number[] = [];
    for (let time = 0; time < TIMES; time += 1) {
      const start = performance.now();
      const answer = await backend.fetch(`http://127.0.0.1/rest/v1/rpc/${name}`, {
        method: 'POST',
        headers,
        body: JSON.stringify(args),
      });
      const text = await answer.text();
      if (!answer.ok) throw new Error(`${what}: ${text}`);
      times.push(performance.now() - start);
    }
    times.sort((one, other) => one - other);
    // Of twenty sorted times, index 10 is the eleventh, the upper of the two in the middle.
    rows.push({
      what,
      'median ms': rounded(times[TIMES / 2]!),
      'longest ms': rounded(times.at(-1)!),
    });
  }
  return rows;
}
