/*
 * Turns a badge's value, target and unit into a fraction and Russian labels, and picks the open
 * badge to aim for by that same fraction.
 */
import { explorationFigure } from './figures';
import type { ExplorationBadge } from './records';

/** How far the rider has come to it, 0 to 1. */
export function badgeFraction({ value, target }: ExplorationBadge): number {
  // A target of 0 or less gives 0 and avoids the division; 3.46 of 10 gives 0.346.
  return target > 0 ? Math.min(1, Math.max(0, value / target)) : 0;
}

/** The open badge that is nearest to being earned. */
export function nextExplorationBadge(badges: readonly ExplorationBadge[]): ExplorationBadge | null {
  let next: ExplorationBadge | null = null;
  for (const badge of badges) {
    if (badge.earned || badge.target <= 0) continue;
    // The strict comparison keeps the earlier badge when two are equally near.
    if (!next || badgeFraction(badge) > badgeFraction(next)) next = badge;
  }
  return next;
}

const unitOf = ({ unit }: ExplorationBadge) => (unit === 'km²' ? 'км²' : unit);

/** "3,5 из 10 км²". */
export function badgeProgressLabel(badge: ExplorationBadge): string {
  // Capped at the target, so 12 of 10 reads as "10 из 10".
  const value = explorationFigure(Math.min(badge.value, badge.target));
  return `${value} из ${explorationFigure(badge.target)} ${unitOf(badge)}`;
}

/** What the badge is given for. */
export function badgeRequirementLabel(badge: ExplorationBadge): string {
  const target = explorationFigure(badge.target);
  // This prefix must be tested before the percent unit, since a `single:` badge may be measured in
  // percent too.
  if (badge.id.startsWith('single:')) {
    return `${target} ${unitOf(badge)} новой территории за одну активность`;
  }
  if (badge.unit === '%') return `Открыть ${target}% территории места`;
  if (badge.id.startsWith('route:')) return 'От 10 км пути, не менее 70% — по новым местам';
  return `${target} ${unitOf(badge)}`;
}
