import type { Href } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { useGarageStore } from '@/lib/garage/garageStore';
import type { GarageOverviewRow } from '@/lib/garage/overview';
import { motorcycleName } from '@/lib/motorcycles/motorcycle';

import { InboxCard } from './InboxCard';

interface MaintenanceRemindersProps {
  /** Whether the garage on this phone is that of the signed-in rider, and has been read. */
  ready: boolean;
  rows: GarageOverviewRow[];
  disabled: boolean;
  onOpen: (route: Href) => void;
}

/** The motorcycles that can't wait. */
export function MaintenanceReminders({ ready, rows, disabled, onOpen }: MaintenanceRemindersProps) {
  const error = useGarageStore((garage) => garage.error);
  const syncError = useGarageStore((garage) => garage.syncError);
  if (!ready) return <Text style={TYPE.caption}>Загружаем обслуживание…</Text>;
  return (
    <>
      <ErrorText text={error && `Не удалось обновить обслуживание: ${error}`} />
      <ErrorText text={syncError && `Не удалось синхронизировать обслуживание: ${syncError}`} />
      {rows.map(({ motorcycle, urgent }) => {
        const work = [motorcycleName(motorcycle), ...urgent.map(({ task }) => task.title)];
        const text = work.join(' · ');
        return (
          <InboxCard
            key={motorcycle.id}
            label={`Пора обслужить. ${text}`}
            artwork={
              <View style={sheet.badge}>
                <Icon name="wrench" size={22} color={COLORS.warning} />
              </View>
            }
            disabled={disabled}
            onPress={() =>
              onOpen({
                pathname: '/garage-bike/[motorcycleId]',
                params: { motorcycleId: motorcycle.id },
              })
            }
          >
            <Text style={TYPE.strong}>Пора обслужить</Text>
            <Text style={sheet.text}>{text}</Text>
          </InboxCard>
        );
      })}
    </>
  );
}

const sheet = StyleSheet.create({
  badge: {
    width: 48,
    height: 48,
    borderRadius: 24,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  text: { ...TYPE.body, marginTop: SPACE.xs / 2, color: COLORS.textSecondary },
});
