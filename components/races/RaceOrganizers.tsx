import { StyleSheet, Text, View } from 'react-native';

import type { IconName } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Race, RaceContact } from '@/lib/races/race';
import { contactUrl } from '@/lib/races/raceLinks';

import { RaceLink, RaceLinkCard } from './RaceLink';
import { RaceSection } from './RaceSection';

const CONTACTS: Record<RaceContact['kind'], { icon: IconName; action: string }> = {
  phone: { icon: 'phone', action: 'Позвонить' },
  email: { icon: 'mail', action: 'Написать письмо' },
  telegram: { icon: 'messages', action: 'Открыть в Telegram' },
  vk: { icon: 'messages', action: 'Открыть ВКонтакте' },
  website: { icon: 'external', action: 'Открыть сайт' },
};

interface RaceOrganizersProps {
  race: Race;
  onOpenUrl: (url: string) => void;
}

export function RaceOrganizers({ race, onOpenUrl }: RaceOrganizersProps) {
  return (
    <RaceSection title="Организаторы" icon="rider">
      {race.organizer ? <Text style={TYPE.body}>{race.organizer}</Text> : null}
      {race.contacts.length > 0 ? (
        <View style={sheet.contacts}>
          {race.contacts.map((contact, index) => {
            const { icon, action } = CONTACTS[contact.kind];
            const url = contactUrl(contact);
            return (
              <RaceLinkCard
                key={`${contact.kind} ${index}`}
                icon={icon}
                title={contact.label}
                detail={contact.value}
                action={url ? action : undefined}
                label={`${action}: ${contact.label}`}
                onPress={url ? () => onOpenUrl(url) : undefined}
              />
            );
          })}
        </View>
      ) : (
        <View>
          <Text style={sheet.quiet}>Контакты уточняются.</Text>
          <RaceLink
            title="Проверить в анонсе"
            label="Уточнить контакты организаторов в источнике"
            onPress={() => onOpenUrl(race.source_url)}
          />
        </View>
      )}
    </RaceSection>
  );
}

const sheet = StyleSheet.create({
  contacts: { gap: SPACE.s },
  quiet: { ...TYPE.body, color: COLORS.textSecondary },
});
