/*
 * Shows a phone check in progress: the number to call from, a button that calls the check number,
 * and the time left. All state and actions come from the sign-in hook, and this component only
 * picks what to show for them. Expiry replaces the call controls with a single way to start again,
 * while finishing keeps them visible but locked.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import type { PhoneAttempt } from '@/lib/signIn/phoneAuth';
import { COLORS } from '@/lib/config/palette';

import type { usePhoneSignIn } from './usePhoneSignIn';

/**
 * Formats whole seconds as minutes and two-digit seconds: 125 gives 2 and 5, shown as "2:05", and
 * 59 gives "0:59". Minutes are not split into hours, so 3600 reads "60:00".
 */
function countdown(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/** The running check: whom to call from which number, and how long there is time. */
export function PhoneCallCheck({
  signIn,
  attempt,
}: {
  signIn: ReturnType<typeof usePhoneSignIn>;
  attempt: PhoneAttempt;
}) {
  // The reset button at the bottom stays in both states and changes its wording with expired. It
  // is locked while busy or finishing, so an attempt cannot be dropped in the middle of completing
  // the sign-in.
  const { expired, finishing, busy, retrySeconds } = signIn;
  return (
    <View style={sheet.check}>
      <Card>
        <Text style={sheet.phone}>{attempt.phone}</Text>
        <Text style={TYPE.body}>
          {expired
            ? 'Время проверки истекло. Начните подтверждение заново.'
            : 'Позвоните с этого номера на номер ниже, затем вернитесь в VELQ. Мы проверим звонок автоматически.'}
        </Text>
      </Card>
      {expired ? null : (
        <>
          <Button
            title={`Позвонить ${attempt.call_number.label}`}
            icon="phone"
            disabled={finishing}
            onPress={signIn.call}
          />
          <View accessibilityLiveRegion={finishing ? 'polite' : 'none'} style={sheet.waiting}>
            <ActivityIndicator color={COLORS.accent} />
            <Text style={[TYPE.strong, TABULAR]}>
              {finishing ? 'Завершаем вход…' : `Ждём звонок · ${countdown(signIn.secondsLeft)}`}
            </Text>
          </View>
          <Text style={TYPE.caption}>
            Если в телефоне две SIM-карты, выберите ту, чей номер указан выше.
          </Text>
          {signIn.checkFailed ? (
            <Button
              title={retrySeconds > 0 ? `Повтор через ${retrySeconds} с` : 'Проверить ещё раз'}
              kind="secondary"
              disabled={retrySeconds > 0 || finishing}
              onPress={signIn.checkAgain}
            />
          ) : null}
        </>
      )}
      <Button
        title={expired ? 'Начать заново' : 'Другой номер'}
        kind={expired ? 'primary' : 'secondary'}
        disabled={busy || finishing}
        onPress={signIn.reset}
      />
    </View>
  );
}

const sheet = StyleSheet.create({
  check: { gap: SPACE.l },
  phone: { ...TYPE.section, ...TABULAR },
  waiting: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.m,
  },
});
