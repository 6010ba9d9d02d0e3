import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { TYPE } from '@/components/ui/tokens';
import { useAuthStore } from '@/lib/account/authStore';
import { COLORS } from '@/lib/config/palette';
import { motorcycleEngineLabel } from '@/lib/garage/motorcycle';

/** The motorcycle that the rider rides most. */
export function GarageOverview() {
  const motorcycles = useAuthStore((state) => state.motorcycles);
  const motorcycle = motorcycles.find((one) => one.is_primary) ?? motorcycles[0];
  if (!motorcycle) return null;
  return (
    <Card style={sheet.card}>
      <View style={sheet.picture}>
        <Icon name="motorcycle" size={28} color={COLORS.accent} />
      </View>
      <View style={sheet.texts}>
        <Text accessibilityRole="header" style={TYPE.caption}>
          Гараж
        </Text>
        <Text style={TYPE.title}>
          {motorcycle.brand} {motorcycle.model}
        </Text>
        <Text style={TYPE.caption}>{motorcycleEngineLabel(motorcycle)}</Text>
      </View>
    </Card>
  );
}

const sheet = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center' },
  picture: {
    width: 56,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 28,
    backgroundColor: COLORS.background,
  },
  texts: { flex: 1 },
});
