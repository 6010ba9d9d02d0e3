/*
 * Collects a name and an optional start number and stores them for the given profile. Saving runs
 * in a fixed order: check both fields, write them, reload the profile into the auth store, then
 * look at the reloaded name to see whether the rider can move on. Signing out is the other way off
 * the form, and both actions go through one runner, so a single busy flag locks the fields and
 * buttons.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { KeyboardDoneBar, KeyboardForm } from '@/components/ui/keyboard';
import { TextField } from '@/components/ui/TextField';
import { SPACE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { useAuthStore, type Profile } from '@/lib/signIn/authStore';
import { ACCOUNT_CHANGED, whileAccount } from '@/lib/account/accountGuard';
import { riderText } from '@/lib/backend/failureText';
import { PROFILE_NOT_SAVED, saveRiderIdentity } from '@/lib/social/riderApi';
import { needsRiderName, riderNameError, startNumberError } from '@/lib/account/riderIdentity';

import { form } from './formStyles';
import { StartNumberField } from './StartNumberField';

const SAVE_FAILED = 'Не удалось сохранить профиль. Проверьте подключение и повторите.';
/**
 * Used when the write went through but the store still holds a name that needsRiderName rejects,
 * so the rider would otherwise stay on the form with no explanation.
 */
const NOT_REFRESHED =
  'Имя сохранено. Не удалось обновить профиль — проверьте подключение и повторите.';
const SIGN_OUT_FAILED = 'Не удалось выйти. Проверьте подключение и повторите.';

function messageOf(error: unknown): string {
  return riderText(error, [ACCOUNT_CHANGED, PROFILE_NOT_SAVED], SAVE_FAILED);
}

/** Asks for a name in place of "Райдер". Once it is stored, the rider is led on from here. */
export function IdentityForm({ profile }: { profile: Profile }) {
  const insets = useSafeAreaInsets();
  // A name that needsRiderName rejects is not offered as a starting value: the field opens empty
  // and the rider types a new one. Any other name is kept for editing.
  const [name, setName] = useState(needsRiderName(profile.name) ? '' : (profile.name ?? ''));
  const [number, setNumber] = useState(profile.start_number ?? '');
  const [errors, setErrors] = useState<{ name?: string | null; number?: string | null }>({});
  const [message, setMessage] = useState('');
  const { busy, run } = useOneAtATime();

  const save = async () => {
    // Both fields are checked before leaving, so two mistakes show up together instead of one per
    // attempt.
    const found = { name: riderNameError(name), number: startNumberError(number) };
    setErrors(found);
    if (found.name || found.number) return;
    // Created before the write, while the account is still the one this form was opened for.
    const isSameAccount = whileAccount(profile.id);
    setMessage('');
    try {
      await saveRiderIdentity(profile.id, name, number);
      // If the account changed during the write, the profile now in the store is no longer this
      // form's concern, so there is no reload and no message.
      if (!isSameAccount()) return;
      await useAuthStore.getState().fetchProfile();
      // Read from the store again, since the profile prop in this closure is still the one from
      // before the save.
      if (needsRiderName(useAuthStore.getState().profile?.name)) setMessage(NOT_REFRESHED);
    } catch (error) {
      setMessage(messageOf(error));
    }
  };

  const signOut = async () => {
    setMessage('');
    try {
      await useAuthStore.getState().signOut(profile.id);
    } catch {
      setMessage(SIGN_OUT_FAILED);
    }
  };

  return (
    <View style={form.screen}>
      <KeyboardForm
        contentContainerStyle={[
          form.content,
          { paddingTop: insets.top + SPACE.xl, paddingBottom: insets.bottom + SPACE.xl },
        ]}
      >
        <Text style={form.mark}>VELQ</Text>
        <Text accessibilityRole="header" style={form.title}>
          Как вас зовут на трассе?
        </Text>
        <Text style={form.text}>
          Вместо общего «Райдер» укажите своё имя или ник. Так друзья узнают вас и найдут в списке.
        </Text>
        <TextField
          label="Имя или ник"
          placeholder="Как к вам обращаться"
          maxLength={100}
          editable={!busy}
          error={errors.name}
          value={name}
          onChangeText={(text) => {
            setName(text);
            // Typing clears only this field's error; the updater form keeps whatever the other
            // field currently shows.
            setErrors((found) => ({ ...found, name: null }));
          }}
        />
        <StartNumberField
          value={number}
          disabled={busy}
          error={errors.number}
          onChange={(text) => {
            setNumber(text);
            setErrors((found) => ({ ...found, number: null }));
          }}
        />
        <ErrorText urgent text={message} />
        <Button title="Сохранить и продолжить" busy={busy} onPress={() => void run(save)} />
        <View style={{ alignItems: 'center' }}>
          <Action title="Выйти из аккаунта" disabled={busy} onPress={() => void run(signOut)} />
        </View>
      </KeyboardForm>
      <KeyboardDoneBar />
    </View>
  );
}
