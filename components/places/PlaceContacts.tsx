/*
 * Shows the ways to reach a place as rows in one panel, its web links first and its email last.
 * Each tap is handed to the parent's `perform`, and `disabled` comes from the parent too, so these
 * rows can be blocked while another action of the page runs.
 */
import { StyleSheet, Text, View } from 'react-native';

import { ListPanel } from '@/components/ui/ListRow';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { Place } from '@/lib/places/place';
import { openPlaceEmail, openPlaceWebsite } from '@/lib/places/placeActions';
import { placeWebLinks } from '@/lib/places/placeFacts';
import { emailUrl } from '@/lib/places/placeLinks';

import { LinkRow } from './LinkRow';
import type { PerformAction } from './usePlaceAction';

interface PlaceContactsProps {
  place: Place;
  disabled: boolean;
  perform: PerformAction;
}

export function PlaceContacts({ place, disabled, perform }: PlaceContactsProps) {
  const links = placeWebLinks(place);
  // The address counts only when `emailUrl` can make a link of it; otherwise there is no email
  // row. The row shows and passes on the plain address, not that link.
  const email = emailUrl(place.email) ? place.email : null;
  // Without this, the header would stand above an empty panel.
  if (links.length === 0 && !email) return null;
  return (
    <View style={sheet.section}>
      <Text accessibilityRole="header" style={TYPE.section}>
        На связи
      </Text>
      <ListPanel>
        {links.map(({ label, url }) => (
          <LinkRow
            key={label}
            title={label}
            disabled={disabled}
            onPress={() => perform(() => openPlaceWebsite(url))}
          />
        ))}
        {email ? (
          <LinkRow
            title={email}
            disabled={disabled}
            onPress={() => perform(() => openPlaceEmail(email))}
          />
        ) : null}
      </ListPanel>
    </View>
  );
}

const sheet = StyleSheet.create({ section: { gap: SPACE.m } });
