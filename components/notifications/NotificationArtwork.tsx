import { Image } from 'expo-image';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { COLORS } from '@/lib/config/palette';
import type { SocialNotification } from '@/lib/notifications/inbox';

const ICONS: Readonly<Record<string, IconName>> = {
  app_support: 'messages',
  club_chat: 'messages',
  dm: 'messages',
  event_chat: 'messages',
  rider_recommendation: 'compass',
  guide: 'compass',
  discovery: 'compass',
  weekend_races: 'calendar',
  invitation: 'calendar',
  changed: 'calendar',
  restored: 'calendar',
  club_invite: 'riders',
  club_request: 'riders',
  club_decision: 'riders',
  group_invitation: 'riders',
  friend_request: 'addRider',
  friend_accepted: 'addRider',
  cancelled: 'close',
  race_cancelled: 'flag',
  group_sos: 'emergency',
  group_resolved: 'check',
};

const SIZE = 48;
const SMALL_SIZE = 22;

function iconOf(kind: string): IconName {
  return Object.hasOwn(ICONS, kind) ? ICONS[kind]! : 'bell';
}

/** Who or what an entry is about. Silent: the row says it in words. */
export function NotificationArtwork({ item }: { item: SocialNotification }) {
  const photo = item.avatar_url?.trim() ?? '';
  return <Artwork key={`${item.id} ${photo}`} kind={item.kind} photo={photo} />;
}

function Artwork({ kind, photo }: { kind: string; photo: string }) {
  const [hasFailed, setHasFailed] = useState(false);
  const isEmergency = kind === 'group_sos';
  const icon = iconOf(kind);
  const color = isEmergency ? COLORS.danger : COLORS.text;
  const hasPhoto = photo.startsWith('https://') && !hasFailed;
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[sheet.badge, isEmergency && sheet.emergency]}
    >
      {hasPhoto ? (
        <>
          <Image
            source={photo}
            contentFit="cover"
            cachePolicy="memory-disk"
            transition={0}
            onError={() => setHasFailed(true)}
            style={sheet.photo}
          />
          <View style={sheet.small}>
            <Icon name={icon} size={13} color={color} />
          </View>
        </>
      ) : (
        <Icon name={icon} size={22} color={color} />
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  badge: {
    width: SIZE,
    height: SIZE,
    borderRadius: SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  emergency: { backgroundColor: '#392122' },
  photo: { width: SIZE, height: SIZE, borderRadius: SIZE / 2 },
  small: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    width: SMALL_SIZE + 4,
    height: SMALL_SIZE + 4,
    borderRadius: SMALL_SIZE / 2 + 2,
    borderWidth: 2,
    borderColor: COLORS.surface,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
});
