/*
 * Shows what identifies a ride, namely its kind, start and motorcycle, and separately whether it
 * has reached the server. `RideHeading` reads the ride and the motorcycles in the auth store,
 * while `RideStorage` follows the upload through `useIsUploaded` and changes its text when that
 * does.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { LocalSession } from '@/lib/db/localSession';
import { motorcycleName } from '@/lib/motorcycles/motorcycle';
import { useAuthStore } from '@/lib/signIn/authStore';

import { useIsUploaded } from './useIsUploaded';

/**
 * The partial type makes a lookup possibly undefined, so a ride type not listed here falls back to
 * "Заезд" in the heading.
 */
const TITLES: Partial<Record<string, string>> = { enduro: 'Эндуро', free: 'Свободный заезд' };

/**
 * The language is fixed to Russian, but the time zone is the phone's own, so the same ride can
 * show another hour after travel.
 */
function formatStart(startedAt: string): string {
  return new Date(startedAt).toLocaleString('ru-RU', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });
}

/** What kind of ride it was, when, and on what. */
export function RideHeading({ ride }: { ride: LocalSession }) {
  return (
    <View style={sheet.heading}>
      <Text accessibilityRole="header" style={TYPE.screen}>
        {TITLES[ride.type] ?? 'Заезд'}
      </Text>
      <Text style={TYPE.body}>{formatStart(ride.startedAt)}</Text>
      <Motorcycle ride={ride} />
    </View>
  );
}

function Motorcycle({ ride }: { ride: LocalSession }) {
  // Both the id and the owner must match, so a motorcycle of another account is not named. `find`
  // hands back the stored object itself, which keeps the selector's result the same until the
  // store changes.
  const motorcycle = useAuthStore(({ motorcycles }) =>
    motorcycles.find(
      ({ id, profile_id: owner }) => id === ride.motorcycleId && owner === ride.ownerId,
    ),
  );
  if (!motorcycle) return null;
  return (
    <View style={sheet.line}>
      <Icon name="motorcycle" size={18} color={COLORS.textSecondary} />
      <Text style={sheet.lineText}>{motorcycleName(motorcycle)}</Text>
    </View>
  );
}

/** Whether the ride is safe. */
export function RideStorage({ ride }: { ride: LocalSession }) {
  const isUploaded = useIsUploaded(ride);
  // The shorter text keeps the room of the longer one: the rider is reading what comes below.
  const [minHeight, setMinHeight] = useState(0);
  // The measured height becomes the minimum for the next layout, so the row can grow but not
  // shrink while it is mounted. If the waiting text takes two lines and the final one takes one,
  // the row stays two lines high.
  return (
    <View
      accessibilityLiveRegion="polite"
      onLayout={({ nativeEvent: { layout } }) => setMinHeight(layout.height)}
      style={[sheet.line, { minHeight }]}
    >
      <Icon
        name={isUploaded ? 'uploaded' : 'uploading'}
        size={18}
        color={isUploaded ? COLORS.success : COLORS.warning}
      />
      <Text style={sheet.lineText}>
        {isUploaded
          ? 'Заезд сохранён и синхронизирован'
          : 'Заезд сохранён на телефоне · ожидает синхронизации'}
      </Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  heading: { gap: SPACE.xs },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  lineText: { ...TYPE.caption, flexShrink: 1 },
});
