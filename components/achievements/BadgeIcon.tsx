/*
 * Draws a badge's picture on top of a built-in icon that gives way once the picture has loaded.
 * The outer component resolves the picture, and the inner one keeps its loading state, which
 * decides which of the two layers is rendered.
 */
import { Image } from 'expo-image';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import type { Badge } from '@/lib/achievements/achievementSnapshot';
import { badgePicture } from '@/lib/achievements/badgePicture';
import { COLORS } from '@/lib/config/palette';

import { GOLD } from './medals';

/**
 * Names that aren't listed fall back to the award. The lookup accepts own keys only, so a name
 * such as "toString" can't pick up an inherited member.
 */
const ICONS: Record<string, IconName> = {
  award: 'award',
  zap: 'zap',
  'map-pin': 'place',
  target: 'target',
  clock: 'clock',
  sun: 'sun',
};

interface BadgeIconProps {
  badge: Pick<Badge, 'icon' | 'iconUrl' | 'earned'>;
  size?: number;
}

/** A badge's picture; its built-in icon shows until the picture has loaded, and without one. */
export function BadgeIcon({ badge, size = 28 }: BadgeIconProps) {
  const picture = badgePicture(badge.iconUrl);
  // The key mounts the inner component anew when the picture changes. Without it, an error of the
  // old picture would keep the new one from being tried.
  return <BadgeIconImage key={picture} badge={badge} picture={picture} size={size} />;
}

function BadgeIconImage({
  badge,
  picture,
  size,
}: Required<BadgeIconProps> & { picture: string | null }) {
  const [state, setState] = useState<'loading' | 'ready' | 'error'>('loading');
  const shown = picture !== null && state === 'ready';
  // The picture has to be mounted to load, so it waits at opacity 0 above the icon. Once ready it
  // is opaque for an earned badge and faded to 0.4 for one still to be earned.
  const opacity = shown ? (badge.earned ? 1 : 0.4) : 0;
  return (
    <View style={{ width: size, height: size }}>
      {shown ? null : (
        <Icon
          name={Object.hasOwn(ICONS, badge.icon) ? ICONS[badge.icon]! : 'award'}
          size={size}
          color={badge.earned ? GOLD : COLORS.textSecondary}
        />
      )}
      {picture !== null && state !== 'error' ? (
        <Image
          source={picture}
          contentFit="contain"
          cachePolicy="memory-disk"
          aria-hidden
          importantForAccessibility="no-hide-descendants"
          onLoad={() => setState('ready')}
          onError={() => setState('error')}
          style={[StyleSheet.absoluteFill, { opacity }]}
        />
      ) : null}
    </View>
  );
}
