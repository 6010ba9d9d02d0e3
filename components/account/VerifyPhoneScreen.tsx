/*
 * Lets a signed-in rider confirm a phone by calling from it. `AccountGate` supplies the account
 * id, `usePhoneConfirmation` holds the state and the actions, and the views here draw them.
 * Without an attempt the number entry is shown; once there is one, the running check with the
 * number to dial takes its place, until it is confirmed or cancelled. The error text stands above
 * both views, so it stays visible across the switch.
 */
import { StyleSheet, Text } from 'react-native';

import { safeBack } from '@/components/header/safeBack';
import { useLeadOn } from '@/components/header/useLeadOn';
import { AccountGate } from '@/components/ui/AccountGate';
import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { KeyboardForm } from '@/components/ui/keyboard';
import { TextField } from '@/components/ui/TextField';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import type { PhoneAttempt } from '@/lib/signIn/phoneAuth';

import { usePhoneConfirmation } from './usePhoneConfirmation';

/**
 * Taken from the hook's own return type, so a field that is renamed or dropped there fails to
 * compile in the views below.
 */
type Confirmation = ReturnType<typeof usePhoneConfirmation>;

/**
 * The key remounts the form when the account id changes, so a number typed or an attempt held for
 * one account isn't carried over to the next.
 */
export function VerifyPhoneScreen() {
  return (
    <AccountGate title="Подтверждение телефона">
      {(accountId) => <PhoneConfirmation key={accountId} accountId={accountId} />}
    </AccountGate>
  );
}

function PhoneConfirmation({ accountId }: { accountId: string }) {
  const leadOn = useLeadOn();
  // The callback runs at the very end of a confirmation, after the phone has been bound and the
  // stored check cleared.
  const confirmation = usePhoneConfirmation(accountId, () => leadOn(safeBack));
  const { attempt, error } = confirmation;
  const pageEnd = usePageEnd();
  return (
    <KeyboardForm
      style={styles.screen}
      contentContainerStyle={[styles.content, sheet.content, pageEnd]}
    >
      <Text style={styles.text}>
        Подтвердите номер звонком. Телефон будет привязан к текущему аккаунту; переписка и история
        заездов сохранятся.
      </Text>
      <Text style={styles.detail}>
        Номер не публикуется в профиле и сообщениях. Подтверждение работает через общий сервис VELQ.
      </Text>
      <ErrorText urgent text={error} />
      {attempt ? (
        <RunningCheck confirmation={confirmation} attempt={attempt} />
      ) : (
        <PhoneEntry confirmation={confirmation} />
      )}
    </KeyboardForm>
  );
}

/**
 * The button waits until the hook has looked for a stored check, until the retry countdown is at
 * 0, and until the field holds more than blanks. The format isn't tested here: the text goes to
 * `startPhoneAuth` as typed.
 */
function PhoneEntry({ confirmation }: { confirmation: Confirmation }) {
  const { phone, setPhone, loaded, starting, retrySeconds, start } = confirmation;
  return (
    <>
      <TextField
        label="Номер телефона"
        value={phone}
        onChangeText={setPhone}
        keyboardType="phone-pad"
        inputMode="tel"
        autoComplete="tel"
        textContentType="telephoneNumber"
        placeholder="+7 999 123-45-67"
      />
      <Button
        title={starting ? 'Начинаем проверку…' : 'Подтвердить телефон'}
        busy={starting}
        disabled={!loaded || retrySeconds > 0 || !phone.trim()}
        onPress={() => void start()}
      />
      {retrySeconds > 0 ? (
        <Text style={[styles.detail, TABULAR]}>{`Повтор через ${retrySeconds} сек.`}</Text>
      ) : null}
    </>
  );
}

/**
 * The attempt comes as its own prop because the parent has already ruled out null; inside
 * `confirmation` it is still nullable. At 0 seconds calling is disabled but cancelling is not: an
 * expired attempt stays on the screen, and cancelling is the way back to the number entry.
 */
function RunningCheck({
  confirmation,
  attempt,
}: {
  confirmation: Confirmation;
  attempt: PhoneAttempt;
}) {
  const { secondsLeft, call, cancel } = confirmation;
  return (
    <>
      <Card>
        <Text style={TYPE.title}>
          {`Позвоните с номера ${attempt.phone} на ${attempt.call_number.label}.`}
        </Text>
        <Text style={[styles.detail, TABULAR]}>
          {`Проверка активна ещё ${secondsLeft} сек. После возврата в приложение проверим результат.`}
        </Text>
      </Card>
      <Button
        title="Позвонить для подтверждения"
        icon="phone"
        disabled={secondsLeft === 0}
        onPress={() => void call()}
      />
      <Button title="Отменить и изменить номер" kind="secondary" onPress={() => void cancel()} />
    </>
  );
}

const sheet = StyleSheet.create({ content: { gap: SPACE.l } });
