/*
 * Checks that a page goes on asking about unsaved text after the form that held it has unmounted,
 * and stops once the form counts as sent. Both forms go through the same steps inside a small
 * `Page`, which plays the part of the screen around them. The question itself is mocked, so what
 * is compared is the flag it was last called with.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import type { ReactElement } from 'react';

import type { GuideProgram, GuideRequest } from '@/lib/guides/records';
import { useKeepWritten } from '@/lib/writing/useEditor';

import { RequestOfferForm } from '../requests/RequestOfferForm';
import { TripFields } from '../trips/TripFields';
import { useLossQuestion } from './useUnsaved';

jest.mock('expo-router', () => ({ useRoute: () => ({ key: 'trip' }) }));
/**
 * Jest lifts `jest.mock` above the imports and lets its factory use outer variables only when
 * their names start with `mock`, so the prefix has to stay.
 */
const mockAsk = jest.fn();
jest.mock('@/components/header/useUnsavedQuestion', () => ({
  useUnsavedQuestion: (isUnsaved: boolean) => void mockAsk(isUnsaved),
}));

/**
 * Stays mounted through the whole test while its child is swapped, as a screen does when its data
 * is read anew.
 */
function Page({ children }: { children?: ReactElement }) {
  useKeepWritten();
  useLossQuestion();
  return children;
}

const PROPS = { disabled: false, onSave: () => {}, onError: () => {} };
const ROUTE = { id: 'route', data: { title: 'Хребет', days: 1 } } as GuideProgram;
const REQUEST = { data: { party_size: 2, rentals: 1, total_minor: 100 } } as GuideRequest;

it.each([
  [
    'a trip',
    'Точное место встречи (участникам после подтверждения)',
    (isSent: boolean) => <TripFields {...PROPS} isSent={isSent} programs={[]} />,
  ],
  [
    'an answer',
    'Место встречи',
    (isSent: boolean) => (
      <RequestOfferForm {...PROPS} isSent={isSent} request={REQUEST} program={ROUTE} area={null} />
    ),
  ],
])('asks for %s that has closed while its page is read anew, and not once it is sent', (...row) => {
  const [, meeting, form] = row;
  const page = render(<Page>{form(false)}</Page>);
  expect(mockAsk).toHaveBeenLastCalledWith(false);
  fireEvent.changeText(screen.getByLabelText(meeting), 'У моста');
  expect(mockAsk).toHaveBeenLastCalledWith(true);
  // The form goes and `Page` stays. `useUnsaved` has no cleanup that empties the loss, which is
  // why the last answer is still true.
  page.rerender(<Page />);
  expect(mockAsk).toHaveBeenLastCalledWith(true);
  // The form comes back with `isSent` set, and for `useUnsaved` that outweighs whatever was
  // written.
  page.rerender(<Page>{form(true)}</Page>);
  expect(mockAsk).toHaveBeenLastCalledWith(false);
});
