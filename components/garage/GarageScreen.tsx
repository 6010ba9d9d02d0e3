import { useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { Text, View } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { TYPE } from '@/components/ui/tokens';
import { useAuthStore } from '@/lib/signIn/authStore';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useGarageStore } from '@/lib/garage/garageStore';
import { ownMotorcycles } from '@/lib/motorcycles/motorcycle';

import { BikePage } from './BikePage';
import { GarageList } from './GarageList';
import { useWayToList } from './useWayToList';

/** All motorcycles of the rider, or the one that the route names. */
export function GarageScreen() {
  const openList = useWayToList();
  const { motorcycleId } = useLocalSearchParams<{ motorcycleId?: string }>();
  const identity = useSocialAuthIdentity();
  const motorcycles = useAuthStore((state) => state.motorcycles);
  const garageOwner = useGarageStore((state) => state.ownerId);
  useEffect(() => {
    void useGarageStore.getState().refresh();
  }, [identity]);

  if (!identity) {
    return (
      <View style={styles.screen}>
        <EmptyState icon="motorcycle" title="Войдите в свой аккаунт, чтобы открыть гараж." />
      </View>
    );
  }
  if (garageOwner !== identity) {
    return (
      <View style={[styles.screen, styles.content]}>
        <Text style={TYPE.caption}>Загружаем ваш гараж…</Text>
        <SkeletonCards height={220} />
      </View>
    );
  }
  const own = ownMotorcycles(motorcycles, identity);
  if (!motorcycleId) return <GarageList bikes={own} />;
  const bike = own.find(({ id }) => id === motorcycleId);
  if (!bike) {
    return (
      <View style={styles.screen}>
        <EmptyState
          icon="motorcycle"
          title="Мотоцикл недоступен"
          action={{ title: 'В гараж', onPress: openList }}
        />
      </View>
    );
  }
  // Another motorcycle starts without the open form of the one before.
  return <BikePage key={bike.id} bike={bike} />;
}
