import { StyleSheet, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { COLORS } from '@/lib/config/palette';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** The icon of the ride tab, with a dot while a ride is loaded. */
export function GoButton({ color, size = 24 }: { color: string; size?: number }) {
  const isRecording = useSessionStore((state) => state.isRecording);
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
    right: -4,
    width: 10,
    height: 10,
    borderRadius: 5,
    borderWidth: 2,
    borderColor: COLORS.background,
  },
});
