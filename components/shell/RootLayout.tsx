/*
 * Prepares the app as the module loads, then holds the frame around all screens. The native splash
 * is kept up and the map configured before anything is drawn; the effects of `RootLayout` then
 * start the work that lasts as long as the app's window. While the auth store is starting,
 * `StartupScreen` is shown, and after that the main view with the stack and the recording parts.
 * Either of them hides the native splash once it can be seen.
 */
import * as SplashScreen from 'expo-splash-screen';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { DiagnosticsRuntime } from '@/components/account/DiagnosticsRuntime';
import { AppUpdateNotice } from '@/components/appCare/AppUpdateNotice';
import { RecordingRecoverySheet } from '@/components/recording/RecordingRecoverySheet';
import { RecordingRuntime } from '@/components/recording/RecordingRuntime';
import { RecordingWidget } from '@/components/recording/RecordingWidget';
import { AlertHost } from '@/components/ui/AlertHost';
import { DatabaseNotice } from '@/components/ui/DatabaseNotice';
import { KeyboardRoot } from '@/components/ui/keyboard';
import { useAuthStore } from '@/lib/signIn/authStore';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { appReview } from '@/lib/review/appReview';
import { startCatalogRefresh } from '@/lib/catalogs/catalogRefresh';
import { COLORS } from '@/lib/config/palette';
import { configureMapbox } from '@/lib/map/configureMapbox';
import { retireMxGeofencing } from '@/lib/map/deviceLocation';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { useOpenAddress } from '@/lib/platform/navigation';
import { startOnDemand } from '@/lib/platform/onDemand';
import { giveUpLostPickers } from '@/lib/platform/picker';
import { watchNative } from '@/lib/platform/watch';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { followAccount } from './followAccount';
import { loadScreensAhead } from './loadScreens';
import { OrientationRuntime } from './OrientationRuntime';
import { RootStack } from './RootStack';
import { StartupScreen } from './StartupScreen';
import { useAccountRuntimes } from './useAccountRuntimes';
import { useProtectedRoute } from './useProtectedRoute';

export { ErrorBoundary } from './ScreenErrorBoundary';

// Called at module level because in an effect it could come too late, with the splash already
// gone. If it fails, the app starts all the same.
void SplashScreen.preventAutoHideAsync().catch(() => {});
configureMapbox();
retireMxGeofencing();

export function hideNativeSplash(): void {
  SplashScreen.hideAsync().catch((error: unknown) =>
    console.warn('[Splash] Не удалось скрыть native splash:', error),
  );
}

/**
 * The import sits inside the function, so the exploration code isn't loaded before `startOnDemand`
 * asks for it.
 */
const startExploration = () =>
  startOnDemand(async () =>
    (await import('@/lib/exploration/exploration')).startExplorationRuntime(),
  );

/** Most phones have no watch. */
function startWatch(): (() => void) | undefined {
  if (!watchNative) return undefined;
  return startOnDemand(async () => (await import('@/lib/watch/watchRuntime')).startWatchRuntime());
}

/** A ride must never go on under another account than the one that is in front. */
function reconcileRideOnReturn(): () => void {
  return subscribeAppActivity((activity) => {
    // Only `undefined` stops here. `null` goes on to `reconcileAccount`, so a ride is also checked
    // when there is no account.
    const identity = getSocialAuthIdentity();
    if (activity !== 'active' || identity === undefined) return;
    useSessionStore
      .getState()
      .reconcileAccount(identity)
      .catch((error: unknown) =>
        console.warn('[GPS] Не удалось проверить владельца записи:', error),
      );
  });
}

/** The top of all screens; mounted once for each window that the phone gives the app. */
export function RootLayout() {
  // If `loading` turns on again later, the startup screen replaces the main view, and the stack is
  // unmounted with it.
  const starting = useAuthStore((state) => !state.initialized || state.loading);
  const [mainViewLaidOut, setMainViewLaidOut] = useState(false);

  // Effects run in this order at start, and the account's own work must come after its identity.
  useEffect(() => {
    void appReview.initialize();
    return startWatch();
  }, []);
  useEffect(() => {
    // Waits for the first layout of the main view, so this work doesn't compete with the start.
    // `mainViewLaidOut` is never set back, so the work goes on even if the startup screen returns.
    if (!mainViewLaidOut) return;
    const stops = [startExploration(), startCatalogRefresh(), loadScreensAhead()];
    return () => {
      for (const stop of stops) stop();
    };
  }, [mainViewLaidOut]);
  useEffect(giveUpLostPickers, []);
  useEffect(followAccount, []);
  useEffect(reconcileRideOnReturn, []);
  // `followAccount` and `reconcileRideOnReturn` are in place by the time the auth store begins its
  // work. The hooks below add their effects after this one.
  useEffect(() => {
    void useAuthStore.getState().initialize();
  }, []);
  useAccountRuntimes();
  useProtectedRoute();
  useOpenAddress();

  // `AlertHost` and `DatabaseNotice` stand outside the switch, so they stay mounted while one view
  // gives way to the other.
  return (
    <KeyboardRoot>
      {starting ? (
        <>
          <OrientationRuntime />
          <StatusBar style="light" />
          <StartupScreen onReady={hideNativeSplash} />
        </>
      ) : (
        <View
          style={sheet.main}
          onLayout={() => {
            // Layout is reported again when the size changes, for instance on rotation. Setting
            // `true` once more changes nothing, and a failed second hide only leaves a warning.
            hideNativeSplash();
            setMainViewLaidOut(true);
          }}
        >
          <StatusBar style="light" />
          <OrientationRuntime />
          <RootStack />
          <AppUpdateNotice />
          <DiagnosticsRuntime />
          <RecordingRuntime />
          <RecordingWidget />
          <RecordingRecoverySheet />
        </View>
      )}
      <AlertHost />
      <DatabaseNotice />
    </KeyboardRoot>
  );
}

const sheet = StyleSheet.create({ main: { flex: 1, backgroundColor: COLORS.background } });
