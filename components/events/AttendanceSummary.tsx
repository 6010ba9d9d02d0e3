import { StyleSheet, Text, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { AttendanceRow } from '@/lib/events/attendance';

interface AttendanceSummaryProps {
  value: AttendanceRow | undefined;
  /** Nobody can take part any more. */
  past?: boolean;
}

/** Who goes: the rider, how many, and which friends. Nothing until it is known. */
export function AttendanceSummary({ value, past = false }: AttendanceSummaryProps) {
  if (!value) return null;
  const { going, managed, count, friend_count: friendCount, friends } = value;
  const own = past ? 'Вы планировали поехать' : 'Вы едете ✓';
  const who = managed ? 'Подтверждено мест' : past ? 'Отметились' : 'Едут';
  return (
    <View style={sheet.summary}>
      <Text style={sheet.text}>
        {going ? <Text style={sheet.own}>{own}</Text> : null}
        {`${going ? ' · ' : ''}${who}: ${count}`}
        {friendCount ? ` · Друзей: ${friendCount}` : ''}
      </Text>
      {friends.length > 0 ? (
        <View style={sheet.friends}>
          <View style={sheet.pictures}>
            {friends.map(({ profile_id: id, name, avatar_url: uri }, index) => (
              <View key={id} accessible accessibilityLabel={name} style={index > 0 && sheet.next}>
                <Avatar uri={uri} name={name} size={28} initials={1} accessibilityLabel={name} />
              </View>
            ))}
          </View>
          <Text style={sheet.names}>{friends.map(({ name }) => name).join(', ')}</Text>
        </View>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  summary: { gap: SPACE.s },
  text: { ...TYPE.body, ...TABULAR, color: COLORS.textSecondary },
  own: { fontWeight: '600', color: COLORS.success },
  friends: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  pictures: { flexDirection: 'row' },
  next: { marginLeft: -SPACE.s },
  names: { ...TYPE.body, flex: 1 },
});
