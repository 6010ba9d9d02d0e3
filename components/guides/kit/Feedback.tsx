/*
 * Draws a spinner, an error card or both at once, since `loading` and `error` are checked
 * independently.
 */
import { ActivityIndicator } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { COLORS } from '@/lib/config/palette';

interface FeedbackProps {
  loading?: boolean;
  /**
   * An empty text counts as no error and hides the card, along with its retry button.
   */
  error?: string;
  /**
   * Without it the card shows the error alone.
   */
  retry?: () => void;
}

/** That something runs, and what went wrong with it. */
export function Feedback({ loading = false, error = '', retry }: FeedbackProps) {
  return (
    <>
      {loading ? <ActivityIndicator color={COLORS.accent} accessibilityLabel="Загрузка" /> : null}
      {error ? (
        <Card>
          <ErrorText text={error} urgent />
          {retry ? (
            <Button title="Обновить" icon="refresh" kind="secondary" onPress={retry} />
          ) : null}
        </Card>
      ) : null}
    </>
  );
}
