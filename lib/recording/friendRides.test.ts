/*
 * Follows a friend ride from the choice of friends to the invitation they receive, on one test
 * backend where Anna and Boris are friends and Vera is not. signIn decides for whom the functions
 * act. The stored draft survives a lost answer and goes once the ride is completed or refused.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { signIn } from '@/test/signIn';

import {
  completeFriendRideDraft,
  createFriendRide,
  incomingRideInvitations,
  pendingFriendRide,
} from './friendRides';
import { incomingInvitations } from './rideInvitations';

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;
let vera: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  anna = await backend.createRider('Анна');
  boris = await backend.createRider('Борис');
  vera = await backend.createRider('Вера');
  // One row stands for the pair, with the smaller id in user_low; least and greatest sort them,
  // whoever got which.
  await backend.db.query(
    `insert into public.friendships (user_low, user_high, requester_id, status)
      values (least($1::uuid, $2), greatest($1::uuid, $2), $1, 'accepted')`,
    [anna.id, boris.id],
  );
});
afterAll(() => backend.close());

test('a ride whose answer was lost is asked for once, with the same friends', async () => {
  await signIn(anna);
  await expect(createFriendRide([])).rejects.toThrow('Выберите друзей.');
  backend.trouble.add('lost', 1, 'recording_friends');
  // Not awaited, so the next call meets this one still running. Boris is named twice and asked
  // once.
  const lost = createFriendRide([boris.id, boris.id]);
  await expect(createFriendRide([boris.id])).rejects.toThrow('Заезд уже создаётся.');
  await expect(lost).rejects.toMatchObject({ message: expect.stringContaining('fetch failed') });
  expect(await pendingFriendRide()).toEqual([{ id: boris.id, name: 'Борис' }]);
  await expect(createFriendRide([vera.id])).rejects.toThrow(/^Предыдущее приглашение/);

  const group = await createFriendRide([boris.id]);
  expect(group).toMatchObject({
    ownerId: anna.id,
    invitations: [{ name: 'Борис', status: 'pending' }],
  });
  await signIn(boris);
  const invitation = { id: group.id, ownerName: 'Анна', status: 'pending' };
  expect(await incomingRideInvitations()).toMatchObject([invitation]);
  expect(await incomingInvitations()).toMatchObject([invitation]);

  await signIn(anna);
  // The draft is removed if its commandId equals the id given here, so this relies on the group
  // having the id of the command that made it.
  await completeFriendRideDraft(anna.id, group.id);
  expect(await pendingFriendRide()).toBeNull();
});

test('only friends can be asked, and who was refused can choose anew', async () => {
  await signIn(anna);
  // friends_only is a refusal, so the draft is removed and Anna is free to choose others.
  await expect(createFriendRide([vera.id])).rejects.toMatchObject({ message: 'friends_only' });
  expect(await pendingFriendRide()).toBeNull();
  await signIn(vera);
  expect(await incomingInvitations()).toEqual([]);
});
