import { Stack } from 'expo-router';

import { COLORS } from '@/lib/config/palette';

export function AuthLayout() {
  return (
    <Stack
      screenOptions={{
        headerShown: false,
        contentStyle: { backgroundColor: COLORS.background },
      }}
    >
      <Stack.Screen name="login" />
      <Stack.Screen name="onboarding" />
      {/* A name must be chosen: nobody swipes away from it. */}
      <Stack.Screen name="identity" options={{ gestureEnabled: false }} />
    </Stack>
  );
}
