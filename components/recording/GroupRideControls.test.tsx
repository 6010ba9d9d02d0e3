import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { keyValue } from '@/lib/platform/keyValue';
import type { GroupIncident, RecordingGroup } from '@/lib/recording/groups';
import { useSosFailure } from '@/lib/recording/groupSos';
import { markSharing } from '@/lib/recording/sharingMarker';
import { ANNA, BORIS, openApp, settle } from '@/test/recording';

import { GroupRideControls } from './GroupRideControls';

const GROUP: RecordingGroup = { id: 'group', ownerId: ANNA, title: '', members: [], incidents: [] };

test('a full phone is named when it can’t hide the rider', async () => {
  const app = await openApp();
  await app.session().startSession();
  markSharing({ accountId: ANNA, groupId: GROUP.id });
  const full = new Error('Error code 13: database or disk is full');
  jest.spyOn(keyValue, 'setItem').mockRejectedValue(full);
  render(<GroupRideControls group={GROUP} sharingOnly />);
  await act(async () => {
    fireEvent(screen.getByLabelText('Показывать мою геопозицию участникам'), 'valueChange', false);
    await settle();
  });
  screen.getByText(/^На телефоне закончилось место/);
});

test('who called for help in vain is asked to try again only once there is a button for it', async () => {
  const app = await openApp();
  await app.session().startSession();
  const failure = 'Отправьте ещё раз.';
  useSosFailure.setState({ groupId: GROUP.id, text: failure, calledAt: Date.now() });
  const members = [ANNA, BORIS].map((id) => ({ id, name: '', sharing: true }));
  const call: GroupIncident = { id: 'call', authorId: BORIS, responders: [] };
  const draw = (incident: GroupIncident) => (
    <GroupRideControls group={{ ...GROUP, members, incidents: [incident] }} />
  );

  render(draw(call));
  expect(screen.getByRole('alert')).toHaveTextContent(/^SOS не подтверждён.* когда завершится/);
  expect(screen.queryByLabelText('Отправить SOS')).toBeNull();

  screen.rerender(draw({ ...call, closedAt: new Date().toISOString() }));
  await act(settle);
  expect(screen.getByRole('alert')).toHaveTextContent(failure);
  screen.getByLabelText('Отправить SOS');
});
