const PATIENCE_MS = 20_000;

/** Waits until the expectations hold, for work that nobody can wait for; fails as they do. */
export async function eventually(expectations: () => void | Promise<void>): Promise<void> {
  const end = performance.now() + PATIENCE_MS;
  for (;;) {
    try {
      return await expectations();
    } catch (error) {
      if (performance.now() > end) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}
