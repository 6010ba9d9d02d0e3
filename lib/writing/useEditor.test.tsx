import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { TextInput } from 'react-native';

import { setSocialAuthIdentity } from '@/lib/account/identity';

import { useKeepWritten, useWrittenOver } from './useEditor';

let mockKey = '';
jest.mock('expo-router', () => ({ useRoute: () => ({ key: mockKey }) }));

interface Trip {
  title: string;
  meeting: string;
  revision: number;
}

function Form({ trip }: { trip: Trip }) {
  const current = () => ({ title: trip.title, meeting: trip.meeting });
  const [form, write] = useWrittenOver('trip', current, trip.revision);
  return (['title', 'meeting'] as const).map((name) => (
    <TextInput
      key={name}
      aria-label={name}
      value={form[name]}
      onChangeText={(text) => write({ ...form, [name]: text })}
    />
  ));
}

/** Shows nothing while the trip is being read. */
function Page({ trip }: { trip: Trip | null }) {
  useKeepWritten();
  return trip ? <Form trip={trip} /> : null;
}

const shown = () => ['title', 'meeting'].map((name) => screen.getByLabelText(name).props.value);
const first = { title: 'Перевал', meeting: '', revision: 1 };

beforeEach(() => setSocialAuthIdentity('anna'));

it('keeps what was typed while the page reads anew, over what has changed meanwhile', async () => {
  mockKey = 'trip-1';
  const page = render(<Page trip={first} />);
  fireEvent.changeText(screen.getByLabelText('meeting'), 'У заправки');
  page.rerender(<Page trip={null} />);
  await act(async () => {});
  page.rerender(<Page trip={{ title: 'Два перевала', meeting: 'У моста', revision: 2 }} />);
  expect(shown()).toEqual(['Два перевала', 'У заправки']);

  page.unmount();
  await act(async () => {});
  render(<Page trip={first} />);
  expect(shown()).toEqual(['Перевал', '']);
});
