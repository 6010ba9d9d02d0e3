/**
 * From now on no request is answered. Call the result before the test ends: it breaks the
 * connections, so that nothing goes on waiting.
 */
export function silenceServer(): () => Promise<void> {
  let breakConnections = () => {};
  const silence = new Promise<never>((_resolve, reject) => {
    breakConnections = () => reject(new TypeError('fetch failed'));
  });
  silence.catch(() => {});
  const spy = jest.spyOn(globalThis, 'fetch').mockReturnValue(silence);
  return async () => {
    breakConnections();
    await new Promise(setImmediate);
    spy.mockRestore();
  };
}

/** Keeps the answers to requests whose address contains `match` on their way, until its result is called. */
export function holdAnswers(match: string): () => void {
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  const answer = globalThis.fetch;
  const spy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const response = await answer(input, init);
    if (String(input).includes(match)) await released;
    return response;
  });
  return () => {
    spy.mockRestore();
    release();
  };
}
