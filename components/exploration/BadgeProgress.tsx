/*
 * Draws a badge's progress as a bar, with one fraction feeding both the bar and its rounded
 * percentage, so that 0.456 is given as 46 percent.
 */
import { ProgressBar } from '@/components/ui/ProgressBar';
import { badgeFraction, badgeProgressLabel } from '@/lib/exploration/badges';
import type { ExplorationBadge } from '@/lib/exploration/records';

import { OPEN_LAND } from './explorationColors';

export function BadgeProgress({ badge }: { badge: ExplorationBadge }) {
  const progress = badgeFraction(badge);
  return (
    <ProgressBar
      label={badge.name}
      progress={progress}
      percent={Math.round(progress * 100)}
      spoken={badgeProgressLabel(badge)}
      color={OPEN_LAND}
      height={6}
    />
  );
}
