/**
 * Starts background work whose code loads after the first screen. Returns its end, which also holds
 * when the code comes later. Work whose code can't be loaded begins with the next start.
 */
export function startOnDemand(load: () => Promise<() => void>): () => void {
  let isStopped = false;
  let stop: (() => void) | undefined;
  load().then(
    (end) => {
      if (isStopped) end();
      else stop = end;
    },
    () => {},
  );
  return () => {
    isStopped = true;
    stop?.();
  };
}
