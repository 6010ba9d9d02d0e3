/*
 * Draws the loading and failure states shared by the club screens, leaving the fetching and the
 * retrying to the caller.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { ClubButton } from './ClubButton';

interface ClubStatusProps {
  loading: boolean;
  /** Empty when there is none. */
  error: string;
  /**
   * Called on press with its result ignored, so the caller has to deal with a failed retry.
   */
  retry: () => void;
}

/** Whether something is being loaded, and why it could not be. */
export function ClubStatus({ loading, error, retry }: ClubStatusProps) {
  // The two parts are independent: a retry that starts before the old error is cleared shows the
  // spinner above it. With neither, nothing is drawn.
  return (
    <>
      {loading ? (
        <ActivityIndicator
          accessibilityLabel="Загрузка…"
          color={COLORS.accent}
          size="large"
          style={sheet.spinner}
        />
      ) : null}
      {error ? (
        <View style={sheet.error}>
          <ErrorText text={error} />
          <ClubButton onPress={retry}>Повторить</ClubButton>
        </View>
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  spinner: { paddingVertical: SPACE.xl },
  error: { gap: SPACE.m },
});
