import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import {
  PLACE_CATEGORIES,
  primaryCategory,
  type Place,
  type PlaceFilter,
} from '@/lib/places/place';
import { formatDistance } from '@/lib/places/placeSearch';

import { BookmarkButton } from './BookmarkButton';
import { PlaceCategoryBadges } from './PlaceCategoryBadges';

interface PlaceCardProps {
  place: Place;
  distanceM: number | null;
  activeCategory: PlaceFilter;
  saved: boolean;
  saving: boolean;
  saveDisabled: boolean;
  onPress: (placeId: string) => void;
  onSave: (placeId: string, saved: boolean) => void;
}

/** One place of the list. The callbacks get the id, so that all cards can share them. */
export const PlaceCard = memo(function PlaceCard(props: PlaceCardProps) {
  const { place, distanceM, activeCategory, saved, saving, saveDisabled, onPress, onSave } = props;
  const { id, name, region, categories } = place;
  const { color, symbol } = PLACE_CATEGORIES[primaryCategory(categories, activeCategory)];
  const address = place.address || region;
  return (
    <View style={sheet.card}>
      <Tap
        accessibilityLabel={`Открыть место: ${name}`}
        onPress={() => onPress(id)}
        style={sheet.content}
      >
        <View style={sheet.heading}>
          <View style={[sheet.symbol, { backgroundColor: `${color}20` }]}>
            <Text allowFontScaling={false} style={[sheet.symbolText, { color }]}>
              {symbol}
            </Text>
          </View>
          <View style={sheet.names}>
            <Text numberOfLines={2} style={TYPE.title}>
              {name}
            </Text>
            {region ? (
              <Text numberOfLines={1} style={TYPE.caption}>
                {region}
              </Text>
            ) : null}
          </View>
        </View>
        <PlaceCategoryBadges categories={categories} compact />
        {address ? (
          <View style={sheet.line}>
            <Icon name="place" size={18} color={COLORS.textSecondary} />
            <Text numberOfLines={2} style={sheet.address}>
              {address}
            </Text>
          </View>
        ) : null}
        <View style={sheet.footer}>
          <Text style={sheet.footerText}>
            {distanceM === null ? 'Посмотреть место' : `${formatDistance(distanceM)} по прямой`}
          </Text>
          <Icon name="forward" size={20} color={color} />
        </View>
      </Tap>
      <BookmarkButton
        placeName={name}
        saved={saved}
        saving={saving}
        disabled={saveDisabled}
        onPress={() => onSave(id, !saved)}
        style={sheet.save}
      />
    </View>
  );
});

const sheet = StyleSheet.create({
  card: { borderRadius: RADIUS.card, backgroundColor: COLORS.surface },
  content: { padding: SPACE.l, gap: SPACE.m },
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    // Leaves the corner to the bookmark.
    paddingRight: TARGET.least - SPACE.s,
  },
  symbol: {
    width: 48,
    height: 48,
    borderRadius: RADIUS.card,
    alignItems: 'center',
    justifyContent: 'center',
  },
  symbolText: { fontSize: 18, fontWeight: '700' },
  names: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', gap: SPACE.s },
  address: { ...TYPE.body, flex: 1 },
  footer: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingTop: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  footerText: { ...TYPE.strong },
  save: { position: 'absolute', top: SPACE.s, right: SPACE.s },
});
