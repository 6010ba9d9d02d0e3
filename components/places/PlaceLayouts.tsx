/*
 * Shows one drawing of a place at a time, with its facts, its links and the source it came from.
 * When there are several drawings, a row of choices sets the id in the state, and the layout shown
 * is looked up by that id on each render. `Schema` draws the picture and holds the state of the
 * full-screen viewer. A place without layouts renders nothing.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ListPanel } from '@/components/ui/ListRow';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Place } from '@/lib/places/place';
import { openPlaceWebsite } from '@/lib/places/placeActions';
import { getPlaceLayouts, type PlaceLayout } from '@/lib/places/placeLayouts';

import { LinkRow } from './LinkRow';
import { SchemaImage } from './SchemaImage';
import { SchemaViewer } from './SchemaViewer';

/** The drawings of a track, one at a time. */
export function PlaceLayouts({ place }: { place: Place }) {
  const layouts = getPlaceLayouts(place);
  // Holds the id and not the layout itself, so after a catalog change the new data of the same
  // drawing is shown. Null means that nothing was chosen yet.
  const [chosenId, setChosenId] = useState<string | null>(null);
  // Falls back to the first drawing both before a choice and when the chosen id is no longer in
  // the list. With ids a and b, null gives a, 'b' gives b, and a vanished 'c' gives a again. The
  // result is undefined only for an empty list.
  const layout = layouts.find(({ id }) => id === chosenId) ?? layouts[0];
  if (!layout) return null;
  return (
    <View style={sheet.section}>
      <Text accessibilityRole="header" style={TYPE.section}>
        {layouts.length > 1 ? 'Схемы трассы' : 'Схема трассы'}
      </Text>
      {layouts.length > 1 ? (
        <View style={sheet.wrap}>
          {layouts.map(({ id, name }) => (
            <Tap
              key={id}
              accessibilityLabel={name}
              accessibilityState={{ selected: id === layout.id }}
              aria-pressed={id === layout.id}
              onPress={() => setChosenId(id)}
              style={[sheet.choice, id === layout.id && sheet.selected]}
            >
              <Text style={TYPE.body}>{name}</Text>
            </Tap>
          ))}
        </View>
      ) : null}
      <Schema key={`${layout.id} ${layout.image?.cacheKey}`} layout={layout} />
      {layout.facts.length > 0 ? (
        <View style={sheet.wrap}>
          {layout.facts.map(({ label, value }) => (
            <View key={label} style={sheet.tile}>
              <Text style={TYPE.caption}>{label}</Text>
              <Text selectable style={TYPE.section}>
                {value}
              </Text>
            </View>
          ))}
        </View>
      ) : null}
      <ListPanel>
        {layout.links.map(({ label, url }) => (
          <LinkRow
            key={label}
            title={`${label} ↗`}
            label={label}
            arrow={false}
            onPress={() => void openPlaceWebsite(url)}
          />
        ))}
        <LinkRow
          title="Источник: Мототрек ↗"
          arrow={false}
          label="Открыть источник в Мототреке"
          onPress={() => void openPlaceWebsite(layout.sourceUrl)}
        />
      </ListPanel>
      <Text style={TYPE.caption}>
        {`Сведения${observedOn(layout)}. Схема и условия могли измениться.`}
      </Text>
    </View>
  );
}

/**
 * Turns year-month-day into day.month.year by reversing the parts between the hyphens. The leading
 * space belongs to the result, so that without a date the sentence closes as "Сведения." with no
 * gap before the full stop.
 */
const observedOn = ({ observedAt }: PlaceLayout) =>
  observedAt ? ` на ${observedAt.split('-').reverse().join('.')}` : '';

/**
 * The parent keys this component by layout id and image `cacheKey`. Another drawing, or a new
 * picture for the same one, therefore mounts it afresh, and `open` starts as false again.
 */
function Schema({ layout: { image, name } }: { layout: PlaceLayout }) {
  const [open, setOpen] = useState(false);
  // Comes after `useState` because hooks must run in the same order on each render. Without an
  // image there is no button for the full screen either.
  if (!image) return <Text style={TYPE.caption}>Изображение схемы недоступно</Text>;
  return (
    <>
      <View style={sheet.preview}>
        <SchemaImage image={image} name={name} />
      </View>
      <Button
        title="На весь экран"
        accessibilityLabel={`Открыть схему: ${name}`}
        icon="enlarge"
        kind="secondary"
        onPress={() => setOpen(true)}
      />
      <OverlayPresence>
        {open && <SchemaViewer image={image} name={name} onClose={() => setOpen(false)} />}
      </OverlayPresence>
    </>
  );
}

/**
 * Two tiles of 45% fit in a row and a third would need 135%, so it wraps. `flexGrow` then lets a
 * pair fill the rest of the row, and a single last tile take the whole width.
 */
const sheet = StyleSheet.create({
  section: { gap: SPACE.m },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  choice: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.pill,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  selected: { borderColor: COLORS.accent },
  preview: {
    height: 250,
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    backgroundColor: COLORS.surface,
  },
  tile: {
    flexGrow: 1,
    flexBasis: '45%',
    gap: 2,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
});
