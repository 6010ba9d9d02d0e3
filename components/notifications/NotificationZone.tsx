import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { HomeAreaSheet } from '@/components/events/HomeAreaSheet';
import { Action } from '@/components/ui/Action';
import { Choice } from '@/components/ui/Choice';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { EventHomeArea } from '@/lib/events/homeArea';
import { useEventHomeArea } from '@/lib/events/homeAreaState';
import { saveHomeArea } from '@/lib/events/homeAreaStore';
import type { NotificationPreferences } from '@/lib/notifications/notificationPreferences';

type Disciplines = NotificationPreferences['disciplines'];

const DISCIPLINES = [
  { key: 'enduro', label: 'Эндуро' },
  { key: 'mx', label: 'Мотокросс' },
] as const;

function zoneText(area: EventHomeArea | null): string {
  if (!area) return 'Место пока не выбрано';
  const extent = area.latitude === null ? 'весь регион' : `радиус ${area.radiusKm} км`;
  return `${area.city || area.region} · ${extent}`;
}

interface NotificationZoneProps {
  owner: string;
  disciplines: Disciplines;
  disabled: boolean;
  onChange: (disciplines: Disciplines) => void;
}

/** Which new outings and races the rider hears of: where, and of which kind. */
export function NotificationZone({
  owner,
  disciplines,
  disabled,
  onChange,
}: NotificationZoneProps) {
  const router = useRouter();
  const [choosing, setChoosing] = useState(false);
  const home = useEventHomeArea();
  const isOwn = home.ownerId === owner;
  const homeArea = isOwn ? home.homeArea : null;
  return (
    <>
      <View style={sheet.zone}>
        <View style={sheet.texts}>
          <Text style={TYPE.caption}>Зона уведомлений</Text>
          <Text style={TYPE.strong}>{zoneText(homeArea)}</Text>
        </View>
        <Action
          title="Изменить"
          accessibilityLabel="Изменить зону уведомлений"
          disabled={!isOwn || !home.hydrated}
          onPress={() => setChoosing(true)}
        />
      </View>
      <View style={sheet.choices}>
        {DISCIPLINES.map(({ key, label }) => {
          const selected = disciplines.includes(key);
          const others = disciplines.filter((discipline) => discipline !== key);
          return (
            <Choice
              key={key}
              many
              label={label}
              accessibilityLabel={`Уведомления: ${label}`}
              selected={selected}
              // One always stays: no discipline at all is what the switch is for.
              disabled={disabled || (selected && others.length === 0)}
              onPress={() => onChange(selected ? others : [...disciplines, key])}
            />
          );
        })}
      </View>
      <OverlayPresence>
        {choosing ? (
          <HomeAreaSheet
            homeArea={homeArea}
            owner={owner}
            onSave={(area) => saveHomeArea(owner, area)}
            onClose={() => setChoosing(false)}
            onLogin={() => router.push('/(auth)/login')}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}

const sheet = StyleSheet.create({
  zone: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1, gap: 2 },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
});
