/*
 * Lists the management pages of a club, each opened with the club's id. The role is checked only
 * for the ownership row, so the caller decides who sees the section at all.
 */
import { useRouter } from 'expo-router';

import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { Section } from '@/components/ui/Section';
import type { ClubSnapshot } from '@/lib/clubs/clubApi';

/** The way to all that the owner and administrators take care of. */
export function ClubManagement({ club: { id, role, requests } }: { club: ClubSnapshot }) {
  const router = useRouter();
  // Returns a handler instead of navigating, so open('/club/edit') can be given to onPress while
  // rendering.
  const open = (pathname: '/club/requests' | '/club/edit' | '/club/settings') => () =>
    router.push({ pathname, params: { id } });
  return (
    <Section title="Управление">
      <ListPanel>
        <ListRow
          icon="mail"
          title={`Заявки и приглашения · ${requests.length}`}
          onPress={open('/club/requests')}
        />
        <ListRow icon="edit" title="Редактировать клуб" onPress={open('/club/edit')} />
        {role === 'owner' ? (
          <ListRow icon="settings" title="Владение и настройки" onPress={open('/club/settings')} />
        ) : null}
      </ListPanel>
    </Section>
  );
}
