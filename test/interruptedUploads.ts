/*
 * Defines a suite that uploads a ride again and again, with one disturbance placed a step later
 * each time, until the disturbance no longer happens. An undisturbed upload sets the expected
 * reward first. After every disturbance the sync is repeated, and the ride must be on the server
 * in full with that same reward, neither missing nor doubled.
 */
import { getLocalSession } from '@/lib/db/sessions';
import { readUploadMarker } from '@/lib/sync/uploadStore';

import { interceptStatements } from './platform/sqlite';
import { finishedRide } from './rides';
import { signIn } from './signIn';
import { atRequest, dropRides, prepareUploads, TRACK } from './uploads';
import type { TestRider } from './backend';

/** Tests that a ride arrives once and whole, whatever happens at any step of its way. */
export function testInterruptedUploads({ frozen }: { frozen: boolean }): void {
  const uploads = prepareUploads();
  // Set once in beforeAll and compared after every disturbed ride.
  let xpForRide: number;

  async function xpOf(rider: TestRider): Promise<number> {
    const { rows } = await uploads.backend.db.query<{ xp: number }>(
      'select xp from public.profiles where id = $1',
      [rider.id],
    );
    return rows[0]!.xp;
  }

  /** The ride is there once, whole, and nothing is left to do for it. */
  async function expectComplete(ride: string): Promise<void> {
    const arrived = await uploads.onServer(ride);
    expect(arrived).toEqual({
      owner: uploads.anna.id,
      status: 'completed',
      state: 'upload_complete',
      points: TRACK.length,
      times: TRACK.length,
    });
    expect((await getLocalSession(ride))?.synced).toBe(true);
  }

  // The undisturbed run also checks by the marker's protocol that the wanted way of uploading is
  // really taken. The reward must be above zero, or a lost or repeated one would go unnoticed.
  beforeAll(async () => {
    const { anna } = uploads;
    await uploads.takeFrozenRides(frozen);
    await signIn(anna);
    const before = await xpOf(anna);
    const ride = await finishedRide(anna.id, TRACK);
    expect(await uploads.sync()).toBe(1);
    expect((await readUploadMarker(anna.id, ride))?.protocol).toBe(frozen ? 2 : 1);
    xpForRide = (await xpOf(anna)) - before;
    expect(xpForRide).toBeGreaterThan(0);
    await expectComplete(ride);
  });

  /** Tries a trouble at each step of a ride's way, until the way has no further step. */
  async function atEveryStep(cause: (step: number) => { reached: () => boolean }): Promise<number> {
    const { anna, backend } = uploads;
    for (let step = 1; ; step += 1) {
      const xpBefore = await xpOf(anna);
      const ride = await finishedRide(anna.id, TRACK);
      // Armed only after the ride is recorded, so that the steps counted are those of the upload
      // and not of the recording.
      const trouble = cause(step);
      await uploads.sync();
      // Asked before the recovery begins, because for statements this call also ends the
      // interception; otherwise the later syncs would be counted and fail too.
      const reached = trouble.reached();
      backend.trouble.clear();
      // The trouble may have signed in somebody else, and the ride belongs to Anna.
      await signIn(anna);
      // At most three further attempts, fewer once the ride is marked as synced.
      for (let later = 0; later < 3 && !(await getLocalSession(ride))?.synced; later += 1) {
        await uploads.syncLater();
      }
      await expectComplete(ride);
      expect((await xpOf(anna)) - xpBefore).toBe(xpForRide);
      await dropRides();
      // The trouble never came, so the way ended one step earlier. With seven requests, step 8 is
      // not reached and the result is 7.
      if (!reached) return step - 1;
    }
  }

  it.each(['offline', 'lost'] as const)(
    'arrives once although any one request is %s',
    async (kind) => {
      const steps = await atEveryStep((step) =>
        atRequest(step, () => uploads.backend.trouble.add(kind, 1)),
      );
      // Guards against a loop that ends early and so proves little.
      expect(steps).toBeGreaterThan(6);
    },
    120_000,
  );

  it.each([
    ['the database is busy once', 1],
    ['the process dies', Infinity],
  ])(
    'arrives once although %s at any statement',
    async (_trouble, failures) => {
      // Every step counts its statements from zero with an interception of its own.
      const steps = await atEveryStep((step) => {
        let count = 0;
        const stop = interceptStatements((sql) => {
          // A rollback is let through uncounted, so a failed transaction can still be undone.
          if (sql === 'ROLLBACK') return;
          count += 1;
          // With step 3 and one failure, only the third statement fails. With Infinity the third
          // and all after it fail, as if nothing more ran.
          if (count >= step && count < step + failures) throw new Error('database is locked');
        });
        return {
          reached() {
            stop();
            return count >= step;
          },
        };
      });
      expect(steps).toBeGreaterThan(20);
    },
    300_000,
  );

  it('never reaches another account, whenever the rider changes', async () => {
    const { boris, backend } = uploads;
    const xpBefore = await xpOf(boris);
    // Boris signs in during the upload, at a later request each time. The ride must still end up
    // with Anna.
    await atEveryStep((step) => atRequest(step, () => signIn(boris)));
    const { rows } = await backend.db.query('select 1 from public.sessions where profile_id = $1', [
      boris.id,
    ]);
    // Boris has neither a session nor any new points.
    expect([rows, await xpOf(boris)]).toEqual([[], xpBefore]);
  }, 120_000);
}
