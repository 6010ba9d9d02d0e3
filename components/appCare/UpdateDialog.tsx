/*
 * Offers a newer version in a modal dialog over the app. A check at mounting and at each return to
 * the app fills the update store; the dialog renders from that store, the clock and the recording
 * state, and sends the rider's answer back as an opening or a snooze. When it is dismissed, the
 * store is read once more for a failure that still has to be told.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { ACCENT_TINT, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { showAlert } from '@/lib/platform/alerts';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { appUpdates, useAppUpdates } from '@/lib/release/appUpdates';
import { showUpdateBanner } from '@/lib/release/updateController';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { useNow } from '@/lib/time/useNow';

/** Looks for updates now and at each return to the app. */
function useUpdateChecks(): void {
  // The empty dependency list gives one subscription for the whole life of the dialog. What the
  // subscription returns goes to React as the cleanup, so no checks are started from here after
  // unmounting.
  useEffect(() => {
    void appUpdates.check();
    return subscribeAppActivity((activity) => {
      if (activity === 'active') void appUpdates.check();
    });
  }, []);
}

/** With the dialog gone, nothing else says why the update didn't open. */
function tellFailure(): void {
  // Read at the moment of dismissal and not taken from a render, since the state may have changed
  // while the dialog faded. Without an error, or with the update still on offer, nothing is said.
  const { status, actionError } = appUpdates.store.getState();
  if (status !== 'available' && actionError) showAlert('Обновление приложения', actionError);
}

export function UpdateDialog() {
  useUpdateChecks();
  // A new time renders the dialog again, so it can appear through the passing of time alone,
  // without a change in the store.
  const now = useNow('minute');
  const updates = useAppUpdates();
  const recording = useSessionStore((state) => state.isRecording);
  const insets = useSafeAreaInsets();
  const { opening, actionError, release } = updates;
  /** Stays while the dialog fades away, when the release may be gone already. */
  const [version, setVersion] = useState(release?.version);
  // Set during rendering, so React starts over with the new version before the old one reaches the
  // screen. The comparison keeps this from looping. When the release becomes empty nothing is set,
  // and a dialog that showed 1.1.0 still reads 1.1.0 while it fades.
  if (release && release.version !== version) setVersion(release.version);
  // An opening in progress keeps the dialog up even if the banner rule no longer holds. A
  // recording outranks both and hides it in any case.
  const visible = !recording && (opening || showUpdateBanner(updates, recording, now));

  // Serves the button, the modal's close request and the accessibility escape. The button is
  // disabled during an opening, but the other two aren't, so the check has to be made here.
  const putOff = () => {
    if (!opening) void appUpdates.snooze();
  };
  // Above and below, the larger of the screen's inset and the usual space counts. At the sides 20
  // is added to the inset, so a notch of 44 in landscape gives 64.
  return (
    <OverlayModal
      label="Доступно обновление"
      visible={visible}
      motion="fade"
      backdropColor="#000B"
      supportedOrientations={['portrait', 'landscape-left', 'landscape-right']}
      onRequestClose={putOff}
      onDismiss={tellFailure}
    >
      <View
        style={[
          sheet.room,
          {
            paddingTop: Math.max(insets.top, SPACE.l) + SPACE.xs,
            paddingBottom: Math.max(insets.bottom, SPACE.l) + SPACE.xs,
            paddingLeft: insets.left + 20,
            paddingRight: insets.right + 20,
          },
        ]}
      >
        <View accessibilityViewIsModal onAccessibilityEscape={putOff} style={sheet.card}>
          <ScrollView contentContainerStyle={sheet.content}>
            <View style={sheet.badge}>
              <Icon name="download" size={30} color={COLORS.accent} />
            </View>
            <View style={sheet.texts}>
              <Text accessibilityRole="header" style={[TYPE.section, sheet.centered]}>
                Доступно обновление
              </Text>
              <Text style={[TYPE.caption, sheet.centered]}>VELQ · Версия {version}</Text>
            </View>
            <Text style={[TYPE.body, sheet.centered]}>
              Обновите приложение, чтобы получить последние улучшения.
            </Text>
            <ErrorText text={actionError} />
            <View style={sheet.buttons}>
              <Button
                title={opening ? 'Проверяем…' : 'Обновить'}
                busy={opening}
                onPress={() => void appUpdates.openUpdate()}
              />
              <Button title="Позже" kind="secondary" disabled={opening} onPress={putOff} />
            </View>
          </ScrollView>
        </View>
      </View>
    </OverlayModal>
  );
}

/**
 * The card may shrink below the height of its content, which lets the scroll view inside take over
 * on a low screen or with large text. The hidden overflow keeps scrolled content within the
 * rounded corners.
 */
const sheet = StyleSheet.create({
  room: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  card: {
    width: '100%',
    maxWidth: 380,
    flexShrink: 1,
    borderRadius: RADIUS.sheet,
    backgroundColor: COLORS.surface,
    overflow: 'hidden',
  },
  content: { padding: SPACE.xl, gap: SPACE.l },
  badge: {
    width: 64,
    height: 64,
    borderRadius: 32,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: ACCENT_TINT,
  },
  texts: { gap: SPACE.xs },
  centered: { textAlign: 'center' },
  buttons: { gap: SPACE.s },
});
