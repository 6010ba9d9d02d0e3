/*
 * Offers the buttons that fit a pending request: accept or decline for one received, cancel for
 * one sent. It holds no state and sends nothing itself; the chosen action goes to the caller
 * through change, and busy comes back from there to block further presses.
 */
import { StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { SPACE } from '@/components/ui/tokens';
import type { ConnectionAction, ConnectionRow } from '@/lib/social/connections';

interface RequestActionsProps {
  request: ConnectionRow;
  busy: boolean;
  change: (action: ConnectionAction) => void;
}

/** The answer to a friend request, or the way to take it back. */
export function RequestActions({ request, busy, change }: RequestActionsProps) {
  const { name, incoming } = request;
  // Cancelling a sent request and declining a received one both report 'remove'; only the wording
  // differs. The name goes into each accessibility label because several rows carry the same
  // visible titles.
  if (!incoming) {
    return (
      <View style={sheet.actions}>
        <Button
          title="Отменить заявку"
          accessibilityLabel={`Отменить заявку: ${name}`}
          kind="secondary"
          disabled={busy}
          onPress={() => change('remove')}
        />
      </View>
    );
  }
  return (
    <View style={sheet.actions}>
      <Button
        title="Принять"
        accessibilityLabel={`Принять заявку: ${name}`}
        kind="accent"
        disabled={busy}
        onPress={() => change('accept')}
        style={sheet.half}
      />
      <Button
        title="Отклонить"
        accessibilityLabel={`Отклонить заявку: ${name}`}
        kind="secondary"
        disabled={busy}
        onPress={() => change('remove')}
        style={sheet.half}
      />
    </View>
  );
}

/**
 * Buttons wrap onto a second line when long titles don't fit, and half lets the two answers share
 * the spare width.
 */
const sheet = StyleSheet.create({
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    gap: SPACE.s,
    paddingBottom: SPACE.m,
  },
  half: { flexGrow: 1 },
});
