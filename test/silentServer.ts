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
