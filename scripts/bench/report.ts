import { appendFileSync } from 'node:fs';

export type Row = Record<string, string | number>;

/** Hands a table of figures to `npm run bench`, which prints all of them together at the end. */
export function report(title: string, rows: readonly Row[]): void {
  const file = process.env.BENCH_FIGURES;
  if (file) appendFileSync(file, `${JSON.stringify({ title, rows })}\n`);
}

/** Two digits after the point say all that a measurement on a busy machine can. */
export function rounded(value: number): number {
  return Math.round(value * 100) / 100;
}
