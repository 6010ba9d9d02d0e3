import { useLocalSearchParams } from 'expo-router';
import type { ComponentType } from 'react';

import { AccountGate } from '@/components/ui/AccountGate';

export interface ClubScreenProps {
  /** The signed-in account. */
  owner: string;
  /** The club. */
  id: string;
}

interface ClubGateProps {
  title: string;
  screen: ComponentType<ClubScreenProps>;
}

/** Opens a screen for the club in its address; another account or club begins afresh. */
export function ClubGate({ title, screen: Screen }: ClubGateProps) {
  const { id } = useLocalSearchParams<{ id: string }>();
  return (
    <AccountGate title={title}>
      {(owner) => <Screen key={`${owner}:${id}`} owner={owner} id={id} />}
    </AccountGate>
  );
}
