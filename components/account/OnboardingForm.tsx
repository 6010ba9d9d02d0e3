/*
 * Frames onboarding: a header with the step count, a two-part progress bar, and the fields of the
 * current step. The onboarding hook is called here, above both steps, so its state outlives the
 * step component that is swapped out. Each step reports its main button upwards, and this form
 * passes the press on to the hook and moves the scroll position.
 */
import { useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { KeyboardDoneBar, KeyboardForm, type KeyboardFormHandle } from '@/components/ui/keyboard';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { Profile } from '@/lib/signIn/authStore';
import { COLORS } from '@/lib/config/palette';

import { form } from './formStyles';
import { OnboardingBasics } from './OnboardingBasics';
import { OnboardingRiding } from './OnboardingRiding';
import { useOnboarding } from './useOnboarding';

/** Two short steps between the first sign-in and the app. */
export function OnboardingForm({ profile }: { profile: Profile }) {
  const insets = useSafeAreaInsets();
  const onboarding = useOnboarding(profile);
  // Both steps share one scrolling form that stays mounted, so the scroll offset would carry over
  // from one step to the other unless it is reset through this ref.
  const page = useRef<KeyboardFormHandle>(null);
  // Drives both the caption and the bar: on 'basics' it is 1 and one segment is lit, on the other
  // step it is 2 and both are.
  const number = onboarding.step === 'basics' ? 1 : 2;
  return (
    <View style={form.screen}>
      <KeyboardForm
        ref={page}
        contentContainerStyle={[
          form.content,
          { paddingTop: insets.top + SPACE.l, paddingBottom: insets.bottom + SPACE.xl },
        ]}
      >
        <View style={sheet.head}>
          <Text style={form.mark}>VELQ</Text>
          <Text style={TYPE.caption}>{`Шаг ${number} из 2`}</Text>
        </View>
        <View aria-hidden importantForAccessibility="no-hide-descendants" style={sheet.progress}>
          <View style={[sheet.segment, sheet.reached]} />
          <View style={[sheet.segment, number === 2 && sheet.reached]} />
        </View>
        {onboarding.step === 'basics' ? (
          <OnboardingBasics
            onboarding={onboarding}
            onNext={() => {
              // When next() refuses to move on, the page stays where it is.
              if (onboarding.next()) page.current?.scrollToTop();
            }}
          />
        ) : (
          <OnboardingRiding
            onboarding={onboarding}
            onFinish={() => void onboarding.finish(() => page.current?.scrollToTop())}
          />
        )}
      </KeyboardForm>
      <KeyboardDoneBar />
    </View>
  );
}

const sheet = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  progress: { flexDirection: 'row', gap: SPACE.s, marginTop: -SPACE.s },
  segment: { flex: 1, height: 4, borderRadius: 2, backgroundColor: COLORS.surfaceLight },
  reached: { backgroundColor: COLORS.accent },
});
