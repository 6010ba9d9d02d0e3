import { router, type Href } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { RaceCard } from '@/components/races/RaceCard';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { unbroken } from '@/components/ui/unbroken';
import { COLORS } from '@/lib/config/palette';
import type { AttendanceRow } from '@/lib/events/attendance';
import { itemIsPast } from '@/lib/events/discovery';
import type { DiscoveryItem } from '@/lib/events/discoveryItem';
import { useNow } from '@/lib/time/useNow';

import { EventCard } from './EventCard';
import { useSingleNavigation } from './useSingleNavigation';

interface DiscoveryCardProps {
  item: DiscoveryItem;
  attendance?: AttendanceRow;
  /** Just before another screen opens. */
  onOpen?: () => void;
}

function distanceText({ distanceKm, approximate }: DiscoveryItem): string | null {
  if (distanceKm === undefined) return null;
  const distance = distanceKm < 1 ? '< 1' : Math.round(distanceKm).toLocaleString('ru-RU');
  return `${approximate ? 'Примерно ' : ''}${distance} км по прямой${approximate ? ' · ориентир места' : ''}`;
}

function isOnMap(item: DiscoveryItem, now: number): boolean {
  if (!item.point || itemIsPast(item, now)) return false;
  return item.source === 'race' || ['published', 'cancelled'].includes(item.event.status);
}

/** A race or an event of riders: its card, how far it is, and the way to the map. */
export function DiscoveryCard({ item, attendance, onOpen }: DiscoveryCardProps) {
  const navigate = useSingleNavigation();
  const go = (href: Href) =>
    navigate(() => {
      onOpen?.();
      router.push(href);
    });
  const distance = distanceText(item);
  const isShownOnMap = isOnMap(item, useNow('minute'));
  const params = item.source === 'race' ? { raceId: item.race.id } : { eventId: item.event.id };
  return (
    <View style={sheet.item}>
      {distance ? <Text style={TYPE.caption}>{unbroken(distance)}</Text> : null}
      <View style={sheet.card}>
        {item.source === 'race' ? (
          <RaceCard
            race={item.race}
            attendance={attendance}
            onPress={() => go(`/race/${item.race.id}`)}
          />
        ) : (
          <EventCard
            event={item.event}
            attendance={attendance}
            onPress={() => go(`/event/${item.event.id}`)}
          />
        )}
        {isShownOnMap ? (
          <Tap
            accessibilityLabel={`Показать на карте: ${item.title}`}
            onPress={() => go({ pathname: '/(tabs)/map', params })}
            style={sheet.map}
          >
            <Icon name="map" size={18} color={COLORS.accent} />
            <Text style={sheet.mapText}>Показать на карте</Text>
          </Tap>
        ) : null}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  item: { gap: SPACE.xs },
  card: { borderRadius: RADIUS.card, overflow: 'hidden', backgroundColor: COLORS.surface },
  map: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    marginHorizontal: SPACE.l,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  mapText: { ...TYPE.strong, color: COLORS.accent },
});
