import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Race } from '@/lib/races/race';

import { RaceLink } from './RaceLink';
import { RaceSection } from './RaceSection';

interface RaceParticipationProps {
  race: Race;
  /** Neither over nor cancelled. */
  isOpen: boolean;
  onOpenUrl: (url: string) => void;
}

const REGISTRATION = {
  web_form: { title: 'Регистрация', hint: 'Откроется страница регистрации вне VELQ.' },
  platform_app_instructions: {
    title: 'Условия участия',
    hint: 'Способ подачи заявки и требования — на странице гонки.',
  },
} as const;

/** What taking part costs, how to sign up, for whom it is and what riders find there. */
export function RaceParticipation({ race, isOpen, onOpenUrl }: RaceParticipationProps) {
  const {
    entry_fee: fee,
    registration_url: url,
    registration_kind: kind,
    classes,
    amenities,
  } = race;
  const registration = isOpen && url && kind ? { ...REGISTRATION[kind], url } : null;
  return (
    <>
      <RaceSection title="Стоимость участия" icon="ticket">
        {fee ? (
          <Card>
            <Text style={sheet.fee}>{fee.summary}</Text>
            {fee.details.map((line, index) => (
              <Text key={index} style={TYPE.body}>
                {line}
              </Text>
            ))}
            <RaceLink
              title="Условия и сроки взноса"
              label="Открыть источник стоимости участия"
              onPress={() => onOpenUrl(fee.source_url)}
            />
          </Card>
        ) : (
          <Text style={sheet.quiet}>Взнос пока не опубликован.</Text>
        )}
      </RaceSection>
      {registration ? (
        <View style={sheet.registration}>
          <Button
            title={registration.title}
            endIcon="outward"
            style={sheet.register}
            onPress={() => onOpenUrl(registration.url)}
          />
          <Text style={sheet.hint}>{registration.hint}</Text>
        </View>
      ) : null}
      {classes.length > 0 ? (
        <RaceSection title="Классы участников">
          <View style={sheet.chips}>
            {classes.map((name, index) => (
              <Text key={index} style={sheet.chip}>
                {name}
              </Text>
            ))}
          </View>
        </RaceSection>
      ) : null}
      {amenities.length > 0 ? (
        <RaceSection title="На площадке">
          <View style={sheet.amenities}>
            {amenities.map((name, index) => (
              <View key={index} style={sheet.amenity}>
                <Icon name="check" size={18} color={COLORS.success} />
                <Text style={sheet.amenityText}>{name}</Text>
              </View>
            ))}
          </View>
        </RaceSection>
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  fee: { ...TYPE.screen, fontWeight: '700' },
  quiet: { ...TYPE.body, color: COLORS.textSecondary },
  registration: { gap: SPACE.s },
  register: { minHeight: 54 },
  hint: { ...TYPE.caption, textAlign: 'center' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  chip: {
    ...TYPE.body,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.pill,
    overflow: 'hidden',
    backgroundColor: COLORS.surface,
  },
  amenities: { gap: SPACE.s },
  amenity: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  amenityText: { ...TYPE.body, flex: 1 },
});
