import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { Skeleton } from '@/components/ui/Skeleton';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

export interface ActivitySectionProps {
  /** The account that looks. */
  owner: string;
  /** The rider whose activity it is. */
  id: string;
}

interface FeedbackProps {
  error: unknown;
  retry: () => void;
  /** Of what is to come, so that the page doesn't jump. */
  height: number;
}

/** In place of a section that has nothing to show yet. */
export function Feedback({ error, retry, height }: FeedbackProps) {
  if (!error) {
    return (
      <View
        accessible
        accessibilityLabel="Загрузка раздела профиля"
        accessibilityState={{ busy: true }}
      >
        <Skeleton height={height} radius={RADIUS.card} />
      </View>
    );
  }
  return (
    <View style={sheet.failure}>
      <ErrorText text="Не удалось загрузить. Проверьте подключение." />
      <Action title="Повторить" onPress={retry} />
    </View>
  );
}

/** The rider doesn't show this section to everyone. */
export function Hidden({ label }: { label: string }) {
  return (
    <View style={sheet.hidden}>
      <Icon name="lock" color={COLORS.textSecondary} />
      <View style={sheet.texts}>
        <Text style={TYPE.strong}>{label}</Text>
        <Text style={TYPE.caption}>Райдер ограничил доступ к этому разделу.</Text>
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  failure: { alignItems: 'flex-start', gap: SPACE.xs },
  hidden: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  texts: { flex: 1, gap: 2 },
});
