/*
 * Draws a listing as a card for lists, with one tap area for the listing and, below it, either the
 * caller's children or a row for the seller. The upper part opens the listing, or the editor when
 * the card stands for a draft. The lower row leads to the seller's other listings. The two are
 * siblings and not nested, so a press on one does not set off the other. Texts and prices come
 * from the listingTexts helpers, and Thumbnail draws the picture with its badges.
 */
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import type { Listing } from '@/lib/classifieds/listing';
import {
  listingPrice,
  listingTitle,
  motorcycleSummary,
  priceAmount,
  priceUnitOf,
} from '@/lib/classifieds/listingTexts';
import { COLORS } from '@/lib/config/palette';

import { ListingPhoto } from './ListingPhoto';

interface ListingCardProps {
  item: Listing;
  /**
   * Has no effect when children are given, since they take the place of the seller.
   */
  showAuthor?: boolean;
  /**
   * Puts a heart on the thumbnail. The card does not look it up, so the caller has to know.
   */
  saved?: boolean;
  /** Leads to the editor: nobody else can see this one. */
  editDraft?: boolean;
  /** In place of the seller. */
  children?: ReactNode;
}

export function ListingCard({
  item,
  showAuthor = true,
  saved = false,
  editDraft = false,
  children,
}: ListingCardProps) {
  const router = useRouter();
  const title = listingTitle(item);
  const summary = motorcycleSummary(item);
  // One spoken label stands for the whole tap area. Empty parts are filtered out before joining,
  // so a listing without a summary reads as title and price with a single comma between them. A
  // draft says that it is to be continued and leaves the price out.
  const label = editDraft
    ? [`Продолжить черновик: ${title}`, summary]
    : [title, summary, listingPrice(item)];
  // Just a draft can say that its price is missing. A null price with pricing "diagnosis" is not
  // treated as missing, so there the text of priceAmount is shown, as it is for a card that is no
  // draft.
  const hasNoPrice = editDraft && item.price === null && item.details?.pricing !== 'diagnosis';
  return (
    <View style={sheet.card}>
      <Tap
        accessibilityLabel={label.filter(Boolean).join(', ')}
        onPress={() =>
          router.push({
            pathname: editDraft ? '/classifieds/edit' : '/classifieds/[id]',
            params: { id: item.id },
          })
        }
        style={sheet.listing}
      >
        <Thumbnail item={item} saved={saved} />
        <View style={sheet.texts}>
          <FitText maxFontSizeMultiplier={1.4} style={TYPE.title}>
            {hasNoPrice ? 'Цена не указана' : priceAmount(item)}
            <Text maxFontSizeMultiplier={1.4} style={TYPE.caption}>
              {priceUnitOf(item) && ` ${priceUnitOf(item)}`}
            </Text>
          </FitText>
          <Text numberOfLines={2} style={TYPE.strong}>
            {title}
          </Text>
          {summary ? (
            <Text numberOfLines={1} style={TYPE.caption}>
              {summary}
            </Text>
          ) : null}
          {item.description ? (
            <Text numberOfLines={2} style={TYPE.caption}>
              {item.description}
            </Text>
          ) : null}
          {item.city ? (
            <View style={sheet.city}>
              <Icon name="place" size={14} color={COLORS.textSecondary} />
              <Text numberOfLines={1} style={[TYPE.caption, sheet.name]}>
                {item.city}
              </Text>
            </View>
          ) : null}
        </View>
      </Tap>
      {children ? (
        <View style={sheet.below}>{children}</View>
      ) : showAuthor ? (
        <Tap
          accessibilityLabel={`Объявления автора: ${item.sellerName}`}
          onPress={() =>
            router.push({ pathname: '/classifieds/seller/[id]', params: { id: item.ownerId } })
          }
          style={[sheet.below, sheet.author]}
        >
          <Icon name="rider" size={20} color={COLORS.textSecondary} />
          <Text numberOfLines={1} style={[TYPE.body, sheet.name]}>
            {item.sellerName}
          </Text>
          <Icon name="chevron" size={18} color={COLORS.textSecondary} />
        </Tap>
      ) : null}
    </View>
  );
}

/**
 * The icon of the kind comes first and the cover after it, so a listing without photos still shows
 * what it is. The service tag and the heart come last, which puts them on top of the photo.
 */
function Thumbnail({ item, saved }: { item: Listing; saved: boolean }) {
  // The first photo is the cover, so the order of the photos decides what lists show. An empty
  // array leaves it undefined.
  const [cover] = item.photos;
  const isService = item.kind === 'service';
  return (
    <View style={sheet.thumbnail}>
      <Icon name={isService ? 'wrench' : 'goods'} size={32} color={COLORS.textSecondary} />
      {cover ? <ListingPhoto photo={cover} /> : null}
      {isService ? (
        <View style={sheet.tag}>
          <Text maxFontSizeMultiplier={1.2} style={sheet.tagText}>
            Услуга
          </Text>
        </View>
      ) : null}
      {saved ? (
        <View style={sheet.heart}>
          <Icon name="heart" size={16} color={COLORS.accent} filled />
        </View>
      ) : null}
    </View>
  );
}

/**
 * The tag and the heart are placed absolutely within the 116 by 116 thumbnail, whose hidden
 * overflow also clips the photo to its rounded corners. Their background ends in CC, an opacity of
 * 204 of 255 or 80 percent, so the photo shows through a little while the badge stays readable.
 * The texts take the width that is left beside the thumbnail and are cut there by their line
 * limits.
 */
const sheet = StyleSheet.create({
  card: { borderRadius: RADIUS.card, backgroundColor: COLORS.surface, overflow: 'hidden' },
  listing: { flexDirection: 'row', gap: SPACE.m, padding: SPACE.m },
  thumbnail: {
    width: 116,
    height: 116,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.small,
    backgroundColor: COLORS.surfaceLight,
    overflow: 'hidden',
  },
  tag: {
    position: 'absolute',
    left: 6,
    bottom: 6,
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: 6,
    backgroundColor: '#111111CC',
  },
  tagText: { ...TYPE.caption, color: COLORS.text, fontWeight: '600' },
  heart: {
    position: 'absolute',
    top: 6,
    right: 6,
    padding: 5,
    borderRadius: RADIUS.pill,
    backgroundColor: '#111111CC',
  },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  city: { flexDirection: 'row', alignItems: 'center', gap: SPACE.xs, marginTop: 2 },
  name: { flex: 1, minWidth: 0 },
  below: {
    marginHorizontal: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  author: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
  },
});
