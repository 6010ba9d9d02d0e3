/*
 * Shows a race poster, with the drawn RaceGraphic in its place until the picture has loaded and
 * for good if it fails. The state starts as loading, or as error when the race has no poster, and
 * moves at most once, through the image's callbacks or the timer. The same frame is then returned
 * bare for a card, inside a button when it can be enlarged, or in a plain view.
 */
import { Image } from 'expo-image';
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { after } from '@/lib/platform/clock';
import type { Race } from '@/lib/races/race';

import { RaceGraphic, type PosterVariant } from './RaceGraphic';
import { racePosterSource } from './racePosters';

/**
 * 15 seconds. A picture still loading by then counts as failed.
 */
const PATIENCE_MS = 15_000;

interface PosterAttemptProps {
  race: Race;
  variant: PosterVariant;
  /**
   * Used only once the poster has loaded, and not for a card.
   */
  onExpand?: () => void;
}

/** One try to show the picture. Mount it anew for another one: a late picture stays hidden. */
export function PosterAttempt({ race, variant, onExpand }: PosterAttemptProps) {
  const { poster, title } = race;
  // Read from the poster at mounting only, so a race that gets its poster later needs a new mount
  // to load it. Nothing leads back to loading.
  const [state, setState] = useState<'loading' | 'loaded' | 'error'>(poster ? 'loading' : 'error');
  /** The first outcome counts. */
  const settle = (outcome: 'loaded' | 'error') =>
    setState((now) => (now === 'loading' ? outcome : now));
  // Runs the timer only while loading; the effect's cleanup is what after returns. When time is up
  // the image is unmounted, and an onLoad that still arrives changes nothing, as settle leaves a
  // decided state alone.
  useEffect(
    () => (state === 'loading' ? after(PATIENCE_MS, () => setState('error')) : undefined),
    [state],
  );
  // A card fills its frame and may crop the picture; the other variants show it whole.
  const isCard = variant === 'card';
  // Loading is announced in every variant, a failure only on a card. Without a poster the state is
  // error from the start, but the check of poster keeps the badge away; the value is then null or
  // false and nothing is drawn.
  const badge =
    state === 'loading'
      ? 'Загрузка афиши…'
      : isCard && poster && state === 'error' && 'Анонс гонки';

  // The image has to be mounted to load, so it lies over the graphic with opacity 0 until it is
  // loaded. Only fullscreen makes it accessible, with the caption or else the title as its label.
  const frame = (
    <View style={[sheet.frame, !isCard && sheet.rounded, frameStyle(variant, !!poster)]}>
      {state === 'loaded' ? null : <RaceGraphic race={race} variant={variant} />}
      {poster && state !== 'error' ? (
        <Image
          source={racePosterSource(poster.url)}
          contentFit={isCard ? 'cover' : 'contain'}
          transition={null}
          allowDownscaling={variant !== 'fullscreen'}
          accessible={variant === 'fullscreen'}
          accessibilityLabel={variant === 'fullscreen' ? poster.caption || `Афиша: ${title}` : ''}
          onLoad={() => settle('loaded')}
          onError={() => settle('error')}
          style={[StyleSheet.absoluteFill, state === 'loading' && sheet.hidden]}
        />
      ) : null}
      {badge ? (
        <View style={sheet.badge}>
          <Text style={sheet.badgeText}>{badge}</Text>
        </View>
      ) : null}
    </View>
  );
  // A card comes without a button or text of its own, even if onExpand is given.
  if (isCard) return frame;
  // While loading or after a failure there is no picture to enlarge, so the button is missing
  // then.
  if (onExpand && state === 'loaded') {
    return (
      <Tap accessibilityLabel="Открыть афишу на весь экран" onPress={onExpand}>
        {frame}
        <View style={sheet.expand}>
          <Icon name="enlarge" size={18} color={COLORS.accent} />
          <Text style={sheet.expandText}>Смотреть афишу</Text>
        </View>
      </Tap>
    );
  }
  // The text about an unpublished poster depends on the race, not on the state: a poster that
  // failed to load leaves just the graphic.
  return (
    <View style={variant === 'fullscreen' ? sheet.fill : sheet.column}>
      {frame}
      {poster ? null : <Text style={TYPE.caption}>Афиша пока не опубликована.</Text>}
    </View>
  );
}

/**
 * A card is 126 high with or without a poster, so that cards stay equal. In the remaining variant
 * a poster gets a fixed 300, while the graphic alone starts at 184 and can grow with its content.
 */
function frameStyle(variant: PosterVariant, hasPoster: boolean) {
  if (variant === 'card') return sheet.card;
  if (variant === 'fullscreen') return sheet.fullscreen;
  return hasPoster ? sheet.detail : sheet.detailWithout;
}

/**
 * frame comes first in the style array, so fullscreen can replace its background.
 */
const sheet = StyleSheet.create({
  frame: { width: '100%', overflow: 'hidden', backgroundColor: COLORS.surface },
  rounded: { borderRadius: RADIUS.card },
  card: { height: 126 },
  detail: { height: 300 },
  detailWithout: { minHeight: 184 },
  fullscreen: { flex: 1, backgroundColor: COLORS.background },
  fill: { flex: 1 },
  column: { gap: SPACE.s },
  hidden: { opacity: 0 },
  badge: {
    position: 'absolute',
    right: SPACE.s,
    bottom: SPACE.s,
    paddingHorizontal: SPACE.s,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.small,
    backgroundColor: '#111111D9',
  },
  badgeText: { ...TYPE.caption, color: COLORS.text },
  expand: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.s,
  },
  expandText: { ...TYPE.strong, color: COLORS.accent },
});
