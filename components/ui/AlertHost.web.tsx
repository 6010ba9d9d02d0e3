import { Modal, Pressable, StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';
import { answerAlert, useAlertQueue, type OpenAlert } from '@/lib/platform/alertQueue';

import { Button } from './Button';
import { RADIUS, SPACE, TYPE } from './tokens';

const KIND = { default: 'secondary', cancel: 'secondary', destructive: 'danger' } as const;

/** What the back button of a phone would do. */
function leave(alert: OpenAlert): void {
  const way =
    alert.buttons.find(({ style }) => style === 'cancel') ??
    (alert.buttons.length === 1 ? alert.buttons[0] : undefined);
  if (alert.cancelable) answerAlert(alert, null);
  else if (way) answerAlert(alert, way);
}

/** Draws the alerts of `showAlert`, which the browser has no fitting dialog for. */
export function AlertHost() {
  const alert = useAlertQueue(({ alerts }) => alerts.at(-1));
  if (!alert) return null;
  return (
    <Modal key={alert.id} transparent animationType="fade" onRequestClose={() => leave(alert)}>
      <View tabIndex={-1} style={sheet.screen}>
        <Pressable
          accessible={false}
          tabIndex={-1}
          style={StyleSheet.absoluteFill}
          onPress={() => alert.cancelable && answerAlert(alert, null)}
        />
        <View role="alertdialog" aria-label={alert.title} style={sheet.card}>
          <Text style={sheet.title}>{alert.title}</Text>
          {alert.message ? <Text style={sheet.message}>{alert.message}</Text> : null}
          <View style={sheet.buttons}>
            {alert.buttons.map((button, index) => (
              <Button
                key={button.text}
                title={button.text}
                kind={
                  index === alert.buttons.length - 1 && button.style !== 'destructive'
                    ? 'primary'
                    : KIND[button.style ?? 'default']
                }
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
    outlineWidth: 0,
  },
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '100%',
    overflow: 'scroll',
    gap: SPACE.m,
    padding: SPACE.xl,
    borderRadius: RADIUS.sheet,
    backgroundColor: COLORS.surface,
  },
  title: TYPE.section,
  message: { ...TYPE.body, color: COLORS.text },
  buttons: { gap: SPACE.s, marginTop: SPACE.s },
});
