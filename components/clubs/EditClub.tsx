import { useLocalSearchParams } from 'expo-router';

import { AccountGate } from '@/components/ui/AccountGate';

import { ClubEditor } from './ClubEditor';

export function EditClub() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return (
    <AccountGate title="Редактировать клуб">
      {(owner) => <ClubEditor key={`${owner}:${id}`} owner={owner} id={id} />}
    </AccountGate>
  );
}
