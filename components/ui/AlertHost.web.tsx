/*
 * Draws the last alert of the queue as a modal dialog and passes the rider's answer back to that
 * queue. Buttons, the backdrop and the back action all end in `answerAlert`, with the chosen
 * button or with `null` for a dismissal. No state is kept here, so what shows next follows from
 * the queue alone.
 */
import { Modal, StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';
import type { AlertButton } from '@/lib/platform/alerts.types';
import { answerAlert, useAlertQueue, type OpenAlert } from '@/lib/platform/alertQueue';

import { Button } from './Button';
import { Tap } from './Tap';
import { RADIUS, SPACE, TYPE } from './tokens';
import { useCloseOnBack } from './useCloseOnBack';

/** Only a step onwards stands out, never the way out of it. */
function kindOf(alert: OpenAlert, { style = 'default' }: AlertButton) {
  if (style === 'destructive') return 'danger';
  // A button without a style counts as default. With one cancel and one default button the default
  // one becomes primary; with two default buttons neither is singled out and both stay secondary.
  const isOnly = alert.buttons.filter((button) => (button.style ?? 'default') === 'default');
  return style === 'default' && isOnly.length === 1 ? 'primary' : 'secondary';
}

/** What the back button of a phone would do. */
function leave(alert: OpenAlert): void {
  // A lone button is taken as the way out whatever its style. With several and no cancel among
  // them there is none, and back does nothing unless the alert is cancelable.
  const way =
    alert.buttons.find(({ style }) => style === 'cancel') ??
    (alert.buttons.length === 1 ? alert.buttons[0] : undefined);
  // Being cancelable comes first: the answer is then `null` even if there is a cancel button.
  if (alert.cancelable) answerAlert(alert, null);
  else if (way) answerAlert(alert, way);
}

/** Draws the alerts of `showAlert`, which the browser has no fitting dialog for. */
export function AlertHost() {
  const alert = useAlertQueue(({ alerts }) => alerts.at(-1));
  // Must stay above the early return, since hooks have to run in the same order on each render,
  // with an alert or without.
  useCloseOnBack(!!alert, () => alert && leave(alert));
  if (!alert) return null;
  return (
    <Modal key={alert.id} transparent animationType="fade" onRequestClose={() => leave(alert)}>
      <View tabIndex={-1} style={sheet.screen}>
        <Tap
          accessible={false}
          accessibilityRole={undefined}
          tabIndex={-1}
          style={StyleSheet.absoluteFill}
          onPress={() => alert.cancelable && answerAlert(alert, null)}
        />
        <View role="alertdialog" aria-label={alert.title} style={sheet.card}>
          <Text style={sheet.title}>{alert.title}</Text>
          {alert.message ? <Text style={sheet.message}>{alert.message}</Text> : null}
          <View style={sheet.buttons}>
            {alert.buttons.map((button) => (
              <Button
                key={button.text}
                title={button.text}
                kind={kindOf(alert, button)}
                onPress={() => answerAlert(alert, button)}
              />
            ))}
          </View>
        </View>
      </View>
    </Modal>
  );
}

const sheet = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: SPACE.l,
    backgroundColor: '#000A',
  },
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '100%',
    // With "scroll", browsers that always show scrollbars draw them around each alert.
    overflow: 'auto',
    gap: SPACE.m,
    padding: SPACE.xl,
    borderRadius: RADIUS.sheet,
    backgroundColor: COLORS.surface,
  } as object,
  title: TYPE.section,
  message: { ...TYPE.body, color: COLORS.text },
  buttons: { gap: SPACE.s, marginTop: SPACE.s },
});
