/*
 * Lays out the full page of one place, from the tinted top with the bookmark down to sources and
 * conflicts. Directions, calls, contacts and source links share one `usePlaceAction`, so they have
 * a common running flag and a common problem text. Saving has its own state from `useSavedPlaces`,
 * and the shared store supplies favorites, the origin and storage errors. `PlaceProblem` brings
 * these failures together and shows one of them.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { HeaderButton } from '@/components/header/HeaderButton';
import { backOr } from '@/components/header/safeBack';
import { openTab } from '@/components/header/tabVisit';
import { Button } from '@/components/ui/Button';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { PLACE_CATEGORIES, primaryCategory, type Place } from '@/lib/places/place';
import { callPlacePhone, openDirections } from '@/lib/places/placeActions';
import { phoneNumbers } from '@/lib/places/placeLinks';
import { distanceToPlace, formatDistance } from '@/lib/places/placeSearch';
import { usePlacesStore } from '@/lib/places/placesStore';

import { BookmarkButton } from './BookmarkButton';
import { PlaceCategoryBadges } from './PlaceCategoryBadges';
import { PlaceContacts } from './PlaceContacts';
import { PlaceFacts } from './PlaceFacts';
import { PlaceLayouts } from './PlaceLayouts';
import { PlaceNotice } from './PlaceNotice';
import { PlaceConflicts, PlaceSources } from './PlaceSources';
import { usePlaceAction } from './usePlaceAction';
import { useSavedPlaces } from './useSavedPlaces';

export function PlacePage({ place }: { place: Place }) {
  const insets = useSafeAreaInsets();
  // Call this hook once for the page and hand `perform` down. A second call in a child would keep
  // its own `running`, and the buttons here would no longer be blocked by an action started there.
  const { running, problem, perform } = usePlaceAction();
  const { favorites, hydrated, showOnMap } = usePlacesStore();
  const { save, saving, failure, hydrate } = useSavedPlaces();
  // Favorites may still hold an id the place had earlier. With id 'shop', legacy id 'old-shop' and
  // favorites ['old-shop'], the place counts as saved. `legacyIds` may be absent, hence the empty
  // list.
  const ids = [place.id, ...(place.legacyIds ?? [])];
  const saved = favorites.some((id) => ids.includes(id));

  // The bookmark stays disabled until the store is hydrated, as `saved` is worked out from its
  // favorites. A press passes the wanted state, `!saved`, and not a bare toggle. Without an
  // address, the coordinates stand in with five decimals, so 55.1 reads 55.10000. The call button
  // needs at least one number found by `phoneNumbers`; some text in `place.phone` is not enough.
  return (
    <ScrollView
      style={sheet.screen}
      contentContainerStyle={{ paddingBottom: insets.bottom + SPACE.xxl }}
    >
      <PlaceTop place={place}>
        <BookmarkButton
          saved={saved}
          saving={saving.has(place.id)}
          disabled={!hydrated}
          onPress={() => void save(place.id, !saved)}
        />
      </PlaceTop>
      <View style={sheet.page}>
        <View style={sheet.address}>
          <Text style={sheet.caption}>{place.address ? 'АДРЕС И ОРИЕНТИР' : 'ТОЧКА НА КАРТЕ'}</Text>
          <Text selectable style={TYPE.title}>
            {place.address || `${place.latitude.toFixed(5)}, ${place.longitude.toFixed(5)}`}
          </Text>
        </View>
        <View style={sheet.actions}>
          <Button
            title="Добраться"
            icon="route"
            disabled={running}
            onPress={() => perform(() => openDirections(place))}
          />
          <View style={sheet.row}>
            {phoneNumbers(place.phone).length > 0 ? (
              <Button
                title="Позвонить"
                icon="phone"
                kind="secondary"
                disabled={running}
                onPress={() => perform(() => callPlacePhone(place))}
                style={sheet.half}
              />
            ) : null}
            <Button
              title="На карте"
              icon="map"
              kind="secondary"
              onPress={() => {
                // The target goes into the store before the tab opens, so the map can already find
                // it there when it appears.
                showOnMap(place.id);
                openTab('/(tabs)/map');
              }}
              style={sheet.half}
            />
          </View>
        </View>
        <PlaceProblem problem={problem} retrySave={failure?.retry} onHydrate={hydrate} />
        <PlaceLayouts place={place} />
        {place.description ? (
          <View style={sheet.section}>
            <Text accessibilityRole="header" style={TYPE.section}>
              О месте
            </Text>
            <Text selectable style={TYPE.body}>
              {place.description}
            </Text>
          </View>
        ) : null}
        <PlaceFacts place={place} />
        <PlaceContacts place={place} disabled={running} perform={perform} />
        <PlaceSources place={place} perform={perform} />
        <PlaceConflicts place={place} />
      </View>
    </ScrollView>
  );
}

/** In the colour of what the place is. */
function PlaceTop({ place, children }: { place: Place; children: React.ReactNode }) {
  // The inset is padding inside the tinted block, so the colour also runs behind the status bar
  // while the buttons stay below it.
  const insets = useSafeAreaInsets();
  // Null until a position is known, and then the distance line is left out. The selector keeps
  // this part from rendering again for other changes in the store.
  const origin = usePlacesStore((state) => state.origin);
  // One category gives the colour and the big symbol, while the badges get the whole list. The
  // colour must be written as #RRGGBB, because `1F` is appended as its alpha: 31 of 255, about 12
  // percent.
  const { color, symbol } = PLACE_CATEGORIES[primaryCategory(place.categories)];
  return (
    <View style={[sheet.top, { paddingTop: insets.top, backgroundColor: `${color}1F` }]}>
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={sheet.ground}>
        <Text allowFontScaling={false} style={[sheet.symbol, { color }]}>
          {symbol}
        </Text>
      </View>
      <View style={sheet.bar}>
        <HeaderButton label="Назад" icon="back" onPress={() => backOr('/places')} />
        {children}
      </View>
      <View style={[sheet.page, sheet.heading]}>
        <PlaceCategoryBadges categories={place.categories} />
        <Text accessibilityRole="header" style={TYPE.screen}>
          {place.name}
        </Text>
        {place.region ? <Text style={sheet.region}>{place.region}</Text> : null}
        {origin ? (
          <Text style={[TYPE.strong, { color }]}>
            {`${formatDistance(distanceToPlace(origin, place))} от вас по прямой`}
          </Text>
        ) : null}
      </View>
    </View>
  );
}

/**
 * `retrySave` is present only after a failed save, so it serves as the sign of that failure as
 * well as its remedy.
 */
interface PlaceProblemProps {
  problem: string;
  retrySave?: () => void;
  onHydrate: () => void;
}

/** The one thing that went wrong and matters most, with what helps. */
function PlaceProblem({ problem, retrySave, onHydrate }: PlaceProblemProps) {
  const { ownerId, storageError, storageReady, syncError } = usePlacesStore();
  // The order is the priority: an action that failed, then a failed save, then storage, then sync.
  // If a save fails while `syncError` is set, the text about the save is shown and the sync error
  // waits behind it.
  const text =
    problem ||
    (retrySave && 'Не удалось сохранить место. Попробуйте ещё раз.') ||
    storageError ||
    syncError;
  if (!text) return null;
  // Signed out, it could only fail again.
  if (retrySave && storageReady && ownerId) {
    return <PlaceNotice message={text} actionLabel="Повторить сохранение" onAction={retrySave} />;
  }
  // Loading again is offered only for a storage or sync error. For others `onAction` is undefined,
  // and `PlaceNotice` then leaves the button out although the label is set.
  return (
    <PlaceNotice
      message={text}
      actionLabel="Повторить загрузку"
      onAction={storageError || syncError ? onHydrate : undefined}
    />
  );
}

/**
 * The two `half` buttons share a row when it has room for 280 plus the gap, and otherwise wrap. If
 * there is no phone number, the map button grows over the whole row. The big symbol is placed
 * partly beyond the edges, and `ground` clips it.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  page: {
    ...PAGE,
    gap: SPACE.xl,
  },
  top: { marginBottom: SPACE.xl },
  ground: { ...StyleSheet.absoluteFill, overflow: 'hidden' },
  symbol: {
    position: 'absolute',
    right: -SPACE.s,
    bottom: -SPACE.xxl,
    fontSize: 170,
    lineHeight: 190,
    fontWeight: '800',
    opacity: 0.1,
  },
  bar: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: SPACE.s,
  },
  heading: { gap: SPACE.s, paddingTop: SPACE.s, paddingBottom: SPACE.xl },
  region: { ...TYPE.body, opacity: 0.8 },
  address: { gap: SPACE.xs },
  caption: { ...TYPE.caption, fontWeight: '600' },
  actions: { gap: SPACE.m },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.m },
  half: { flexGrow: 1, flexBasis: 140 },
  section: { gap: SPACE.s },
});
