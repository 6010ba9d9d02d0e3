import type { Extension } from '@electric-sql/pglite';

/** Far less than two requests can lie apart, and enough for PostgreSQL, which counts microseconds. */
const STEP_MS = 0.002;

/** The present in milliseconds, later with each look, but for a clock that somebody has set back. */
export function risingClock(): () => number {
  let last = 0;
  return () => {
    const now = Date.now();
    const isSetBack = now < last - 1000;
    last = isSetBack ? now : Math.max(now, last + STEP_MS);
    return last;
  };
}

/**
 * PostgreSQL inside Node knows whole milliseconds only. Two quick steps would share one, and nobody
 * could tell which came first.
 */
export const exactTime: Extension = {
  name: 'exactTime',
  async setup(_db, options) {
    const instantiateWasm = (imports: WebAssembly.Imports, done: unknown) =>
      options.instantiateWasm(
        { ...imports, env: { ...imports.env, emscripten_date_now: risingClock() } },
        done,
      );
    return { emscriptenOpts: { ...options, instantiateWasm } };
  },
};
