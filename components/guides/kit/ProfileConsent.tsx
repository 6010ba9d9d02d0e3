/*
 * Tells the guide what keeps the profile from being sent, offers a step that may clear it, and
 * names the rules that sending agrees to. What it shows comes from the props, apart from whether
 * the sheet with the rules is open. `useCommand` places it above the buttons when `profileConsent`
 * is set, and it is there that the terms get accepted: nothing is sent or accepted from here.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { Sheet } from '@/components/ui/Sheet';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { RulesText } from '@/components/safety/RulesText';
import { COLORS } from '@/lib/config/palette';
import { profileSubmissionError } from '@/lib/guides/profileRules';
import { takeTap } from '@/lib/platform/taps';
import type { ChatState } from '@/lib/safety/chatSafety';

interface ProfileConsentProps {
  /**
   * While it is null the button for the phone stays hidden, since nobody knows yet whether the
   * phone is verified.
   */
  state: ChatState | null;
  error?: string;
  loading?: boolean;
  /**
   * Offered only beside an `error`. A reason that comes from the rules alone brings no button to
   * check again.
   */
  onRefresh: () => void;
}

/** Whether the profile can be sent, and what the guide agrees to by sending it. */
export function ProfileConsent({
  state,
  error = '',
  loading = false,
  onRefresh,
}: ProfileConsentProps) {
  const router = useRouter();
  // Set only when `takeTap` lets the tap through. The sheet sits inside `OverlayPresence`, which
  // stays mounted while its child comes and goes.
  const [isReading, setReading] = useState(false);
  // A failed check goes before what the rules say about `state`, so only one reason is read out at
  // a time.
  const reason = error || profileSubmissionError(state);
  return (
    <View style={sheet.block}>
      {reason ? (
        <Text accessibilityLiveRegion="polite" style={TYPE.caption}>
          {reason}
        </Text>
      ) : null}
      {error ? (
        <Action
          title={loading ? 'Проверяем…' : 'Проверить снова'}
          disabled={loading}
          onPress={onRefresh}
        />
      ) : null}
      {state && !state.phone_verified ? (
        <Action title="Подтвердить телефон" onPress={() => router.push('/messages/verify-phone')} />
      ) : null}
      <Text style={TYPE.caption}>
        Отправляя анкету, вы соглашаетесь с{' '}
        <Text
          accessibilityRole="link"
          style={sheet.link}
          onPress={(event) => takeTap(event) && setReading(true)}
        >
          правилами общения
        </Text>
        .
      </Text>
      <OverlayPresence>
        {isReading ? (
          <Sheet
            title="Правила общения"
            closeLabel="Закрыть правила общения"
            onClose={() => setReading(false)}
          >
            <RulesText />
          </Sheet>
        ) : null}
      </OverlayPresence>
    </View>
  );
}

const sheet = StyleSheet.create({
  block: { gap: SPACE.s },
  link: { color: COLORS.accent, fontWeight: '600' },
});
