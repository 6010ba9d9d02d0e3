import { useRouter } from 'expo-router';
import { Text } from 'react-native';

import { MotorcycleEditor } from '@/components/garage/MotorcycleEditor';
import { Button } from '@/components/ui/Button';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { TYPE } from '@/components/ui/tokens';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import { isBlankMotorcycle } from '@/lib/profile/garageActions';

interface EditorGarageProps {
  owner: string;
  motorcycles: Motorcycle[];
  disabled: boolean;
  onAdd: () => void;
  onDiscard: (id: string) => void;
  onSaved: () => void;
}

export function EditorGarage({
  owner,
  motorcycles,
  disabled,
  onAdd,
  onDiscard,
  onSaved,
}: EditorGarageProps) {
  const router = useRouter();
  return (
    <>
      <Text style={TYPE.caption}>Изменения мотоцикла сохраняются в его карточке</Text>
      <ListPanel>
        <ListRow
          title="Моточасы и обслуживание"
          icon="wrench"
          onPress={() => router.push('/garage')}
        />
      </ListPanel>
      {motorcycles.map((motorcycle) => (
        <MotorcycleEditor
          key={motorcycle.id}
          initial={motorcycle}
          owner={owner}
          onSaved={onSaved}
          onDiscard={isBlankMotorcycle(motorcycle) ? () => onDiscard(motorcycle.id) : undefined}
        />
      ))}
      <Button
        title="Добавить мотоцикл"
        icon="plus"
        kind="secondary"
        disabled={disabled || motorcycles.some(isBlankMotorcycle)}
        onPress={onAdd}
      />
    </>
  );
}
