/*
 * Tests inviting, joining and declining against a test backend with a database, where chosen calls
 * are made to fail. The cases follow what an interrupted step leaves on the phone, such as a
 * stored draft, a pending invitation or a pending activation, and which later step clears it. The
 * riders are started once for the file, while companies end after each test, so each test builds
 * its own ride or company.
 */
import { readRideData } from '@/lib/db/rideData';
import { randomUuid } from '@/lib/platform/crypto';
import {
  act,
  anna,
  backend,
  boris,
  company,
  CUT_OFF,
  endCompanies,
  makeFriends,
  person,
  ride,
  seenBy,
  startRiders,
  vera,
  withoutActivation,
} from '@/test/company';

import {
  attachRideGroup,
  declineRideInvitation,
  joinRideInvitation,
  previewRideInvitation,
} from './bindRide';
import { groupCommand, refreshGroup } from './groupCommand';
import { parseGroup } from './groups';
import { hydrateRideBinding } from './loadBinding';
import { resetRideBinding, type RideBinding, useRideBinding } from './rideBinding';
import { inviteToRide } from './rideInvitations';

beforeAll(startRiders);
afterAll(() => backend.close());
afterEach(endCompanies);

test('an invitation whose answer was lost neither goes out twice nor stops the next one', async () => {
  const { rideId, groupId } = await company();
  // The server carries the command out and only the answer is lost. A cut-off isn't a final
  // refusal, so the draft stays stored.
  backend.trouble.add('lost', 1, 'recording_invitations');
  await expect(inviteToRide(rideId, groupId, [person(vera)])).rejects.toMatchObject(CUT_OFF);
  const oleg = await backend.createRider('Олег');
  await makeFriends(anna, oleg);
  // The group on the phone doesn't list the first invitation yet, so the draft can't count as
  // settled and a different choice is refused.
  await expect(inviteToRide(rideId, groupId, [person(oleg)])).rejects.toThrow('pending_command');
  // Brings that invitation into the group store. Now every recipient of the draft is known there,
  // and the draft may be replaced.
  await refreshGroup(groupId);
  const { invitations } = await inviteToRide(rideId, groupId, [person(oleg)]);
  expect(invitations?.map(({ name, status }) => `${name} ${status}`)).toEqual([
    'Борис accepted',
    'Вера pending',
    'Олег pending',
  ]);
});

test('a company that was never made stands in nobody’s way once the ride has another', async () => {
  const rideId = await ride(anna);
  backend.trouble.add('offline', 1, 'recording_invitations');
  await expect(inviteToRide(rideId, null, [person(boris)])).rejects.toMatchObject(CUT_OFF);
  await expect(inviteToRide(rideId, null, [person(vera)])).rejects.toThrow('pending_command');
  const group = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
  await attachRideGroup(group);
  // The stored draft would have created a group. Such a draft is settled as soon as the ride has
  // any group, so this call replaces it.
  const { invitations } = await inviteToRide(rideId, group.id, [person(vera)]);
  expect(invitations).toMatchObject([{ name: 'Вера', status: 'pending' }]);
});

test('only friends and members of a common club can be invited', async () => {
  const rideId = await ride(boris);
  await expect(inviteToRide(rideId, null, [person(vera)])).rejects.toMatchObject({
    message: 'recipient_unavailable',
  });
  // The refusal above was final and deleted its draft, so other people can be chosen at once.
  // Beside a friend, the rider who can't be invited is left out instead of failing the whole
  // command.
  await expect(inviteToRide(rideId, null, [person(vera), person(anna)])).resolves.toMatchObject({
    ownerId: boris.id,
    invitations: [{ name: 'Анна' }],
  });
});

test('an invited rider joins with the running ride, and one who declines is asked no more', async () => {
  const { groupId, rideId } = await company();
  await inviteToRide(rideId, groupId, [person(vera)]);
  await ride(vera);
  backend.trouble.add('offline', 1, 'recording_invitations');
  await expect(joinRideInvitation(groupId)).rejects.toMatchObject(CUT_OFF);
  // The invitation stays pending after the cut-off, so that joining can be repeated; the repeat
  // clears it and binds the ride.
  expect(useRideBinding.getState().pendingInvitation).toBe(groupId);
  await joinRideInvitation(groupId);
  expect(useRideBinding.getState()).toMatchObject({
    pendingInvitation: null,
    binding: { groupId },
  });
  expect((await seenBy(boris, groupId)).members.map(({ name }) => name)).toEqual([
    'Анна',
    'Борис',
    'Вера',
  ]);

  // No invitation has this id. The server's refusal is an answer, so nothing stays pending,
  // whereas the cut-off further down keeps the invitation until the rider declines it.
  const gone = randomUuid();
  await expect(joinRideInvitation(gone)).rejects.toMatchObject({
    message: 'invitation_unavailable',
  });
  expect(useRideBinding.getState().pendingInvitation).toBeNull();
  backend.trouble.add('offline', 1, 'recording_invitations');
  await expect(joinRideInvitation(gone)).rejects.toMatchObject(CUT_OFF);
  await declineRideInvitation(gone);
  expect(useRideBinding.getState().pendingInvitation).toBeNull();
});

test('a company that closed while the ride was joining it is forgotten, and the next one joined', async () => {
  // Sends the command as the other rider without inviteToRide, so no draft is stored with a ride.
  const invite = async () => {
    const commandId = randomUuid();
    const recipients = [{ id: anna.id, source: 'friend' }];
    const invitation = { action: 'create', groupId: randomUuid(), commandId, recipients };
    await act(boris, 'recording_invitations', 'create', invitation);
    return invitation.groupId;
  };
  // Deletes the group directly in the database, so the app learns of it only from a later call.
  const close = (groupId: string) =>
    backend.db.query('delete from private.recording_groups where id = $1', [groupId]);
  await ride(anna);
  const first = await invite();
  // Leaves the joining half done, so that the company can close before the ride is bound to it.
  await withoutActivation(() => joinRideInvitation(first));
  await close(first);
  // The rider opens the invitation to go on with it.
  await expect(previewRideInvitation(first)).rejects.toMatchObject({
    message: 'invitation_unavailable',
  });
  expect(useRideBinding.getState()).toMatchObject({ pendingInvitation: null, error: '' });
  const second = await invite();
  await joinRideInvitation(second);
  expect(useRideBinding.getState().binding?.groupId).toBe(second);
  await close(second);
  // This ride was already bound. The refused refresh releases it: the binding remains, but its
  // group becomes null.
  await expect(refreshGroup(second)).rejects.toMatchObject({ message: 'group_unavailable' });
  expect(useRideBinding.getState().binding?.groupId).toBeNull();

  // Or turns to another company at once, also after a restart.
  const rideId = await ride(anna);
  const third = await invite();
  await withoutActivation(() => joinRideInvitation(third));
  await close(third);
  // Clears the state in memory as a restart would, while the stored binding stays for hydration to
  // read.
  resetRideBinding();
  await hydrateRideBinding();
  // The activation must be gone from storage too, or the next start would bring it back.
  expect((await readRideData<RideBinding>(anna.id, rideId, 'binding'))?.pending).toBeUndefined();
  await withoutActivation(async () => joinRideInvitation(await invite()));
  // Neither a preview nor hydration follows this time, so the next join has to get past the
  // unfinished activation by itself.
  await backend.db.query('delete from private.recording_groups');
  const fourth = await invite();
  await joinRideInvitation(fourth);
  expect(useRideBinding.getState().binding?.groupId).toBe(fourth);
});
