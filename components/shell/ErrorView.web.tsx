import { ErrorBoundary, type ErrorBoundaryProps } from 'expo-router';
import { StyleSheet, View } from 'react-native';

import { ErrorState } from '@/components/ui/StateMessage';
import { COLORS } from '@/lib/config/palette';

/**
 * The browser loads a screen's code when it is first opened. If that fails, the navigation goes on
 * failing for this screen: only a new page asks the server again.
 */
export function ErrorView(props: ErrorBoundaryProps) {
  if (props.error.name !== 'AsyncRequireError') return <ErrorBoundary {...props} />;
  return (
    <View style={sheet.screen}>
      <ErrorState
        title="Не удалось открыть раздел"
        text="Проверьте подключение к интернету и повторите."
        onRetry={() => window.location.reload()}
      />
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', backgroundColor: COLORS.background },
});
