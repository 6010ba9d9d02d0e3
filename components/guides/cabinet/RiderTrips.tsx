/*
 * Shows the account's own side of the dashboard: its applications to trips and its requests to
 * guides, each with a hint when the list is empty. Both lists are filtered from the same data
 * before the components of `cards` draw them.
 */
import { useRouter } from 'expo-router';
import { Text } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Section } from '@/components/ui/Section';
import { TYPE } from '@/components/ui/tokens';
import type { GuideDashboard } from '@/lib/guides/records';

import { Applications, Requests } from './cards';

/** What the rider has agreed on with guides, or still talks about. */
export function RiderTrips({ account, data }: { account: string; data: GuideDashboard }) {
  const router = useRouter();
  // The empty hint depends on the filtered list, so applications of other profiles don't suppress
  // it.
  const applications = data.applications.filter(({ profile_id: rider }) => rider === account);
  // A request counts as the rider's own when its guide is someone else; the client isn't compared.
  const requests = data.requests.filter(({ guide_id: guide }) => guide !== account);
  return (
    <>
      <Section title="Мои поездки и заявки">
        <Applications applications={applications} />
        {applications.length === 0 ? (
          <Text style={TYPE.caption}>Здесь появятся ваши заявки и подтверждённые поездки.</Text>
        ) : null}
      </Section>
      <Button title="Найти гида" icon="compass" onPress={() => router.push('/guides')} />
      <Section title="Запросы на свои даты">
        <Requests requests={requests} />
        {requests.length === 0 ? (
          <Text style={TYPE.caption}>
            Можно договориться с гидом о маршруте для себя или своей компании.
          </Text>
        ) : null}
      </Section>
    </>
  );
}
