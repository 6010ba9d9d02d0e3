/*
 * Turns a guide record into a moderation card, a one-line caption or nothing. The texts come from
 * profileStatus, while the choice among the three outcomes is made here from state, suspended and
 * hidden.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { profileStatus } from '@/lib/guides/profileRules';
import type { GuideRecord } from '@/lib/guides/records';

/** Where the guide's own profile stands with the moderators. */
export function ProfileStatus({ guide }: { guide: GuideRecord }) {
  const { state, suspended, hidden, note, data } = guide;
  const { title, detail, visibility } = profileStatus(guide);
  // Approval alone does not end the matter: an approved guide who is suspended falls through to
  // the card. Approved, not suspended and not hidden gives null.
  if (state === 'approved' && !suspended) {
    return hidden ? <Text style={TYPE.caption}>Анкета скрыта из каталога.</Text> : null;
  }
  return (
    <Card>
      <Text accessibilityRole="header" style={TYPE.title}>
        {title}
      </Text>
      {note && (suspended || state === 'changes' || state === 'draft') ? (
        <View style={sheet.note}>
          <Text style={TYPE.body}>{note}</Text>
        </View>
      ) : null}
      <Text style={TYPE.caption}>{detail}</Text>
      {data ? <Text style={TYPE.caption}>{visibility}</Text> : null}
    </Card>
  );
}

const sheet = StyleSheet.create({
  note: { paddingLeft: SPACE.m, borderLeftWidth: 3, borderLeftColor: COLORS.accent },
});
