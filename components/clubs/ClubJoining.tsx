/*
 * Chooses what a rider who isn't in the club can do, from the pending request and the club's
 * admission rule. Each button reports one action to onAnswer, and nothing is sent from here.
 */
import { StyleSheet, Text } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { Card } from '@/components/ui/Card';
import { TYPE } from '@/components/ui/tokens';
import type { ClubSnapshot } from '@/lib/clubs/clubApi';

import { ClubButton } from './ClubButton';

interface ClubJoiningProps {
  club: ClubSnapshot;
  busy: boolean;
  onAnswer: (
    action: 'request' | 'cancel' | 'accept' | 'decline',
    input: { revision?: number },
  ) => void;
}

/** The way into a club, for those who are no members yet. */
export function ClubJoining({ club: { admission, request }, busy, onAnswer }: ClubJoiningProps) {
  // The revision of the request being answered goes along with the action; without a request the
  // input is empty.
  const button = (title: string, action: Parameters<typeof onAnswer>[0], primary = true) => (
    <ClubButton
      primary={primary}
      disabled={busy}
      onPress={() => onAnswer(action, request ? { revision: request.revision } : {})}
    >
      {title}
    </ClubButton>
  );
  // This comes before the admission rule, so an invited rider can accept even where joining is by
  // invitation only.
  if (request?.status === 'pending') {
    return request.kind === 'invite' ? (
      <Card>
        <Text style={sheet.news}>Вас пригласили в клуб</Text>
        {button('Принять приглашение', 'accept')}
        {button('Отклонить', 'decline', false)}
      </Card>
    ) : (
      <Card>
        <Text style={sheet.news}>Ваша заявка ожидает решения</Text>
        {button('Отменить заявку', 'cancel', false)}
      </Card>
    );
  }
  // A request that is no longer pending falls through to here, so the rider can apply again.
  if (admission === 'request') return button('Подать заявку', 'request');
  return (
    <Card>
      <Text style={styles.detail}>
        Для вступления нужно приглашение владельца или администратора.
      </Text>
    </Card>
  );
}

const sheet = StyleSheet.create({ news: { ...TYPE.title, textAlign: 'center' } });
