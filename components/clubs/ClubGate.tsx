/*
 * Lets a club screen render only with an account from AccountGate and a well-formed club id from
 * the route. A missing or malformed id gives the empty state with a way back to all clubs. The key
 * joins owner and id, so a change of either remounts the screen and drops its local state.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import type { ComponentType } from 'react';
import { View } from 'react-native';

import { AccountGate } from '@/components/ui/AccountGate';
import { styles } from '@/components/ui/accountStyles';
import { EmptyState } from '@/components/ui/StateMessage';
import { isUuid } from '@/lib/backend/uuid';

export interface ClubScreenProps {
  /** The signed-in account. */
  owner: string;
  /** The club. */
  id: string;
}

interface ClubGateProps {
  title: string;
  /**
   * A component and not an element, because the owner is known only inside the account gate.
   */
  screen: ComponentType<ClubScreenProps>;
}

/** Opens a screen for the club in its address; another account or club begins afresh. */
export function ClubGate({ title, screen: Screen }: ClubGateProps) {
  const { id } = useLocalSearchParams<{ id?: string }>();
  const router = useRouter();
  return (
    <AccountGate title={title}>
      {(owner) =>
        isUuid(id) ? (
          <Screen key={`${owner}:${id}`} owner={owner} id={id} />
        ) : (
          <View style={styles.screen}>
            <EmptyState
              icon="riders"
              title="Клуб закрыт или не найден."
              action={{ title: 'Все клубы', onPress: () => router.dismissTo('/clubs') }}
            />
          </View>
        )
      }
    </AccountGate>
  );
}
