import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { hasMemberPosition, memberStatus } from '@/lib/recording/groupPresentation';
import type { GroupMember } from '@/lib/recording/groups';

/** A word from the map, until it is tapped away. */
export function MapMessage({ text, onClose }: { text: string; onClose: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Закрыть сообщение карты"
      accessibilityHint={text}
      accessibilityLiveRegion="polite"
      onPress={onClose}
      style={sheet.message}
    >
      <Text style={TYPE.body}>{`${text} ×`}</Text>
    </Pressable>
  );
}

interface SelectedMembersProps {
  members: readonly GroupMember[];
  now: number;
  onClose: () => void;
  onPress: (memberId: string) => void;
}

/** Those behind the marker that the rider tapped. */
export function SelectedMembers({ members, now, onClose, onPress }: SelectedMembersProps) {
  return (
    <View style={sheet.panel}>
      <View style={sheet.heading}>
        <Text accessibilityRole="header" numberOfLines={1} style={sheet.title}>
          {members.length > 1 ? `Рядом · ${members.length}` : members[0]?.name}
        </Text>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Закрыть участников на карте"
          onPress={onClose}
          style={sheet.close}
        >
          <Icon name="close" size={20} />
        </Pressable>
      </View>
      <ScrollView style={sheet.list}>
        {members.map((member) => {
          const isShown = hasMemberPosition(member, now);
          return (
            <Pressable
              key={member.id}
              accessibilityRole="button"
              accessibilityLabel={`Показать на карте: ${member.name}`}
              accessibilityState={{ disabled: !isShown }}
              disabled={!isShown}
              onPress={() => onPress(member.id)}
              style={({ pressed }) => [
                sheet.member,
                !isShown && sheet.hidden,
                pressed && sheet.pressed,
              ]}
            >
              <Text numberOfLines={1} style={TYPE.strong}>
                {member.name}
              </Text>
              <Text style={TYPE.caption}>{memberStatus(member, now)}</Text>
            </Pressable>
          );
        })}
      </ScrollView>
    </View>
  );
}

const sheet = StyleSheet.create({
  message: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  panel: { borderRadius: RADIUS.card, backgroundColor: COLORS.surface },
  heading: { flexDirection: 'row', alignItems: 'center', paddingLeft: SPACE.l },
  title: { ...TYPE.title, flex: 1 },
  close: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
  },
  list: { maxHeight: 130 },
  member: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    paddingBottom: SPACE.s,
  },
  hidden: { opacity: OPACITY.disabled },
  pressed: { opacity: OPACITY.pressed },
});
