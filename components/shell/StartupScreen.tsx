/*
 * Takes over from the native splash with the same logo and a moving bar. It stays transparent
 * until it is laid out and the logo has loaded, failed or run out of time, and then calls
 * `onReady`. Layout, logo and timer each set a state of their own, from which `ready` and `moves`
 * are derived. After 12 seconds a notice replaces the bar, but the screen stays until its parent
 * removes it.
 */
import { Image, type ImageSource } from 'expo-image';
import { useEffect, useEffectEvent, useState } from 'react';
import { Animated, Easing, StyleSheet, Text, View } from 'react-native';

import { MOTION, SPACE, TYPE } from '@/components/ui/tokens';
import { useReducedMotion } from '@/components/ui/useReducedMotion';
import { COLORS } from '@/lib/config/palette';

const SLOW_MS = 12_000;
const TRACK = 64;
const HIGHLIGHT = 20;

interface StartupScreenProps {
  /** Called once, when this screen can take the place of the native splash. */
  onReady: () => void;
  logoSource?: ImageSource | number;
}

/** What the rider sees while the account is being checked. */
export function StartupScreen({
  onReady,
  logoSource = require('@/assets/images/splash-icon.png') as number,
}: StartupScreenProps) {
  const [slow, setSlow] = useState(false);
  const [laidOut, setLaidOut] = useState(false);
  // Also set when loading fails, so a broken logo can't hold the native splash.
  const [logoLoaded, setLogoLoaded] = useState(false);
  // As long as the system hasn't answered, nothing moves.
  const still = useReducedMotion() !== false;
  // Kept in state with a lazy initializer, so one value lasts through all renders and the running
  // animation isn't cut off from the view.
  const [offset] = useState(() => new Animated.Value(0));

  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_MS);
    return () => clearTimeout(timer);
  }, []);

  // With layout after 50 ms and the logo after 300 ms, the screen is ready at 300 ms. If the logo
  // never reports, `slow` makes it ready at 12 seconds.
  const ready = laidOut && (logoLoaded || slow);
  // A new `onReady` from the parent doesn't run the effect again. As none of the states behind
  // `ready` is ever set back, the call comes once.
  const reportReady = useEffectEvent(() => onReady());
  useEffect(() => {
    if (ready) reportReady();
  }, [ready]);

  const moves = !slow && !still && laidOut && logoLoaded;
  useEffect(() => {
    if (!moves) return;
    // `isInteraction: false` matters because the loop has no end: work that waits for interactions
    // to finish would otherwise be held up.
    const slide = (toValue: number) =>
      Animated.timing(offset, {
        toValue,
        duration: 900,
        easing: Easing.inOut(Easing.quad),
        useNativeDriver: MOTION.nativeDriver,
        isInteraction: false,
      });
    // The highlight travels 64 − 20 = 44, so its right edge stops at the end of the track. There
    // and back takes 2 × 900 ms.
    const loop = Animated.loop(Animated.sequence([slide(TRACK - HIGHLIGHT), slide(0)]));
    loop.start();
    return () => {
      loop.stop();
      // The next run begins at the left edge, not where this one was stopped.
      offset.setValue(0);
    };
  }, [moves, offset]);

  // Zero opacity hides the screen but keeps it in the layout, so `onLayout` and the logo's events
  // still come and can make it ready.
  return (
    <View style={[sheet.screen, !ready && sheet.behind]} onLayout={() => setLaidOut(true)}>
      <View style={sheet.frame}>
        <Image
          source={logoSource}
          contentFit="contain"
          transition={0}
          accessible={false}
          aria-hidden
          importantForAccessibility="no-hide-descendants"
          onLoad={() => setLogoLoaded(true)}
          onError={() => setLogoLoaded(true)}
          style={sheet.logo}
        />
        <View style={sheet.below}>
          {slow ? (
            <View accessible accessibilityLiveRegion="polite" style={sheet.notice}>
              <Text style={sheet.title}>Не удалось завершить вход</Text>
              <Text style={sheet.text}>
                Сервис входа долго не отвечает. Проверка продолжится автоматически.
              </Text>
            </View>
          ) : (
            <View
              accessible
              accessibilityRole="progressbar"
              accessibilityLabel="Загрузка VELQ"
              accessibilityState={{ busy: true }}
              aria-busy
            >
              {still ? (
                <Text style={sheet.text}>Загрузка…</Text>
              ) : (
                <View style={sheet.track}>
                  <Animated.View
                    style={[sheet.highlight, { transform: [{ translateX: offset }] }]}
                  />
                </View>
              )}
            </View>
          )}
        </View>
      </View>
    </View>
  );
}

/**
 * `below` begins at 144, which leaves 24 under the 120 high logo.
 */
const sheet = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.background,
  },
  // The splash shows the same mark until this one is loaded.
  behind: { opacity: 0 },
  frame: { width: 120, height: 120, alignItems: 'center' },
  logo: { width: 120, height: 120 },
  // Outside the frame, so that the logo stays where the native splash showed it.
  below: { position: 'absolute', top: 144, width: 300, alignItems: 'center' },
  notice: { gap: SPACE.s },
  title: { ...TYPE.title, textAlign: 'center' },
  text: { ...TYPE.body, color: COLORS.textSecondary, textAlign: 'center' },
  track: {
    width: TRACK,
    height: 4,
    borderRadius: 2,
    overflow: 'hidden',
    backgroundColor: COLORS.surfaceLight,
  },
  highlight: { width: HIGHLIGHT, height: 4, borderRadius: 2, backgroundColor: COLORS.accent },
});
