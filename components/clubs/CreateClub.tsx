import { AccountGate } from '@/components/ui/AccountGate';

import { ClubEditor } from './ClubEditor';

export function CreateClub() {
  return (
    <AccountGate title="Создать клуб">
      {(owner) => <ClubEditor key={owner} owner={owner} />}
    </AccountGate>
  );
}
