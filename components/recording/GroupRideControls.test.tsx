import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { keyValue } from '@/lib/platform/keyValue';
import type { RecordingGroup } from '@/lib/recording/groups';
import { markSharing } from '@/lib/recording/sharingMarker';
import { ANNA, openApp, settle } from '@/test/recording';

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
