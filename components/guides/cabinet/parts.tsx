import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { Cabinet } from '@/lib/guides/cabinet';

export type CabinetView = 'overview' | 'routes' | 'trips' | 'requests';

export interface CabinetProps {
  cabinet: Cabinet;
  onOpen: (view: CabinetView) => void;
}

/** Why the guide can't offer anything yet, and the way to change that. */
export function BlockCard({ cabinet: { profile, blockReason } }: Pick<CabinetProps, 'cabinet'>) {
  const router = useRouter();
  if (!blockReason) return null;
  const title = !profile
    ? 'Заполнить анкету гида'
    : profile.state === 'changes'
      ? 'Исправить анкету'
      : 'Открыть анкету';
  return (
    <Card>
      <Text style={TYPE.body}>{blockReason}</Text>
      <Button title={title} onPress={() => router.push('/guides/manage/profile')} />
    </Card>
  );
}

interface AddHeadingProps {
  title: string;
  action: string;
  /** What is added, for screen readers. */
  label: string;
  disabled: boolean;
  onAdd: () => void;
}

/** A heading with a way to add one more of what stands below. */
export function AddHeading({ title, action, label, disabled, onAdd }: AddHeadingProps) {
  return (
    <View style={sheet.heading}>
      <Text accessibilityRole="header" style={[TYPE.section, sheet.title]}>
        {title}
      </Text>
      <Button
        title={action}
        accessibilityLabel={label}
        icon="plus"
        kind="accent"
        disabled={disabled}
        onPress={onAdd}
      />
    </View>
  );
}

const sheet = StyleSheet.create({
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.m },
  title: { flexGrow: 1 },
});
