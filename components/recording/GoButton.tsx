/*
 * Draws the route icon and lays a small dot over its corner while the session store reports a
 * ride. Subscribing to just two flags spares it a render at each other change of the store.
 */
import { StyleSheet, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { COLORS } from '@/lib/config/palette';
import { useSessionStore } from '@/lib/stores/sessionStore';

interface GoButtonProps {
  color?: string;
  size?: number;
}

/** The icon of the ride tab, with a dot while a ride is loaded. */
export function GoButton({ color = COLORS.textSecondary, size = 24 }: GoButtonProps) {
  const isRecording = useSessionStore((state) => state.isRecording);
  // Only picks the dot's colour: warning when paused, success otherwise. Without a ride no dot is
  // drawn.
  const isPaused = useSessionStore((state) => state.isPaused);
  return (
    <View>
      <Icon name="route" color={color} size={size} />
      {isRecording ? (
        <View
          style={[sheet.dot, { backgroundColor: isPaused ? COLORS.warning : COLORS.success }]}
        />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  dot: {
    position: 'absolute',
    top: -2,
    right: -3,
    width: 8,
    height: 8,
    borderRadius: 4,
    borderWidth: 1,
    borderColor: COLORS.surface,
  },
});
