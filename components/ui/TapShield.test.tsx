import { act, render, screen } from '@testing-library/react-native';

import { passTime } from '@/test/platform/clock';

import { TapShield } from './TapShield';
import { useCloseOnBack } from './useCloseOnBack';

jest.mock('@/lib/platform/backButton', () => ({ closeOnBack: () => () => {} }));

function Page({ open }: { open: boolean }) {
  useCloseOnBack(open, () => {});
  return <TapShield />;
}

it('keeps taps from the page for a moment, but only when a window has closed', () => {
  render(<Page open={false} />);
  screen.rerender(<Page open />);
  expect(screen.toJSON()).toBeNull();
  screen.rerender(<Page open={false} />);
  expect(screen.toJSON()).not.toBeNull();
  act(() => passTime(300));
  expect(screen.toJSON()).toBeNull();
});
