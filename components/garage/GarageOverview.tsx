import { useRouter } from 'expo-router';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Skeleton } from '@/components/ui/Skeleton';
import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useAuthStore } from '@/lib/account/authStore';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { useGarageStore } from '@/lib/garage/garageStore';
import { selectGarageOverview, type GarageOverviewRow } from '@/lib/garage/overview';

import { OverviewBike } from './OverviewBike';

/** The garage in short, for the rider's profile. */
export function GarageOverview() {
  const router = useRouter();
  const identity = useSocialAuthIdentity();
  const garageOwner = useGarageStore((state) => state.ownerId);
  if (identity === null) return null;
  if (identity === undefined || garageOwner !== identity) {
    return (
      <View style={sheet.section}>
        <Text accessibilityRole="header" style={TYPE.section}>
          Гараж
        </Text>
        <Text style={TYPE.caption}>
          {identity ? 'Загружаем ваш гараж…' : 'Восстанавливаем ваш гараж…'}
        </Text>
        <Skeleton height={220} radius={RADIUS.card} />
      </View>
    );
  }
  return (
    <View style={sheet.section}>
      <View style={sheet.head}>
        <Text accessibilityRole="header" style={TYPE.section}>
          Гараж
        </Text>
        <Pressable
          accessibilityRole="link"
          accessibilityLabel="Все мотоциклы и обслуживание"
          onPress={() => router.push('/garage')}
          style={({ pressed }) => [sheet.link, pressed && sheet.pressed]}
        >
          <Text style={sheet.linkText}>Все мотоциклы →</Text>
        </Pressable>
      </View>
      <Garage accountId={identity} />
    </View>
  );
}

function Garage({ accountId }: { accountId: string }) {
  const router = useRouter();
  const motorcycles = useAuthStore((state) => state.motorcycles);
  const { events, loading, error, syncError } = useGarageStore();
  const rows = selectGarageOverview(accountId, motorcycles, events);
  const [first, ...others] = rows;
  return (
    <>
      {loading ? (
        <View style={sheet.busy}>
          <ActivityIndicator size="small" color={COLORS.accent} />
          <Text style={TYPE.caption}>Обновляем обслуживание…</Text>
        </View>
      ) : null}
      {error ? (
        <Text role="alert" style={sheet.error}>
          {error}
        </Text>
      ) : null}
      {syncError ? (
        <Text role="alert" style={sheet.error}>
          Не удалось синхронизировать обслуживание: {syncError}
        </Text>
      ) : null}
      {first ? (
        <>
          {others.length > 0 ? <Text style={TYPE.caption}>{countText(first, others)}</Text> : null}
          <OverviewBike row={first} />
        </>
      ) : error ? null : (
        <Card>
          <Text style={TYPE.body}>Добавьте мотоцикл, чтобы учитывать моточасы и обслуживание.</Text>
          <Button
            title="Добавить мотоцикл →"
            kind="secondary"
            onPress={() => router.push('/motorcycle/add')}
          />
        </Card>
      )}
    </>
  );
}

function countText(first: GarageOverviewRow, others: readonly GarageOverviewRow[]): string {
  const which = first.motorcycle.is_primary ? 'основной' : 'первый';
  const hasUrgent = others.some(({ urgent }) => urgent.length > 0);
  return `Показан ${which} мотоцикл · всего ${others.length + 1}${hasUrgent ? ' · у других есть срочное ТО' : ''}`;
}

const sheet = StyleSheet.create({
  section: { gap: SPACE.s },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: SPACE.m,
  },
  link: { minHeight: TARGET.least, justifyContent: 'center' },
  linkText: { ...TYPE.strong, color: COLORS.accent },
  pressed: { opacity: OPACITY.pressed },
  busy: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  error: { ...TYPE.body, color: COLORS.danger },
});
