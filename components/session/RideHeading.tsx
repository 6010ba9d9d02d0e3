import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { LocalSession } from '@/lib/db/localSession';
import { useIsUploaded } from './useIsUploaded';

const TITLES: Partial<Record<string, string>> = { enduro: 'Эндуро', free: 'Свободный заезд' };

function formatStart(startedAt: string): string {
  return new Date(startedAt).toLocaleString('ru-RU', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });
}

/** What kind of ride it was, when, and whether it is safe. */
export function RideHeading({ ride }: { ride: LocalSession }) {
  return (
    <View style={sheet.heading}>
      <Text accessibilityRole="header" style={TYPE.screen}>
        {TITLES[ride.type] ?? 'Заезд'}
      </Text>
      <Text style={TYPE.body}>{formatStart(ride.startedAt)}</Text>
      {ride.finishedAt ? <StorageLine ride={ride} /> : null}
    </View>
  );
}

function StorageLine({ ride }: { ride: LocalSession }) {
  const isUploaded = useIsUploaded(ride);
  return (
    <View accessibilityLiveRegion="polite" style={sheet.storage}>
      <Icon
        name={isUploaded ? 'uploaded' : 'uploading'}
        size={18}
        color={isUploaded ? COLORS.success : COLORS.warning}
      />
      <Text style={sheet.storageText}>
        {isUploaded
          ? 'Заезд сохранён и синхронизирован'
          : 'Заезд сохранён на телефоне · ожидает синхронизации'}
      </Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  heading: { gap: SPACE.xs },
  storage: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s, marginTop: SPACE.xs },
  storageText: { ...TYPE.caption, flexShrink: 1 },
});
