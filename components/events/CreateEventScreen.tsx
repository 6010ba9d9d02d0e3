import { useLocalSearchParams } from 'expo-router';
import { StyleSheet, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { isUuid } from '@/lib/backend/uuid';
import { COLORS } from '@/lib/config/palette';

import { EventAccount } from './EventAccount';
import { EventForm } from './form/EventForm';
import type { Invitee } from './form/useDraft';

type CreateEventParams = {
  inviteeId?: string;
  inviteeName?: string;
  club?: string;
  /** For whom the link was made: another rider has nobody preselected. */
  invitationOwner?: string;
};

function inviteeOf(params: CreateEventParams, accountId: string): Invitee | undefined {
  const { inviteeId: id, inviteeName = '', invitationOwner } = params;
  if (!isUuid(id) || id === accountId || invitationOwner !== accountId) return undefined;
  return { id, name: inviteeName.trim().slice(0, 100) || 'Райдер' };
}

export function CreateEventScreen() {
  const params = useLocalSearchParams<CreateEventParams>();
  return (
    <EventAccount title="Новый выезд" waiting="Загружаем форму…">
      {(accountId) => {
        const invitee = inviteeOf(params, accountId);
        return (
          <View style={sheet.screen}>
            <AppHeader title="Новый выезд" showBack showActions={false} />
            <EventForm
              key={`${accountId}:${invitee?.id}`}
              accountId={accountId}
              invitee={invitee}
              clubId={isUuid(params.club) ? params.club : undefined}
            />
          </View>
        );
      }}
    </EventAccount>
  );
}

const sheet = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLORS.background } });
