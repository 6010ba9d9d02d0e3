/**
 * The pretended phone behind the doubles of `test/platform/`. It hangs on the global object, so
 * that it outlives the modules of the app, as a real phone does.
 */
interface Memory {
  /** Files, databases, settings, permissions: what a restart of the app leaves alone. */
  device: Map<string, unknown>;
  /** Listeners and the like: gone with the app's process. */
  process: Map<string, unknown>;
  /** What must be closed before the phone is as new. */
  closing: (() => void)[];
}

const holder = globalThis as typeof globalThis & { pretendedPhone?: Memory };

function memory(): Memory {
  return (holder.pretendedPhone ??= { device: new Map(), process: new Map(), closing: [] });
}

function drawer<State>(
  part: 'device' | 'process',
  name: string,
  initial: () => State,
): () => State {
  return () => {
    const drawers = memory()[part];
    if (!drawers.has(name)) drawers.set(name, initial());
    return drawers.get(name) as State;
  };
}

export const onDevice = <State>(name: string, initial: () => State) =>
  drawer('device', name, initial);

export const inProcess = <State>(name: string, initial: () => State) =>
  drawer('process', name, initial);

export function closeWithDevice(close: () => void): void {
  memory().closing.push(close);
}

/** A phone as new: for `beforeEach`. Modules that keep state of their own keep it. */
export function resetDevice(): void {
  for (const close of memory().closing.splice(0)) close();
  memory().device.clear();
  memory().process.clear();
}

/**
 * Ends the app's process and leaves the phone as it is. Modules that the test loads afterwards,
 * with `await import(…)`, start from nothing and find the files, databases and settings of before.
 */
export function restartApp(): void {
  memory().process.clear();
  jest.resetModules();
}
