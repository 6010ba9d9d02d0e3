/*
 * Puts tappable text labels on the ride map: one for each marker of group members, which may stand
 * for several people at once, and one for each SOS call. Both lists turn their data into the
 * shared MapLabel and hand a tap back to the parent with the member ids or the call. Nothing is
 * stored here, so a position turns old on screen only when the parent passes a later now.
 */
import { StyleSheet, Text } from 'react-native';

import { MarkerView } from '@/components/map/MarkerView';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Coordinate } from '@/lib/geo/coordinate';
import { isPositionOld, type MemberMarker } from '@/lib/recording/groupPresentation';

interface MemberMarkersProps {
  markers: readonly MemberMarker[];
  now: number;
  onPress: (memberIds: string[]) => void;
}

/** The others of the ride's group. */
export function MemberMarkers({ markers, now, onPress }: MemberMarkersProps) {
  return markers.map(({ coordinate, members }) => {
    // The joined ids are also the React key, so a marker whose members change is mounted anew.
    const ids = members.map(({ id }) => id);
    const name = members[0]?.name ?? '';
    // One fresh position is enough to keep the mark off: two members who are both old read "👥 2 ·
    // давно", with one of them fresh just "👥 2".
    const isOld = members.every((member) => isPositionOld(member, now));
    return (
      <MapLabel
        key={ids.join(':')}
        coordinate={coordinate}
        label={members.length > 1 ? `Рядом ${members.length} участников` : `Участник ${name}`}
        text={`${members.length > 1 ? `👥 ${members.length}` : name}${isOld ? ' · давно' : ''}`}
        onPress={() => onPress(ids)}
      />
    );
  });
}

export interface SosCall {
  id: string;
  coordinate: Coordinate;
  /** Who calls for help. */
  text: string;
}

interface SosMarkersProps {
  calls: readonly SosCall[];
  onPress: (call: SosCall) => void;
}

export function SosMarkers({ calls, onPress }: SosMarkersProps) {
  return calls.map((call) => (
    <MapLabel
      key={call.id}
      urgent
      coordinate={call.coordinate}
      label="Показать местоположение SOS"
      text={call.text}
      onPress={() => onPress(call)}
    />
  ));
}

interface MapLabelProps {
  coordinate: Coordinate;
  label: string;
  text: string;
  urgent?: boolean;
  onPress: () => void;
}

/**
 * Labels may overlap one another and the rider's own puck, so that none is hidden when they crowd
 * together.
 */
function MapLabel({ coordinate, label, text, urgent = false, onPress }: MapLabelProps) {
  return (
    <MarkerView coordinate={coordinate} allowOverlap allowOverlapWithPuck>
      <Tap
        accessibilityLabel={label}
        onPress={onPress}
        style={[sheet.label, urgent && sheet.urgent]}
      >
        <Text numberOfLines={1} style={[TYPE.strong, urgent && sheet.urgentText]}>
          {text}
        </Text>
      </Tap>
    </MarkerView>
  );
}

const sheet = StyleSheet.create({
  label: {
    minHeight: TARGET.least,
    maxWidth: 200,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: RADIUS.pill,
    borderWidth: 2,
    borderColor: COLORS.text,
    backgroundColor: COLORS.surface,
  },
  urgent: { backgroundColor: COLORS.danger },
  // White on this red would be too faint in the sun.
  urgentText: { fontWeight: '700', color: COLORS.background },
});
