/*
 * Stacks the messages that lie over the ride map: a failed map load with its retry, the notes
 * handed in, and a panel with the group members picked on the map. The picked members and the time
 * used to judge their positions come from the group object, which also takes the changes: closing
 * the panel selects nobody, and a tap on a row asks it to show that member. No state is held here.
 */
import { ScrollView, StyleSheet, Text, View, type ViewStyle } from 'react-native';

import { MapFailure } from '@/components/map/MapFailure';
import type { MapLoading } from '@/components/map/useMapLoading';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { hasMemberPosition, memberStatus } from '@/lib/recording/groupPresentation';
import type { GroupMember } from '@/lib/recording/groups';

import { PanelHeading } from './PanelHeading';
import type { MapGroup } from './useMapGroup';

interface MapNote {
  /**
   * Also serves as the React key, so notes shown together need different texts.
   */
  text: string;
  onClose: () => void;
}

interface RecordingMapNotesProps {
  loading: MapLoading;
  notes: readonly MapNote[];
  group: MapGroup;
  /** Where they lie. */
  style: ViewStyle;
}

/** What the map has to say, and whom the rider has picked out on it. */
export function RecordingMapNotes({ loading, notes, group, style }: RecordingMapNotesProps) {
  // With nothing to say there is no container at all. The three conditions match the three blocks
  // below; a new kind of message has to be added here as well, or it stays hidden whenever it is
  // alone.
  if (notes.length === 0 && group.selected.length === 0 && !loading.hasFailed) return null;
  return (
    <View pointerEvents="box-none" style={[sheet.notes, style]}>
      {loading.hasFailed ? <MapFailure onRetry={loading.retry} /> : null}
      {notes.map((note) => (
        <MapMessage key={note.text} {...note} />
      ))}
      {group.selected.length > 0 ? (
        <SelectedMembers
          members={group.selected}
          now={group.now}
          onClose={() => group.select([])}
          onPress={group.showMember}
        />
      ) : null}
    </View>
  );
}

/** A word from the map, until it is tapped away. */
function MapMessage({ text, onClose }: MapNote) {
  // The whole message is the close button, so the label names the action and the text itself goes
  // into the hint.
  return (
    <Tap
      accessibilityLabel="Закрыть сообщение карты"
      accessibilityHint={text}
      accessibilityLiveRegion="polite"
      onPress={onClose}
      style={sheet.message}
    >
      <Text style={TYPE.body}>{`${text} ×`}</Text>
    </Tap>
  );
}

interface SelectedMembersProps {
  members: readonly GroupMember[];
  now: number;
  onClose: () => void;
  onPress: (memberId: string) => void;
}

/** Those behind the marker that the rider tapped. */
function SelectedMembers({ members, now, onClose, onPress }: SelectedMembersProps) {
  return (
    <View style={sheet.panel}>
      <PanelHeading
        title={members.length > 1 ? `Рядом · ${members.length}` : (members[0]?.name ?? '')}
        closeLabel="Закрыть участников на карте"
        onClose={onClose}
        style={sheet.heading}
      />
      <ScrollView style={sheet.list}>
        {members.map((member) => {
          // A member without a position to show keeps the row and its status, but the row cannot
          // be tapped.
          const isShown = hasMemberPosition(member, now);
          return (
            <Tap
              key={member.id}
              accessibilityLabel={`Показать на карте: ${member.name}`}
              disabled={!isShown}
              onPress={() => onPress(member.id)}
              style={sheet.member}
            >
              <Text numberOfLines={1} style={TYPE.strong}>
                {member.name}
              </Text>
              <Text style={TYPE.caption}>{memberStatus(member, now)}</Text>
            </Tap>
          );
        })}
      </ScrollView>
    </View>
  );
}

/**
 * The member list stops growing at 130 points and scrolls from there, so a large group does not
 * cover the map.
 */
const sheet = StyleSheet.create({
  notes: { position: 'absolute', gap: SPACE.s },
  message: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  panel: { borderRadius: RADIUS.card, backgroundColor: COLORS.surface },
  heading: { paddingLeft: SPACE.l },
  list: { maxHeight: 130 },
  member: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    paddingBottom: SPACE.s,
  },
});
