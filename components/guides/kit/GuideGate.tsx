/*
 * Puts its content behind `AccountGate` and builds it for the account that the gate hands over.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';

import { AccountGate } from '@/components/ui/AccountGate';
import { useKeepWritten } from '@/lib/writing/useEditor';

import { useLossQuestion } from './useUnsaved';

interface GuideGateProps {
  title: string;
  /**
   * The id is also the key of the `View` around the content, so a change of account drops all
   * state below it.
   */
  children: (accountId: string) => ReactNode;
}

/** Around each guide screen: it begins anew for another account. */
export function GuideGate({ title, children }: GuideGateProps) {
  useKeepWritten();
  useLossQuestion();
  return (
    <AccountGate title={title} invitation="Войдите, чтобы найти гида и договориться о поездке.">
      {(account) => (
        <View key={account} style={{ flex: 1 }}>
          {children(account)}
        </View>
      )}
    </AccountGate>
  );
}
