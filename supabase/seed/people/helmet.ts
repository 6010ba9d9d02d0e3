import type { Chance } from '../rides/chance';

const GROUNDS = ['#24384a', '#3d2f45', '#2f4136', '#4a3329', '#2b3f5c', '#45403a'];
const SHELLS = ['#f2f2f0', '#e8502f', '#f5b83d', '#4fa3d9', '#7bbf5a', '#d9d2c3', '#c94f7c'];

/** A drawn helmet as the picture of a rider who shows no face; small enough to stand in its row. */
export function drawHelmet(chance: Chance): string {
  const pick = (colors: readonly string[]) => colors[Math.floor(chance() * colors.length)]!;
  const ground = pick(GROUNDS);
  const shell = pick(SHELLS);
  const stripe = pick(SHELLS.filter((color) => color !== shell));
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="3 3 42 42"><path fill="${ground}" d="M0 0h48v48H0z"/><path fill="${shell}" d="M9 25c0-9 7-14 14-14 8 0 12 5 13 11l-2 5 6 4-3 6-9 1H17c-5-2-8-7-8-13z"/><path fill="#15181c" d="M23 20h13l1 7-8 3c-5 0-7-5-6-10z"/><path fill="${stripe}" d="M18 13l23-2 1 4-22 4zM10 27l9 2 3 9h-5c-4-2-7-6-7-11z"/></svg>`;
  return `data:image/svg+xml;base64,${btoa(svg)}`;
}
