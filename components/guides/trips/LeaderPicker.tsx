/*
 * Searches the guide directory by name and offers the matches as buttons that hand the chosen id
 * to the parent; nothing is sent to invite anyone here.
 */
import { useState } from 'react';

import { Button } from '@/components/ui/Button';
import { directory } from '@/lib/guides/api';
import { useRemote } from '@/lib/guides/useRemote';

import { Feedback } from '../kit/Feedback';
import { Field } from '../kit/Field';

const MOST_FOUND = 10;

interface LeaderPickerProps {
  account: string;
  disabled: boolean;
  onChoose: (guide: string) => void;
}

/** Finds another guide to lead the trip with. */
export function LeaderPicker({ account, disabled, onChoose }: LeaderPickerProps) {
  const [text, setText] = useState('');
  // Kept apart from the typed text: it changes on pressing the search button, so typing alone
  // doesn't alter the key of the remote call.
  const [query, setQuery] = useState('');
  const { data, error, loading } = useRemote(
    () => directory(query, null, '', false, null),
    ['leaders', query],
    undefined,
    false,
  );
  // The viewer is removed before the cut: of 11 matches including them, all 10 others remain.
  const found = (data ?? []).filter(({ id }) => id !== account).slice(0, MOST_FOUND);
  return (
    <>
      <Field label="Имя одобренного гида" max={100} value={text} onChange={setText} />
      <Button title="Найти" icon="search" kind="secondary" onPress={() => setQuery(text)} />
      <Feedback loading={loading} error={error} />
      {found.map(({ id, data: profile }) => (
        <Button
          key={id}
          title={`Пригласить: ${profile?.title ?? 'Гид'}`}
          kind="accent"
          disabled={disabled}
          onPress={() => onChoose(id)}
        />
      ))}
    </>
  );
}
