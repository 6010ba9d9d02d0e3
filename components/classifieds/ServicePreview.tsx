/*
 * Draws a service listing as a read-only card, from the photo strip down to the seller's name.
 * Everything comes from the `listing` passed in, so edits that aren't published yet show here too.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { photoKey, type Listing } from '@/lib/classifieds/listing';
import { listingPrice } from '@/lib/classifieds/listingTexts';
import { COLORS } from '@/lib/config/palette';

import { ListingPhoto } from './ListingPhoto';

/** A service as its customers will see it. */
export function ServicePreview({ listing }: { listing: Listing }) {
  // `details` may be missing, hence the optional access below. The last caption drops empty parts
  // before joining, so a listing without a workplace shows the seller's name alone, with no stray
  // dot.
  const { photos, category, city, title, description, details, sellerName } = listing;
  return (
    <View style={sheet.card}>
      {photos.length > 0 ? (
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={sheet.photos}
        >
          {photos.map((photo) => (
            <View key={photoKey(photo)} style={sheet.photo}>
              <ListingPhoto photo={photo} />
            </View>
          ))}
        </ScrollView>
      ) : null}
      <Text style={TYPE.caption}>
        {category} · {city}
      </Text>
      <Text style={TYPE.section}>{title}</Text>
      <Text style={TYPE.title}>{listingPrice(listing)}</Text>
      <Text style={TYPE.body}>{description}</Text>
      {details?.specialization ? <Text style={TYPE.body}>{details.specialization}</Text> : null}
      <Text style={TYPE.caption}>
        {[details?.workplace, sellerName].filter(Boolean).join(' · ')}
      </Text>
    </View>
  );
}

/**
 * Photos have a fixed 140 × 105 frame, a ratio of 4:3. `overflow: 'hidden'` is what clips the
 * picture to the rounded corners.
 */
const sheet = StyleSheet.create({
  card: {
    gap: SPACE.s,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  photos: { gap: SPACE.s },
  photo: {
    width: 140,
    height: 105,
    borderRadius: RADIUS.small,
    backgroundColor: COLORS.surfaceLight,
    overflow: 'hidden',
  },
});
