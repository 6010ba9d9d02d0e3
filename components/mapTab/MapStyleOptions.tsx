import { StyleSheet, Text, View } from 'react-native';

import { ui } from '@/components/ui/filterStyles';
import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { MAP_STYLES, type MapStyleKey } from '@/lib/map/mapStyles';

const LOOKS: Record<MapStyleKey, { icon: IconName; hint: string; ground?: string }> = {
  streets: { icon: 'map', hint: 'Дороги и названия' },
  satellite: { icon: 'satellite', hint: 'Снимки без подписей', ground: '#22324A' },
  hybrid: { icon: 'layers', hint: 'Спутник с названиями', ground: '#22324A' },
  '3d': { icon: 'cube', hint: 'Объёмные здания' },
  offroad: { icon: 'mountain', hint: 'Тропы и рельеф', ground: '#2C3B2A' },
  exploration: { icon: 'place', hint: 'Открытые места и посещённые города' },
};

interface MapStyleOptionsProps {
  mapStyle: MapStyleKey;
  onChange: (mapStyle: MapStyleKey) => void;
}

export function MapStyleOptions({ mapStyle, onChange }: MapStyleOptionsProps) {
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel="Вид карты" style={sheet.options}>
      <Text style={ui.hint}>Выберите вид карты.</Text>
      {MAP_STYLES.map(({ key, label }) => {
        const chosen = key === mapStyle;
        const { icon, hint, ground } = LOOKS[key];
        return (
          <Tap
            key={key}
            accessibilityRole="radio"
            accessibilityLabel={`Вид карты: ${label}`}
            accessibilityState={{ checked: chosen }}
            aria-checked={chosen}
            onPress={() => onChange(key)}
            style={[sheet.option, chosen && sheet.chosen]}
          >
            <View style={[sheet.ground, ground ? { backgroundColor: ground } : null]}>
              <View style={[sheet.trail, { top: 8 }]} />
              <View style={[sheet.trail, { top: 30 }]} />
              <Icon name={icon} color={chosen ? COLORS.accent : COLORS.text} />
            </View>
            <View style={sheet.texts}>
              <Text style={TYPE.title}>{label}</Text>
              <Text style={sheet.hint}>{hint}</Text>
            </View>
            {chosen ? <Icon name="check" color={COLORS.accent} /> : null}
          </Tap>
        );
      })}
    </View>
  );
}

const sheet = StyleSheet.create({
  options: { gap: SPACE.s },
  option: {
    minHeight: TARGET.ride,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.s,
    paddingRight: SPACE.l,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
  },
  chosen: { borderColor: COLORS.accent },
  ground: {
    width: 48,
    height: 48,
    borderRadius: RADIUS.small,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  trail: {
    position: 'absolute',
    left: -8,
    width: 64,
    height: 2,
    backgroundColor: '#FFFFFF26',
    transform: [{ rotate: '-24deg' }],
  },
  texts: { flex: 1 },
  hint: { ...TYPE.caption },
});
