/** What is earned, and how far the next badge is. */
export const GOLD = '#F4C76B';

/** The ground of what is earned: gold shining through. */
export const WARM = { surface: '#2A2519', border: '#5C4C2B' } as const;

const MEDALS = ['#C78C5B', '#BEC7D1'];

/** Bronze, silver, then always gold. */
export function medalColor(tierOrder: number): string {
  return MEDALS[tierOrder - 1] ?? GOLD;
}
