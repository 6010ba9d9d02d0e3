import { useLocalSearchParams } from 'expo-router';
import { StyleSheet, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { isUuid } from '@/lib/backend/uuid';
import { COLORS } from '@/lib/config/palette';
import type { Invitee } from '@/lib/events/eventEditor';

import { EventForm } from './form/EventForm';

type CreateEventParams = {
  inviteeId?: string;
  inviteeName?: string;
  club?: string;
  invitationOwner?: string;
};

function inviteeOf({ inviteeId: id, inviteeName = '' }: CreateEventParams): Invitee | undefined {
  return isUuid(id) ? { id, name: inviteeName.trim().slice(0, 100) || 'Райдер' } : undefined;
}

export function CreateEventScreen() {
  const params = useLocalSearchParams<CreateEventParams>();
  return (
    <View style={sheet.screen}>
      <AppHeader title="Новый выезд" showBack showActions={false} />
      <EventForm
        initialInvitee={inviteeOf(params)}
        initialClub={isUuid(params.club) ? params.club : undefined}
        invitationOwner={params.invitationOwner}
      />
    </View>
  );
}

const sheet = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLORS.background } });
