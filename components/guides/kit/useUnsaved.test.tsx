import { fireEvent, render, screen } from '@testing-library/react-native';
import { TextInput } from 'react-native';

import { useKeepWritten, useWritten } from '@/lib/writing/useEditor';

import type { CommandControl } from './useCommand';
import { useLossQuestion, useUnsaved } from './useUnsaved';

jest.mock('expo-router', () => ({ useRoute: () => ({ key: 'trip' }) }));
const mockAsk = jest.fn();
jest.mock('@/components/header/useUnsavedQuestion', () => ({
  useUnsavedQuestion: (isUnsaved: boolean) => void mockAsk(isUnsaved),
}));

function Form({ isSending }: { isSending: boolean }) {
  const [note, write, isWritten] = useWritten('note', () => '');
  useUnsaved(isWritten, { isSent: isSending } as CommandControl, 'Заявка будет потеряна.');
  return <TextInput aria-label="note" value={note} onChangeText={write} />;
}

function Page({ isRead = true, isSending = false }) {
  useKeepWritten();
  useLossQuestion();
  return isRead ? <Form isSending={isSending} /> : null;
}

it('asks for a form that has closed while its page is read anew, and not for what is sent', () => {
  const page = render(<Page />);
  expect(mockAsk).toHaveBeenLastCalledWith(false);
  fireEvent.changeText(screen.getByLabelText('note'), 'Едем втроём');
  expect(mockAsk).toHaveBeenLastCalledWith(true);
  page.rerender(<Page isRead={false} />);
  expect(mockAsk).toHaveBeenLastCalledWith(true);
  page.rerender(<Page isSending />);
  expect(mockAsk).toHaveBeenLastCalledWith(false);
});
