import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { RiderRow } from '@/components/ui/RiderRow';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { SocialEvent } from '@/lib/events/event';
import type { EventGroup } from '@/lib/events/eventCompany';
import { eventParticipationEnded } from '@/lib/events/eventTiming';
import { passengerSeats } from '@/lib/events/transportTexts';
import { canSendEventMessage } from '@/lib/messaging/eventChatOutbox';
import { useNow } from '@/lib/time/useNow';

import { EventChat } from './EventChat';
import { EventPersonRow } from './EventPersonRow';
import { TransportForm } from './TransportForm';

interface EventCompanyProps {
  event: SocialEvent;
  account: string;
  group: EventGroup;
  isParticipant: boolean;
  /** After the rider has changed the own transport. */
  onSaved: () => void;
}

/** What those who go to an event together know of each other. */
export function EventCompany(props: EventCompanyProps) {
  const { event, account, group, isParticipant, onSaved } = props;
  const { meeting, members, transport } = group;
  const [isListOpen, setListOpen] = useState(false);
  const [isFormOpen, setFormOpen] = useState(false);
  const now = useNow('minute');
  const isOpen = event.status === 'published' && !eventParticipationEnded(event, now);
  const own = transport.find(({ profile_id: id }) => id === account);
  const offers = transport.filter(({ mode }) => mode !== 'skip');
  const canAnswer = isParticipant && isOpen;
  return (
    <>
      <Card>
        <Text accessibilityRole="header" style={TYPE.title}>
          Место сбора
        </Text>
        <Text selectable style={TYPE.body}>
          {meeting?.meeting_details.trim() || 'Автор пока не уточнил условия встречи.'}
        </Text>
      </Card>
      {members.length > 0 ? (
        <View style={sheet.block}>
          <Button
            title={`Вся компания · ${members.length}  ${isListOpen ? '−' : '+'}`}
            kind="secondary"
            expanded={isListOpen}
            onPress={() => setListOpen(!isListOpen)}
          />
          {isListOpen ? (
            <Text style={TYPE.caption}>
              Участники с доступом к чату, включая тех, кто не публиковал «Поеду».
            </Text>
          ) : null}
          {(isListOpen ? members : []).map((member) => {
            const id = member.profile_id;
            const role = id === account ? 'Это вы' : 'Участник выезда';
            return (
              <EventPersonRow
                key={id}
                rider={member}
                detail={id === event.author_id ? 'Организатор' : role}
                status={isOpen ? 'Едет' : 'Участник'}
                confirmed={isOpen}
                transport={transport.find((row) => row.profile_id === id)}
                onPress={() => router.push(`/rider/${id}`)}
              />
            );
          })}
        </View>
      ) : null}
      {canAnswer && isFormOpen ? (
        <Card>
          <TransportForm
            key={own?.updated_at ?? 'new'}
            eventId={event.id}
            userId={account}
            value={own}
            onSaved={() => {
              setFormOpen(false);
              onSaved();
            }}
          />
        </Card>
      ) : canAnswer ? (
        <Button
          title={
            own && own.mode !== 'skip'
              ? 'Изменить транспорт'
              : 'Нужен транспорт или можете подвезти?'
          }
          kind="secondary"
          onPress={() => setFormOpen(true)}
        />
      ) : null}
      {offers.length > 0 ? (
        <Card>
          <Text accessibilityRole="header" style={TYPE.title}>
            Транспорт участников
          </Text>
          <Text style={TYPE.caption}>
            Места указаны самими участниками. Доступность уточняйте в чате.
          </Text>
          {offers.map((offer) => (
            <View key={offer.profile_id}>
              <RiderRow
                rider={
                  members.find(({ profile_id: id }) => id === offer.profile_id) ?? {
                    name: 'Райдер',
                  }
                }
                detail={
                  offer.mode === 'need'
                    ? 'Ищет перевозку мотоцикла'
                    : `Мест для мотоциклов: ${offer.bike_spaces}`
                }
                onPress={() => router.push(`/rider/${offer.profile_id}`)}
              />
              <Text style={TYPE.caption}>
                {[passengerSeats(offer), offer.note].filter(Boolean).join(' · ')}
              </Text>
            </View>
          ))}
        </Card>
      ) : null}
      <EventChat
        eventId={event.id}
        userId={account}
        members={members}
        readOnly={!canSendEventMessage(event, now)}
      />
    </>
  );
}

const sheet = StyleSheet.create({ block: { gap: SPACE.s } });
