/*
 * Stands in for the result of a listing query: a spinner while it loads, an error with a retry
 * after a failure, and nothing otherwise.
 */
import { ActivityIndicator } from 'react-native';

import { ErrorState } from '@/components/ui/StateMessage';
import { COLORS } from '@/lib/config/palette';

interface QueryStatusProps {
  loading: boolean;
  failed: boolean;
  retry: () => void;
}

/** What stands where listings will be. */
export function QueryStatus({ loading, failed, retry }: QueryStatusProps) {
  // Loading is tested first, so a retry shows the spinner even if `failed` is still set.
  if (loading) {
    return <ActivityIndicator color={COLORS.accent} accessibilityLabel="Загружаем объявления" />;
  }
  return failed ? (
    <ErrorState
      title="Не удалось загрузить объявления."
      text="Проверьте интернет и попробуйте ещё раз."
      onRetry={retry}
    />
  ) : null;
}
