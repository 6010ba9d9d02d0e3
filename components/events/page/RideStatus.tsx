import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { RideStanding } from '@/lib/events/rideStanding';

interface RideStatusProps {
  standing: RideStanding;
  busy: boolean;
  onGo: () => void;
  onDecide: (accept: boolean) => void;
  onRetry: () => void;
}

const HINTS: Partial<Record<RideStanding, string>> = {
  checking: 'Проверяем участие…',
  cancelled: 'Выезд отменён. Новое участие закрыто.',
  ended: 'Выезд завершён. Здесь сохранена информация о нём.',
  closed: 'Новое участие закрыто.',
  declined: 'Вы отклонили приглашение.',
  uninvited: 'Для участия нужно приглашение организатора.',
};

/** What a rider who isn't in the company can do to get there. */
export function RideStatus({ standing, busy, onGo, onDecide, onRetry }: RideStatusProps) {
  switch (standing) {
    case 'company':
      return null;
    case 'unknown':
    case 'uncertain':
      return (
        <View style={sheet.block}>
          <ErrorText
            text={
              standing === 'unknown'
                ? 'Не удалось обновить участие и доступ к выезду.'
                : 'Не удалось проверить участие или приглашение.'
            }
          />
          <Button
            title="Повторить загрузку"
            icon="refresh"
            kind="secondary"
            disabled={busy}
            onPress={onRetry}
          />
        </View>
      );
    case 'invited':
      return (
        <Card>
          <Text accessibilityRole="header" style={TYPE.section}>
            Вас пригласили на выезд
          </Text>
          <Text style={TYPE.caption}>После принятия откроются место встречи и общий чат.</Text>
          <Button title="Принять приглашение" busy={busy} onPress={() => onDecide(true)} />
          <View style={sheet.centre}>
            <Action title="Отклонить" disabled={busy} onPress={() => onDecide(false)} />
          </View>
        </Card>
      );
    case 'welcome':
      return (
        <View style={sheet.block}>
          <Button title="Поеду" busy={busy} onPress={onGo} />
          <Text style={sheet.hint}>Ваше имя увидят те, кому доступен выезд.</Text>
        </View>
      );
    default:
      return (
        <Text accessibilityLiveRegion="polite" style={sheet.quiet}>
          {HINTS[standing]}
        </Text>
      );
  }
}

const sheet = StyleSheet.create({
  block: { gap: SPACE.s },
  centre: { alignItems: 'center' },
  hint: { ...TYPE.caption, textAlign: 'center' },
  quiet: { ...TYPE.caption },
});
