/*
 * Tells the rider how current the data of a place is, where it comes from and under what licence,
 * and in a second card what the sources disagree on. Links go through the page's `perform`, so
 * their problems appear with those of its other actions. Both cards take their content from
 * helpers that read the place, and the update date comes from the catalog as a whole.
 */
import { StyleSheet, Text, View } from 'react-native';

import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { OUTSIDE_SITES } from '@/lib/config/settings';
import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import type { Place } from '@/lib/places/place';
import { openPlaceWebsite } from '@/lib/places/placeActions';
import { META } from '@/lib/places/placeCatalog';
import { hasSource, placeConflicts, placeReviewNotes } from '@/lib/places/placeFacts';

import { DisclosureCard } from './DisclosureCard';
import { LinkRow } from './LinkRow';
import type { PerformAction } from './usePlaceAction';

/**
 * Joined with a slash here, so the base address in the settings must not end with one.
 */
const OSM_TERMS = `${OUTSIDE_SITES.openStreetMap}/copyright`;

/** How far the page can be trusted, and whose knowledge it is. */
export function PlaceSources({ place, perform }: { place: Place; perform: PerformAction }) {
  // `META` is a module variable, and a change to it does not make React render. Reading it inside
  // the `useCatalogs` selector ties the date to the catalog state. While `META` is absent the date
  // is empty.
  const updatedOn = useCatalogs(() => META?.snapshotDate ?? '');
  // Decides two things below, the licence sentence and the row with the terms of use, so the two
  // appear together.
  const fromOsm = hasSource(place, 'osm');
  // Each source adds its own sentence, and the space at the end of the first keeps them apart when
  // both apply. If neither does, the text is empty and its line is left out.
  const licence =
    (fromOsm ? 'OpenStreetMap — © участники OSM, ODbL. ' : '') +
    (hasSource(place, 'mx4u') ? 'Сведения MX4U получены из карточек каталога MX4U.' : '');
  // The status block has fixed words except for the date, and stands outside the disclosure card
  // so that it is seen without opening anything. Sources are keyed by id, but review notes by
  // their own text, so one place must not have the same note twice.
  return (
    <>
      <View style={sheet.status}>
        <View style={sheet.statusTitle}>
          <View style={sheet.dot} />
          <Text style={TYPE.strong}>Не проверено на месте</Text>
        </View>
        <Text style={TYPE.body}>Перед поездкой уточните условия у площадки.</Text>
        <Text style={TYPE.caption}>{`Обновлено: ${updatedOn}`}</Text>
      </View>
      <DisclosureCard title="О данных места" subtitle="Сведения и лицензии">
        <View>
          {place.sources.map(({ id, label, url }) => (
            <LinkRow
              key={id}
              title={label}
              label={`Открыть источник ${label}`}
              onPress={() => perform(() => openPlaceWebsite(url))}
            />
          ))}
        </View>
        {place.aliases.length > 0 ? (
          <Text selectable style={sheet.text}>
            {`Также называют: ${place.aliases.join('; ')}`}
          </Text>
        ) : null}
        {placeReviewNotes(place).map((note) => (
          <Text key={note} style={sheet.text}>{`• ${note}`}</Text>
        ))}
        {licence ? <Text style={[TYPE.caption, sheet.inset]}>{licence}</Text> : null}
        {fromOsm ? (
          <LinkRow
            title="Условия использования OpenStreetMap"
            onPress={() => perform(() => openPlaceWebsite(OSM_TERMS))}
          />
        ) : null}
      </DisclosureCard>
    </>
  );
}

/** Where the sources disagree. */
export function PlaceConflicts({ place }: { place: Place }) {
  // Two conflicts may carry the same label, or one conflict the same value twice, since positions
  // are the keys here. In the inner loop `place` is such a position and hides the prop of that
  // name.
  const conflicts = placeConflicts(place);
  if (conflicts.length === 0) return null;
  return (
    <DisclosureCard
      title="Что уточнить перед поездкой"
      subtitle="Некоторые сведения требуют уточнения"
    >
      {conflicts.map(({ label, values }, index) => (
        <View key={index} style={sheet.inset}>
          <Text style={TYPE.caption}>{label}</Text>
          {values.map((value, place) => (
            <Text key={place} selectable style={TYPE.body}>{`• ${value}`}</Text>
          ))}
        </View>
      ))}
    </DisclosureCard>
  );
}

/**
 * A radius of 4 on a square of 8 makes the dot a circle.
 */
const sheet = StyleSheet.create({
  status: { gap: SPACE.xs },
  statusTitle: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: COLORS.warning },
  text: { ...TYPE.body, paddingHorizontal: SPACE.l },
  inset: { paddingHorizontal: SPACE.l },
});
