import { Stack } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { KeyboardAvoider } from '@/components/ui/keyboard';
import { COLORS } from '@/lib/config/palette';

/** The whole screen of a chat. It draws its own header and stays above the keyboard. */
export function ChatFrame({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets();
  return (
    <View
      style={[
        sheet.frame,
        { paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right },
      ]}
    >
      <Stack.Screen options={{ headerShown: false }} />
      <KeyboardAvoider style={sheet.body}>{children}</KeyboardAvoider>
    </View>
  );
}

const sheet = StyleSheet.create({
  frame: { flex: 1, backgroundColor: COLORS.background },
  body: { flex: 1 },
});
