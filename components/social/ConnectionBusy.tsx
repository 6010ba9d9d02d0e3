import { ActivityIndicator } from 'react-native';

import { COLORS } from '@/lib/config/palette';

/** At the end of a rider's row while a change of the connection runs. */
export function ConnectionBusy({ busy }: { busy: boolean }) {
  return busy ? (
    <ActivityIndicator accessibilityLabel="Обновляем связь" color={COLORS.accent} />
  ) : null;
}
