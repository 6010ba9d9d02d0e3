import { Image } from 'expo-image';
import { StyleSheet, Text, View } from 'react-native';

import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import {
  type Motorcycle,
  motorcycleEngineLabel,
  motorcycleName,
} from '@/lib/motorcycles/motorcycle';

interface BikeHeroProps {
  bike: Motorcycle;
  /** Engine hours, ready to show. */
  hours: string;
}

/** The face of one motorcycle. */
export function BikeHero({ bike, hours }: BikeHeroProps) {
  const { brand, model, photo_url: photo } = bike;
  return (
    <View style={sheet.banner}>
      {photo ? (
        <Image
          source={photo}
          contentFit="cover"
          cachePolicy="memory-disk"
          accessibilityLabel={motorcycleName(bike)}
          style={sheet.photo}
        />
      ) : null}
      <View style={sheet.texts}>
        {photo ? (
          <Text style={sheet.title}>{motorcycleName(bike)}</Text>
        ) : (
          <View>
            <Text style={sheet.brand}>{brand.toUpperCase()}</Text>
            <Text style={sheet.model}>{model}</Text>
          </View>
        )}
        <Text style={TYPE.caption}>
          {motorcycleEngineLabel(bike)}
          {bike.is_primary ? ' · Основной' : ''}
        </Text>
        <View style={sheet.meter}>
          <Text style={sheet.hours}>{hours}</Text>
          <Text style={sheet.unit}>моточасов</Text>
        </View>
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  banner: { borderRadius: RADIUS.card, overflow: 'hidden', backgroundColor: COLORS.surface },
  photo: { width: '100%', height: 190, backgroundColor: COLORS.surfaceLight },
  texts: { padding: SPACE.l, gap: SPACE.xs },
  title: { ...TYPE.section },
  brand: { ...TYPE.caption, fontWeight: '600', letterSpacing: 3, color: COLORS.text },
  model: { ...TYPE.screen, fontSize: 36, lineHeight: 42, fontWeight: '800' },
  meter: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: SPACE.s,
    marginTop: SPACE.s,
  },
  hours: { ...TYPE.screen, ...TABULAR, fontSize: 40, lineHeight: 46 },
  unit: { ...TYPE.body, color: COLORS.textSecondary },
});
