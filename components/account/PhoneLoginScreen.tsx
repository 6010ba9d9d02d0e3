/*
 * Runs the phone sign-in screen from one hook, whose result is passed down to each part. The
 * heading and the body are both chosen from that state: a spinner while restoring, a reload button
 * when the profile has yet to load, the call check while an attempt exists, and otherwise the
 * number field. The same screen serves a rider who is already signed in but must confirm a phone,
 * with other wording and a way to sign out.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { KeptRideNotice } from '@/components/recording/KeptRideNotice';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { KeyboardForm } from '@/components/ui/keyboard';
import { Logo } from '@/components/ui/Logo';
import { TextField } from '@/components/ui/TextField';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { PhoneCallCheck } from './PhoneCallCheck';
import { PublicDocumentLinks } from './PublicDocumentLinks';
import { usePhoneSignIn } from './usePhoneSignIn';

type PhoneSignIn = ReturnType<typeof usePhoneSignIn>;

const CALL_US = 'Введите номер телефона. Затем позвоните на проверочный номер со своей SIM-карты.';

/**
 * Picks the heading by the first case that fits. Loading the profile comes first, since by then
 * the number is confirmed and a request to call would mislead. After that a running attempt
 * decides the title, and signedIn decides the text: signed in without an attempt gives "Добавьте
 * номер телефона" with "Подтвердите свой номер телефона."
 */
function headOf({ loadingProfile, attempt, signedIn }: PhoneSignIn): [title: string, text: string] {
  if (loadingProfile) {
    return ['Загрузка профиля', 'Номер подтверждён. Осталось загрузить ваши данные.'];
  }
  const text = signedIn ? 'Подтвердите свой номер телефона.' : CALL_US;
  if (attempt) return ['Подтвердите номер', text];
  return [signedIn ? 'Добавьте номер телефона' : 'Вход в VELQ', text];
}

/** Signs a rider in, or confirms the phone of one who is signed in, by a call from that phone. */
export function PhoneLoginScreen() {
  const insets = useSafeAreaInsets();
  const signIn = usePhoneSignIn();
  const [title, text] = headOf(signIn);
  // True in exactly the case where SignInBody shows PhoneEntry, which draws the error itself next
  // to its button. Keep the two in step: if they disagree, the error appears twice or not at all.
  const isEntering = !signIn.restoring && !signIn.loadingProfile && !signIn.attempt;
  return (
    <KeyboardForm
      style={sheet.screen}
      contentContainerStyle={[
        sheet.content,
        { paddingTop: insets.top + SPACE.xxl, paddingBottom: insets.bottom + SPACE.l },
      ]}
    >
      <View style={sheet.head}>
        <Logo size={88} />
        <Text accessibilityRole="header" style={sheet.title}>
          {title}
        </Text>
        <Text style={sheet.text}>{text}</Text>
      </View>

      {signIn.signedIn ? null : <KeptRideNotice />}
      <SignInBody signIn={signIn} />

      {isEntering ? null : <ErrorText urgent text={signIn.error} />}
      <View style={sheet.foot}>
        {signIn.signedIn && !signIn.finishing ? (
          <Action title="Выйти из этого аккаунта" disabled={signIn.busy} onPress={signIn.signOut} />
        ) : null}
        <PublicDocumentLinks />
      </View>
    </KeyboardForm>
  );
}

/**
 * The order of the checks matters: restoring hides everything else, and a profile still to be
 * loaded goes before an attempt, so the call check does not come back once the number is
 * confirmed.
 */
function SignInBody({ signIn }: { signIn: PhoneSignIn }) {
  if (signIn.restoring) {
    return <ActivityIndicator accessibilityLabel="Загрузка…" color={COLORS.accent} />;
  }
  if (signIn.loadingProfile) {
    return (
      <Button
        title={signIn.busy ? 'Загружаем…' : 'Повторить загрузку'}
        busy={signIn.busy}
        onPress={signIn.reload}
      />
    );
  }
  return signIn.attempt ? (
    <PhoneCallCheck signIn={signIn} attempt={signIn.attempt} />
  ) : (
    <PhoneEntry signIn={signIn} />
  );
}

function PhoneEntry({ signIn }: { signIn: PhoneSignIn }) {
  // A running retry countdown blocks both ways to start: the button is disabled, and the
  // keyboard's go key loses its handler. Without the second, the key would get round the wait. The
  // field itself stays editable, so the number can be corrected meanwhile.
  const { busy, retrySeconds } = signIn;
  return (
    <View style={sheet.entry}>
      <TextField
        label="Номер телефона"
        accessibilityLabel="Номер телефона с кодом страны"
        value={signIn.phone}
        onChangeText={signIn.setPhone}
        keyboardType="phone-pad"
        inputMode="tel"
        autoComplete="tel"
        textContentType="telephoneNumber"
        placeholder="+7 900 000-00-00"
        maxLength={24}
        editable={!busy}
        returnKeyType="go"
        onSubmitEditing={retrySeconds > 0 ? undefined : signIn.start}
      />
      {/* Above the button: below it the keyboard would hide why nothing happens. */}
      <ErrorText urgent text={signIn.error} />
      {signIn.isDemo ? (
        <Text style={TYPE.caption}>
          Общий демо-аккаунт без звонка. Используйте только тестовые данные: они доступны другим
          участникам демо.
        </Text>
      ) : null}
      <Button
        title={
          busy
            ? 'Начинаем проверку…'
            : retrySeconds > 0
              ? `Повтор через ${retrySeconds} с`
              : 'Продолжить'
        }
        busy={busy}
        disabled={retrySeconds > 0}
        onPress={signIn.start}
      />
      <Text style={TYPE.caption}>
        Ваш номер не виден в профиле. Знакомые смогут найти вас по своей телефонной книге; это можно
        отключить в настройках.
      </Text>
    </View>
  );
}

/**
 * The content grows to at least the height of the screen, and the automatic top margin of foot
 * takes up the free space, so the links sit at the bottom on a tall screen and simply follow the
 * content on a short one.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: {
    flexGrow: 1,
    width: '100%',
    maxWidth: 440,
    alignSelf: 'center',
    paddingHorizontal: SPACE.l,
    gap: SPACE.xl,
  },
  head: { gap: SPACE.s },
  title: { ...TYPE.screen, marginTop: SPACE.l },
  text: { ...TYPE.body, color: COLORS.textSecondary },
  entry: { gap: SPACE.l },
  foot: { marginTop: 'auto', alignItems: 'center' },
});
