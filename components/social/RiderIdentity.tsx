/*
 * Draws one rider as a row of a list, from as many fields as the list happens to have. Only the
 * name is required, and what is missing or null is replaced by a fallback or left out. The avatar
 * and the texts form one touch area that opens the profile. The caller's controls stand beside it
 * or below it, outside that area, so pressing them does not open the profile.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { StartNumber } from '@/components/account/StartNumber';
import { Avatar } from '@/components/ui/Avatar';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { motorcycleName } from '@/lib/motorcycles/motorcycle';
import { DISCIPLINES } from '@/lib/profile/riderLabels';
import type { RiderProfile } from '@/lib/social/riderApi';

/**
 * The profile fields that a list may lack. The type below lets them be absent or null, so the row
 * has to handle both.
 */
type Detail = 'avatar_url' | 'city' | 'disciplines' | 'motorcycles' | 'start_number';

type ListedRider = Pick<RiderProfile, 'name'> & {
  [Field in Detail]?: RiderProfile[Field] | null;
} & {
  /** As this phone's address book has the rider. */
  contactName?: string | null;
};

interface RiderIdentityProps {
  rider: ListedRider;
  onOpen: () => void;
  /** What the list can do with this rider, at the end of the row. */
  children?: ReactNode;
  /** The same where it takes a line of its own, under the row. */
  below?: ReactNode;
}

/** A rider in a list: who it is, where from, on which motorcycle. */
export function RiderIdentity({ rider, onOpen, children, below }: RiderIdentityProps) {
  const { name, avatar_url: photo, city, contactName } = rider;
  // An empty string, not null, because the label for screen readers joins it into a template. With
  // '' the added part is '' as well, where null would be read out as a word. With 7 the label ends
  // in the start number 7.
  const startNumber = rider.start_number ?? '';
  // A code without a label is shown as it is. No disciplines make an empty string, which is
  // filtered out of the line with the city, so that no lone dot remains.
  const riding = (rider.disciplines ?? []).map((code) => DISCIPLINES[code] ?? code).join(' / ');
  const motorcycles = rider.motorcycles ?? [];
  // The primary motorcycle, or else the first one. An empty list gives undefined, and the line is
  // left out.
  const motorcycle = motorcycles.find((one) => one.is_primary) ?? motorcycles[0];
  // The name from the address book is shown only where it tells something new: Вера с дачи is
  // added for a rider called Вера, but Вера would not be.
  return (
    <View style={sheet.row}>
      <View style={sheet.line}>
        <Tap
          accessibilityLabel={`Открыть профиль: ${name}${startNumber && `, стартовый номер ${startNumber}`}`}
          onPress={onOpen}
          style={sheet.identity}
        >
          <Avatar uri={photo} name={name} size={50} />
          <View style={sheet.texts}>
            <Text numberOfLines={1} style={TYPE.title}>
              {name}
            </Text>
            <Text numberOfLines={1} style={sheet.place}>
              {[city, riding].filter(Boolean).join(' · ') || 'Место не указано'}
            </Text>
            {motorcycle ? (
              <Text numberOfLines={1} style={TYPE.caption}>
                {motorcycleName(motorcycle)}
              </Text>
            ) : null}
            {contactName && contactName !== name ? (
              <Text numberOfLines={1} style={TYPE.caption}>
                В контактах: {contactName}
              </Text>
            ) : null}
          </View>
          <StartNumber value={startNumber} compact />
        </Tap>
        {children}
      </View>
      {below}
    </View>
  );
}

/**
 * The texts take the width that the avatar and the start number leave. As they may shrink, a long
 * name is cut to its one line and does not push the number out.
 */
const sheet = StyleSheet.create({
  row: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: COLORS.border },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  identity: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    minHeight: 84,
    paddingVertical: SPACE.m,
  },
  texts: { flex: 1, minWidth: 0 },
  place: { ...TYPE.caption, color: COLORS.text },
});
