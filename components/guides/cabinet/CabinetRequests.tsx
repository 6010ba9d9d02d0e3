/*
 * Lists the applications and requests held in the cabinet, uncut, unlike the overview. The caption
 * gives the number still waiting for an answer.
 */
import { Text } from 'react-native';

import { Section } from '@/components/ui/Section';
import { TYPE } from '@/components/ui/tokens';

import { Applications, Requests } from './cards';
import type { CabinetProps } from './parts';

/** Everybody who wants to ride with the guide. */
export function CabinetRequests({ cabinet }: CabinetProps) {
  const { applications, requests, waiting } = cabinet;
  // The two lists are judged together: the empty text appears when both have no entries, so one
  // application is enough to remove it.
  return (
    <Section title="Заявки участников">
      <Text style={TYPE.caption}>
        {waiting > 0
          ? `Ждут вашего ответа: ${waiting}.`
          : 'Здесь вы отвечаете на запросы дат и подтверждаете участие в турах.'}
      </Text>
      <Applications applications={applications} />
      <Requests incoming requests={requests} />
      {applications.length + requests.length === 0 ? (
        <Text style={TYPE.caption}>
          Заявок пока нет. Они появятся, когда участники выберут ваш маршрут или тур.
        </Text>
      ) : null}
    </Section>
  );
}
